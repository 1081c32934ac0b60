/** Learned infrared and radio codes of remote controls. Each key of such a device is a command. */
import type { Params } from '../../../script/core/gateway';
import { matching, optional, recordOf } from '../../../script/core/readers';
import type { DeviceInfo } from '../../../script/core/records';
import type { CommandStatusMap, Descriptor } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/** A key of a remote control and the code that it sends. */
export interface CodeEntry {
  key: string;
  code: string;
  /** The key's icon, or "text_input" for a key with a text of its own. */
  _target?: string;
  _name?: string;
  order?: number;
}

export const TEXT_KEY = 'text_input';
/** As older records have it. */
const OLDER_TEXT_KEY = 'text-input';

const words = matching(/\S/);
/** Other phones and programs write records too. What has no name or no code is no key. */
const asKey = optional(recordOf({ key: words, code: words }));

/** The keys of a device in the user's order; those without a place stay where they are. */
export function codesOf({ ircodes }: DeviceInfo): CodeEntry[] {
  const told: unknown = Object(ircodes).codes;
  const codes = Array.isArray(told) ? (told as CodeEntry[]).filter(asKey) : [];
  for (const entry of codes) {
    if (entry._target === OLDER_TEXT_KEY && entry._name) {
      Object.assign(entry, { _target: TEXT_KEY, key: entry._name });
    }
  }
  return codes.sort((one, other) => Number(one.order) - Number(other.order) || 0);
}

const commandOf = ({ key }: CodeEntry): Descriptor => ({ type: 'enum', name: key, ref: { value: key } });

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
    getCommandStatusMap: (info: DeviceInfo): CommandStatusMap => ({ command: codesOf(info).map(commandOf) }),
  },
  executeCommandCravlon(gateway, device, { value }, done) {
    const code = codesOf(device).find(({ key }) => key === value)?.code ?? value;
    gateway._executeRequest('Send2', replayOf(device, code), null, done);
  },
  /** The gateway that replays the codes keeps no entry of the device. */
  delSensor: (_gateway, _address, done) => done(null),
  generateActionCode: ({ value }: Descriptor['ref'], info: DeviceInfo) =>
    codesOf(info).find(({ key }) => key === value),
  parseActionCode({ code }: CodeEntry, info: DeviceInfo) {
    const entry = codesOf(info).find((candidate) => candidate.code === code);
    return entry && { value: entry.key };
  },
};
