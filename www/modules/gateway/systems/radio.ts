/** A radio system of the gateways. The protocol is the gateway's; here stands what the app must know of it. */
import type { Done, GatewayObject, GatewaySystem, Params, StateMessage } from '../../../script/core/gateway';
import type { DeviceCommand, DeviceInfo, StateMap } from '../../../script/core/records';
import { decodeCommand, decodeStates, encodeCommand, GENERIC_TYPES } from '../wire';
import { type Kind, mapOf } from './describe';

export interface RadioRow {
  /** What each kind of device (`info.data`) can do. */
  kinds?: Record<string, Kind>;
  /** Parameters of the teach-in besides the type, and how long it may take. */
  learn?: { params?: Params; timeout?: number };
  /** The stored address of a device whose telegrams name it otherwise. */
  resolveAddress?(data: string): string;
  /** Reads a state message of its own form. */
  handleState?: GatewaySystem['_handleState'];
}

const LEARN_TIMEOUT = 30_000;
/** Telegrams begin with the sender's address. */
const ADDRESS_LENGTH = 8;

/** Commands of devices that the gateway knows by an id travel as a record, all others as text. */
function buildData(type: string, { value, ext }: DeviceCommand): string | { cmd: string; value?: unknown } {
  if (!GENERIC_TYPES.includes(type)) return encodeCommand(value, ext);
  return ext === undefined ? { cmd: value } : { cmd: value, value: ext };
}

function parseData(data: string | { cmd: string; value?: unknown }): { value: string; ext?: unknown } {
  if (typeof data === 'string') return decodeCommand(data);
  return data.value === undefined ? { value: data.cmd } : { value: data.cmd, ext: data.value };
}

export function radioSystem(
  type: string,
  { kinds = {}, learn, resolveAddress, handleState }: RadioRow = {},
): GatewaySystem {
  const remove = (gateway: GatewayObject, adr: string, done: Done, force = false): void =>
    gateway._executeRequest('delSensor', { type, adr, ...(force && { force: 1 }) }, null, done);
  return {
    DM: {
      TYPE: type,
      MAP: kinds,
      getCommandStatusMap: (info: DeviceInfo) => mapOf(kinds[info.data ?? '']),
    },
    learn(gateway, params, done) {
      const timeout = gateway.timeout ?? learn?.timeout ?? LEARN_TIMEOUT;
      gateway._executeRequest('LearnSC', { type, ...learn?.params, ...params }, { timeout }, done);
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
      const data = buildData(type, command);
      if (typeof data === 'string') {
        gateway._executeRequest('SendSC', { type, address: device.address, data }, null, done);
      } else gateway._executeRequest('SendGenericCmd', { id: device.sid, data }, { method: 'POST' }, done);
    },
    _buildData: (_gateway: unknown, _device: unknown, command: DeviceCommand) => buildData(type, command),
    _parseData: parseData,
    _handleState:
      handleState ?? ((_info, { state }) => (typeof state === 'string' ? decodeStates(state) : (state ?? {}))),
    _handleUdpState: (_info: DeviceInfo, { data }: StateMessage): StateMap =>
      decodeStates(String(data).slice(ADDRESS_LENGTH)),
    ...(resolveAddress && {
      _resolveAddress: (data: unknown) => resolveAddress(String(data).slice(0, ADDRESS_LENGTH)),
    }),
  };
}
