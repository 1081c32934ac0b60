/** A radio system of the gateways. The protocol is the gateway's; here stands what the app must know of it. */
import type { Done, GatewayObject, GatewaySystem, Params, Speech, StateMessage } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import type { DeviceCommand, DeviceInfo, StateMap, StateValue } from '../../../script/core/records';
import { type Addressing, addressing } from '../../systemdata/identity/same';
import { decodeCommand, decodeStates, encodeCommand } from '../wire';
import {
  asEvents,
  asTelegrams,
  type CommandStatusMap,
  commandMapOf,
  type Descriptor,
  fieldsOf,
  type Kinds,
  kindIn,
  telegramWord,
} from './kinds';

/** All fields are optional: most families have kinds, and nothing of their own besides. */
export interface RadioRow {
  /** What each kind of device can do. */
  kinds?: Kinds;
  /** The fields of a record that tell its kind; by default `data`. Of several, the later ones only refine it. */
  kindBy?: readonly string[];
  speech?: Speech;
  addresses?: Addressing;
  /** The teach-in: the gateway's function, its parameters besides the type, and how long it may take. */
  learn?: { request?: string; params?: Params; timeout?: number };
  /** The stored address of a device whose telegrams name it otherwise. */
  resolveAddress?(data: string): string;
  /** Reads a state message of its own form. */
  handleState?: GatewaySystem['_handleState'];
  /** Triggers that wait for a telegram: how the telegram of a value reads, and back. */
  telegrams?: { write(value: string, info: DeviceInfo): string; read(telegram: string, info: DeviceInfo): StateMap };
}

const LEARN_TIMEOUT = 30_000;
/** Some devices have to be woken by hand before they can be removed, as for their teach-in. */
const UNLEARN_TIMEOUT = 60_000;
/** Telegrams begin with the sender's address: eight digits of it, or the whole of a shorter one or a name. */
const ADDRESS_LENGTH = 8;
const DIGITS = new RegExp(`^[\\da-f]{${ADDRESS_LENGTH}}`, 'i');
export const senderOf = ({ address = '' }: DeviceInfo): string =>
  DIGITS.exec(address.replaceAll('.', ''))?.[0] ?? address;
/** The name of a state follows: "HM.BidCos-RF.KEQ0012345state=open". */
const STATE = /[a-z][A-Za-z_]*\d*=/;

/** The address of the device that has sent a telegram, or that a stored code names. */
export function senderIn(telegram: string, system?: GatewaySystem): string {
  const named = system?._resolveAddress?.(telegram);
  if (named !== undefined) return typeof named === 'object' ? named.address : named;
  return DIGITS.exec(telegram)?.[0] ?? telegram.slice(0, Math.max(0, telegram.search(STATE)));
}

function buildData({ takesRecords }: Speech, { value, ext }: DeviceCommand): string | { cmd: string; value?: unknown } {
  if (!takesRecords) return encodeCommand(value, ext);
  return ext === undefined ? { cmd: value } : { cmd: value, value: ext };
}

function parseData(data: string | { cmd: string; value?: unknown }): { value: string; ext?: unknown } {
  if (typeof data === 'string') return decodeCommand(data);
  return data.value === undefined ? { value: data.cmd } : { value: data.cmd, ext: data.value };
}

/** The sender, then the state as the gateway tells it. */
const plainTelegrams = (map: (info: DeviceInfo) => CommandStatusMap): NonNullable<RadioRow['telegrams']> => ({
  write(value, info) {
    const word = String(value);
    const sender = senderOf(info);
    if (word.includes('=')) return `${sender}${word}`;
    const state = map(info).status?.find(({ ref }) => ref.options?.includes(word))?.ref.value ?? 'state';
    return `${sender}${state}=${word}`;
  },
  read: (telegram) => decodeStates(telegram.slice(senderIn(telegram).length)),
});

export function radioSystem(type: string, row: RadioRow = {}): GatewaySystem {
  const { kinds = {}, kindBy = ['data'], speech = {}, learn, resolveAddress, handleState } = row;
  if (row.addresses) addressing.set(type.toLowerCase(), row.addresses);
  const testsStates = ({ _ver }: Partial<DeviceInfo>): boolean => !!speech.testsStates || _ver === 'k2+';
  const toMap = (name = '', info: Partial<DeviceInfo> = {}): CommandStatusMap =>
    commandMapOf(own(kinds, name), testsStates(info) ? asEvents : asTelegrams);
  const getCommandStatusMap = (info: DeviceInfo): CommandStatusMap => toMap(kindIn(kinds, kindBy, info), info);
  const telegrams = row.telegrams ?? plainTelegrams(getCommandStatusMap);
  const remove = (gateway: GatewayObject, adr: string, done: Done, force = false): void => {
    const options = force ? null : { timeout: gateway.timeout ?? UNLEARN_TIMEOUT };
    gateway._executeRequest('delSensor', { type, adr, ...(force && { force: 1 }) }, options, done);
  };
  return {
    speech,
    DM: {
      TYPE: type,
      MAP: Object.fromEntries(Object.keys(kinds).map((name) => [name, toMap(name)])),
      getCommandStatusMap,
      /** What a record of this kind has besides its type. */
      fieldsOf: (kind: string) => fieldsOf(kind, kindBy),
    },
    learn(gateway, params, done) {
      const timeout = gateway.timeout ?? learn?.timeout ?? LEARN_TIMEOUT;
      gateway._executeRequest(learn?.request ?? 'LearnSC', { type, ...learn?.params, ...params }, { timeout }, done);
    },
    delSensor: (gateway, address, done) => remove(gateway, address, done),
    /** Removes the gateway's entry also when the device does not answer. */
    forceDelSensor: (gateway, address, done) => remove(gateway, address, done, true),
    getConfig(gateway: GatewayObject, { address }: DeviceInfo, done: Done): void {
      gateway._executeRequest('getConfig', { type, adr: address }, null, done);
    },
    setConfig(gateway: GatewayObject, settings: Params, done: Done): void {
      gateway._executeRequest('setConfig', { type, ...settings }, { method: 'POST' }, done);
    },
    executeCommandCravlon(gateway, device, command, done) {
      const data = buildData(speech, command);
      if (typeof data === 'string') {
        gateway._executeRequest('SendSC', { type, address: device.address, data }, null, done);
      } else gateway._executeRequest('SendGenericCmd', { id: device.sid, data }, { method: 'POST' }, done);
    },
    _buildData: (_gateway: unknown, _device: unknown, command: DeviceCommand) => buildData(speech, command),
    _parseData: parseData,
    _handleState:
      handleState ?? ((_info, { state }) => (typeof state === 'string' ? decodeStates(state) : (state ?? {}))),
    _handleUdpState: (info: DeviceInfo, { data }: StateMessage): StateMap => telegrams.read(String(data), info),
    ...(resolveAddress && {
      _resolveAddress: (data: unknown) => resolveAddress(String(data).slice(0, ADDRESS_LENGTH)),
    }),
    // How tasks and rules keep commands and triggers.
    generateActionCode: ({ value, ext }: Descriptor['ref']) => buildData(speech, { value, ext: ext as string }),
    parseActionCode: parseData,
    generateTriggerCode: ({ value }: Descriptor['ref'], info: DeviceInfo) =>
      testsStates(info) ? undefined : telegrams.write(value, info),
    parseTriggerCode(code: string, info: DeviceInfo): StateValue | undefined {
      const [told] = Object.entries(telegrams.read(code, info));
      return told && telegramWord(...told);
    },
  };
}
