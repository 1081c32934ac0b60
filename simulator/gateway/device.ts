/** A device that a simulated gateway has taught in. */

import { CODED_TYPES, type Datagram, encodeStates, STATE_TYPES } from '../../www/modules/gateway/wire';
import type { StateMap } from '../../www/script/core/records';
import type { Command, Reaction } from './reactions';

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
}

export class SimulatedDevice {
  /** Time of the last state in seconds. */
  changed = now();

  constructor(
    readonly about: DeviceData,
    readonly states: StateMap,
    private readonly react: Reaction,
  ) {}

  command(command: Command): void {
    this.set(this.react(command, this.states));
  }
  set(states: StateMap): void {
    Object.assign(this.states, states);
    this.changed = now();
  }

  /** As gateways list it. */
  entry(withConfiguration = false): Record<string, unknown> {
    const { type, address: adr, sid, data, vendor } = this.about;
    const configuration = { data, deviceType: data, vendor, senderID: null, virtual: false };
    return { type, adr, sid, state: this.coded(), ...(withConfiguration && configuration) };
  }

  /** The message that tells everyone about the states, or about those that changed. */
  message(): Datagram {
    const { type, address, sid } = this.about;
    if (STATE_TYPES.includes(type)) return { kind: 'STA', message: { type, adr: address, sid, state: this.coded() } };
    const telegram = `${address.replace('.', '').slice(0, 8)}${encodeStates(this.states)}`;
    return { kind: 'EVT', message: { type: type === 'FS20' ? 'FS' : type, data: telegram } };
  }

  private coded(): StateMap | string {
    const { type, isIp } = this.about;
    if (type === 'WR') return `0A${hex(Number(this.states.state) || 0)}00`;
    return CODED_TYPES.includes(type) && !isIp ? encodeStates(this.states) : { ...this.states };
  }
}

const now = (): number => Math.floor(Date.now() / 1000);
const hex = (value: number): string => value.toString(16).toUpperCase().padStart(2, '0');
