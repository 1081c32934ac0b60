/** Learned infrared and radio codes of remote controls. Each key of such a device is a command. */
import type { Params } from '../../../script/core/gateway';
import { matching, optional } from '../../../script/core/readers';
import type { DeviceInfo } from '../../../script/core/records';
import type { CommandStatusMap, Descriptor } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/** A key of a remote control and the code that it sends. */
export interface CodeEntry {
  key: string;
  code: string;
  /** The key's icon, or "text_input" for a key with a text of its own; "text-input" in older records. */
  _target?: string;
  _name?: string;
  order?: number;
}

export const TEXT_KEY = 'text_input';
const OLDER_TEXT_KEY = 'text-input';

export const isTextKey = ({ _target }: Pick<CodeEntry, '_target'>): boolean =>
  _target === TEXT_KEY || _target === OLDER_TEXT_KEY;
/** Older keys of this kind may all be called "text-input": only their text tells them apart. Others stay as they are. */
export const withOwnName = (entry: CodeEntry): CodeEntry =>
  entry._target === OLDER_TEXT_KEY && entry._name ? { ...entry, _target: TEXT_KEY, key: entry._name } : entry;

const words = optional(matching(/\S/));

/** Other phones and programs write records too. What has no name or no code is no key. */
function keyIn(told: unknown): CodeEntry | [] {
  const entry = Object(told) as CodeEntry;
  if (!words(entry.code)) return [];
  if (words(entry.key)) return entry;
  return words(entry._name) ? { ...entry, key: entry._name! } : [];
}

/** The keys of a device in the user's order; those without a place stay where they are. */
export function codesOf({ ircodes }: DeviceInfo): CodeEntry[] {
  const told: unknown = Object(ircodes).codes;
  const codes = Array.isArray(told) ? told.flatMap(keyIn) : [];
  return codes.sort((one, other) => Number(one.order) - Number(other.order) || 0);
}

/** Their keys say where the device shall be. On other remote controls "up" is a step, and "on" may be a toggle. */
const STEADY = ['light', 'switch', 'siren', 'shading'];

const commandOf = (entry: CodeEntry, isRelative: boolean): Descriptor => ({
  type: 'enum',
  name: withOwnName(entry).key,
  ref: { value: entry.key },
  ...(isRelative && { isRelative }),
});

/** "IR:01" and "RF:12" name the output that sends the codes. */
const outputIn = (address = '', kind: 'IR' | 'RF'): string =>
  address.startsWith(`${kind}:`) ? address.slice(kind.length + 1) : '00';
export const replayOf = ({ address }: DeviceInfo, code: string): Params => ({
  code,
  ir: outputIn(address, 'IR'),
  rf: outputIn(address, 'RF'),
  type: 'CODE',
});

const system = radioSystem('CODE', { learn: { request: 'LearnCode' } });

export const Code: typeof system = {
  ...system,
  DM: {
    TYPE: 'CODE',
    MAP: {},
    getCommandStatusMap: (info: DeviceInfo): CommandStatusMap => ({
      command: codesOf(info).map((entry) => commandOf(entry, !STEADY.includes(info.subtype ?? ''))),
    }),
  },
  executeCommandCravlon(gateway, device, { value }, done) {
    const code = codesOf(device).find(({ key }) => key === value)?.code ?? value;
    gateway._executeRequest('Send2', replayOf(device, code), null, done);
  },
  /** The gateway that replays the codes keeps no entry of the device. */
  delSensor: (_gateway, _address, done) => done(null),
  generateActionCode: ({ value }: Descriptor['ref'], info: DeviceInfo) =>
    codesOf(info).find(({ key }) => key === value)?.code,
  parseActionCode(code: string, info: DeviceInfo) {
    const entry = codesOf(info).find((candidate) => candidate.code === code);
    return entry && { value: entry.key };
  },
};
