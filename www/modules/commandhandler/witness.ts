/** Whether a command was carried out whose answer got lost: what its device has told since then shows it. */
import {
  type DeviceCommand,
  type DeviceRecord,
  isBehindCloud,
  isKnown,
  type StateMap,
  type StateValue,
} from '../../script/core/records';
import { isSame } from '../systemdata/identity';
import { devicesNamed } from '../systemdata/identity/references';
import { isDrive, isRelative, outcomeOf } from './meaning';
import type { Moment, States } from './states';

export class Witness {
  private readonly sent: Moment;
  private readonly before: StateMap;
  private readonly expected: StateMap;
  /** Whose changes count: the members of a group, which tells no state itself, or a device that no table describes. */
  readonly members: readonly DeviceRecord[];

  /** To be made when the command goes out. */
  constructor(
    private readonly states: States,
    private readonly device: DeviceRecord,
    private readonly command: DeviceCommand,
  ) {
    const told = (state: string): StateValue => states.told(device.index, state);
    const expected = outcomeOf(device.info, command, told);
    this.before = Object.fromEntries(Object.keys(expected).map((state) => [state, told(state)]));
    // Where a step leads to, only who knows its beginning can say.
    const isGuess = isRelative(device.info, command) && !Object.values(this.before).every(isKnown);
    this.expected = isGuess ? {} : expected;
    this.members = membersOf(device);
    this.sent = states.now();
  }

  /** Whether anybody can tell. */
  get isThere(): boolean {
    return this.members.length > 0 || Object.keys(this.expected).length > 0;
  }
  saysYes(): boolean {
    const { states, device, sent, members } = this;
    if (members.some(({ index }) => states.hasChanged(index, sent, this.isTelling))) return true;
    const told = Object.entries(this.expected).flatMap(([state, expected]) => {
      const value = states.toldSince(device.index, state, sent);
      return value === undefined ? [] : [this.fits(value, expected, this.before[state])];
    });
    return told.length > 0 && told.every(Boolean);
  }
  /** What a device behind a cloud measures changes by itself, also since it was read last. */
  private readonly isTelling = (name: string, value: StateValue): boolean => {
    const { command, device } = this;
    if (!isBehindCloud(device.info) || isDrive(device.info) || isSame(value, command.ext)) return true;
    return name !== 'online' && (typeof value === 'boolean' || Number.isNaN(Number(value)));
  };
  /** Shades and dimmers tell levels on their way, and round the last one. A door tells that it is partly open. */
  private fits(value: StateValue, expected?: StateValue, before?: StateValue): boolean {
    if (isSame(value, expected)) return true;
    if (Number.isNaN(Number(value))) return isDrive(this.device.info) && isKnown(before) && !isSame(value, before);
    const distance = (from?: StateValue): number => Math.abs(Number(from) - Number(expected));
    return distance(value) < distance(before);
  }
}

function membersOf(device: DeviceRecord): DeviceRecord[] {
  const { info } = device;
  if (isBehindCloud(info)) return [device];
  return info.common_type === 'grp' && Array.isArray(info._members) ? devicesNamed(info._members, info.gateway) : [];
}
