/** Turns what a gateway tells of its devices into the app's records. */

import { format } from '../../core/format';
import { own } from '../../core/own';
import { LONGEST_TOLD_NAME } from '../../core/readers';
import type { DeviceRecord, StateMap } from '../../core/records';
import { MUI } from '../../ui/mui';
import { enOceanName, storedProfile, storedVendor } from './enocean';
import { homematicVersion } from './homematic';

export interface GatewayDevice {
  type?: string;
  adr?: string;
  sid?: string;
  /** The EnOcean profile. */
  data?: string;
  deviceType?: string;
  name?: string;
  /** Of a CM actuator: up to 15 a shutter, above that a switch. */
  eType?: number;
  state?: StateMap | string;
  senderID?: unknown;
  virtual?: unknown;
}
const TEXTS = ['type', 'adr', 'sid', 'data', 'deviceType', 'name'] as const;

/** The devices in a gateway's list. What has no address can't be told apart from others, so it is none. */
export function devicesIn(entries: unknown): GatewayDevice[] {
  return Array.isArray(entries) ? entries.map(readEntry).filter(({ adr }) => adr) : [];
}
/** Numbers may come as such or as text. What is longer than any real name would keep the app from saving anything. */
function readEntry(entry: GatewayDevice | null): GatewayDevice {
  const told: Record<string, unknown> = { ...entry };
  for (const name of TEXTS) {
    if (typeof told[name] === 'number') told[name] = String(told[name]);
    else if (typeof told[name] !== 'string') delete told[name];
  }
  for (const [name, value] of Object.entries(told)) {
    if (typeof value === 'string') told[name] = value.slice(0, LONGEST_TOLD_NAME);
    else if (typeof value === 'object' && name !== 'state') delete told[name];
  }
  return told;
}

type NewDevice = Pick<DeviceRecord, 'name' | 'info'>;
type MakeRecord = (entry: GatewayDevice, gateway: number) => NewDevice | null;

/** Addresses of a device's further channels have a colon. */
const isChannel = ({ adr }: GatewayDevice): boolean => !!adr?.includes(':');

const TARGETS: Record<string, string> = { ip_contact: 'window', ip_switch: 'switch' };

const homematic: MakeRecord = (entry, gateway) => {
  const { sid, adr: address, deviceType: data } = entry;
  if (!data || isChannel(entry)) return null;
  const info = { sys: 'hm', sid, data, type: 'HM', address, gateway, _target: own(TARGETS, data) ?? data };
  return { name: format('HM-IP {0}', sid), info: { ...info, ...homematicVersion(info) } };
};

const SENSORS = ['wind_state', 'light_state', 'temp_state', 'rain_state'];

const cm: MakeRecord = ({ sid, adr: address, type, deviceType, name, eType, state }, gateway) => {
  const common = { sid, sys: 'uxa', type, gateway, address, deviceType };
  if (deviceType === '00') {
    const [data, _target] = Number(eType) > 15 ? ['switch', 'switch'] : ['blind', 'shutter'];
    return { name: name ?? format('CM {0}', sid), info: { ...common, data, eType, _target } };
  }
  if (deviceType !== '01') return null;
  const has = (sensor: string): boolean => Number((state as StateMap)[sensor] ?? 1) !== 0;
  const sensors = typeof state === 'object' && state ? SENSORS.filter(has) : [];
  return { name: format('CM Sensor {0}', sid), info: { ...common, data: 'sensor', sensors } };
};

const iveo: MakeRecord = ({ sid, type, adr: address }, gateway) => ({
  name: MUI.text('shutter'),
  info: { sid, sys: 'uxa', type, data: 'blind', gateway, address, _target: 'shutter' },
});

const enOcean: MakeRecord = (entry, gateway) => {
  if (isChannel(entry)) return null;
  const { adr: address = '', data = '', senderID, sid, type, virtual } = entry;
  const vendor = storedVendor(data);
  const info = { address, data: storedProfile(data), gateway, op: 0, senderID, sid, sys: 'uxa', type, vendor, virtual };
  return { name: enOceanName(data, address), info };
};

/** Devices of other types are taught in by hand. */
const MAKERS: Record<string, MakeRecord> = { HM: homematic, CM: cm, IV: iveo, ENOCEAN: enOcean };

export const isSupported = ({ type }: GatewayDevice): boolean => Object.hasOwn(MAKERS, type ?? '');
export const deviceRecordOf: MakeRecord = (entry, gateway) => own(MAKERS, entry.type)?.(entry, gateway) ?? null;
