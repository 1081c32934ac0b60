/** A device that a simulated gateway has taught in. */

import { type Datagram, encodeStates } from '../../www/modules/gateway/wire';
import type { StateMap } from '../../www/script/core/records';
import { families, mapOfDevice, natureOf, speechOf } from './family';
import type { Command, Reaction } from './reactions';
import { seenAfter, visibleStates } from './seen';
import { senderIn } from './telegrams';

export interface DeviceData {
  name?: string;
  type: string;
  address: string;
  sid: string;
  /** The device's id when the gateway drives it on the LAN. */
  id?: string;
  data?: string;
  subtype?: string;
  vendor?: string;
  isIp?: boolean;
  /** Vendor of a device on the LAN. */
  mod?: string;
  [field: string]: unknown;
}

export class SimulatedDevice {
  /** Time of the last state in seconds. */
  changed = now();
  /** What it told last, of all that it has told. */
  latest: StateMap = {};
  /** What it does without telling anybody. */
  seen: StateMap;
  /** Taught in, and no app has told yet what it is. */
  isNew = false;

  constructor(
    readonly about: DeviceData,
    readonly states: StateMap,
    private react: Reaction,
  ) {
    this.seen = visibleStates(mapOfDevice(about));
  }

  command(command: Command): void {
    this.set(this.react(command, this.states));
    if (Object.keys(this.seen).length) Object.assign(this.seen, seenAfter(mapOfDevice(this.about), command, this.seen));
  }
  /** Turns out to be of another kind than it was taken for. */
  become(about: Partial<DeviceData>): void {
    Object.assign(this.about, about);
    const { states, reaction } = natureOf(this.about);
    for (const name of Object.keys(this.states)) delete this.states[name];
    this.react = reaction;
    this.seen = visibleStates(mapOfDevice(this.about));
    this.set(states);
  }
  set(states: StateMap): void {
    Object.assign(this.states, states);
    this.latest = states;
    this.changed = now();
  }

  /** As gateways list it. */
  entry(withConfiguration = false): Record<string, unknown> {
    const { type, address: adr, sid, data, vendor, senderID = null } = this.about;
    const configuration = { data, deviceType: data, vendor, senderID, virtual: false };
    return { type, adr, sid, state: this.coded(), ...(withConfiguration && configuration) };
  }

  /** The message that tells everyone about the states. Devices on the LAN are asked for theirs. */
  message(): Datagram | null {
    const { type, address, sid, mod } = this.about;
    if (mod) return null;
    if (speechOf(this.about).tellsStates)
      return { kind: 'STA', message: { type, adr: address, sid, state: this.coded() } };
    const telegram = `${senderIn(this.about)}${encodeStates(this.states)}`;
    return { kind: 'EVT', message: { type: type === 'FS20' ? 'FS' : type, data: telegram } };
  }

  private coded(): StateMap | string {
    const encode = families.of(this.about.type)?.encode;
    if (encode) return encode(this.states, this.about);
    return speechOf(this.about).tellsStates === 'coded' && !this.about.isIp
      ? encodeStates(this.states)
      : { ...this.states };
  }
}

const now = (): number => Math.floor(Date.now() / 1000);

export const isSameDevice = (one: DeviceData, other: DeviceData): boolean =>
  one.type === other.type && one.address === other.address;

/** One that was taught in just now. */
export function newDevice(about: DeviceData): SimulatedDevice {
  const { states, reaction } = natureOf(about);
  return Object.assign(new SimulatedDevice(about, states, reaction), { isNew: true });
}
