/**
 * Where a Homematic device comes from, and how its states are called there. Gateways of two generations and the cloud of
 * an access point tell the same things by different names; views ask for them by what they mean.
 */
import { type DeviceInfo, isBehindCloud } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { spread } from '../choice';
import type { WarningLine } from '../kit/rows';

/** "newer" stands for gateways of the K2+ generation. */
type Origin = 'older' | 'newer' | 'cloud';

interface StateNames {
  /** On and off. */
  power: string;
  level: string;
  /** Of a heater: the wanted and the measured temperature. */
  target: string;
  measured: string;
  watts: string;
  current: string;
  energy: string;
  /** Of a shade, and of its slats. */
  position: string;
  tilt: string;
  /** Of a garage. */
  door: string;
  lamp: string;
  /** Of a rain sensor, which can dry itself. */
  rain: string;
  heater: string;
  timeout: string;
  battery: string;
}
type Table = Record<string, Partial<StateNames>>;

const COMMON: StateNames = {
  power: 'state',
  level: 'state',
  target: 'state',
  measured: 'temp',
  watts: 'power',
  current: 'current',
  energy: 'energy_counter',
  position: 'state',
  tilt: 'lamellaLevel',
  door: 'doorState',
  lamp: 'lightState',
  rain: 'state',
  heater: 'heaterState',
  timeout: 'timeout',
  battery: 'lowbat',
};

/** The same wherever the device is, but for the few that another table says. */
const SHARED: Table = {
  'ip_dimmer ip_dimmer2': { level: 'dimmerLevel' },
  'ip_powerswitch ip_energyactor': {
    power: 'switchState',
    watts: 'meterPower',
    current: 'meterCurrent',
    energy: 'meterEnergyCounter',
    timeout: 'timeout',
  },
  'ip_blind ip_shading ip_jalousie': { position: 'blindLevel' },
  thermostat: { measured: 'act_temp' },
};

/** By the device's kind; what stands under "every" holds for the others too. */
const TABLES: Record<Origin, { every?: Partial<StateNames>; kinds: Table }> = {
  older: {
    every: { timeout: 'error', battery: 'error' },
    kinds: {
      ...SHARED,
      'wallthermostat thermocontrol': { target: 'setTempState', measured: 'currentTempState' },
      switch: { power: 'switchState' },
      dimmer: { level: 'dimmerState' },
      powerswitch: { power: 'switchState', energy: 'energy' },
      'blind jalousie': { position: 'blindState' },
    },
  },
  newer: { kinds: { ...SHARED, 'rain ip_rain': { rain: 'rain', heater: 'heat', battery: 'timeout' } } },
  cloud: {
    kinds: {
      ...SHARED,
      ip_tormatic: { door: 'door', lamp: 'light' },
      'ip_blind ip_shading ip_jalousie': { position: 'blindLevel', tilt: 'rotation' },
    },
  },
};
const tables = new Map(
  Object.entries(TABLES).map(([origin, { every, kinds }]) => [origin, { every, kinds: spread(kinds) }]),
);

export const originOf = (info: DeviceInfo): Origin =>
  isBehindCloud(info) ? 'cloud' : info._ver === 'k2+' ? 'newer' : 'older';

/** Behind the cloud, the read that follows a command shows what became of it. */
export const failureOf = (info: DeviceInfo): TextKey | null =>
  isBehindCloud(info) ? null : 'error_device_not_reachable';

export function stateNamesOf(info: DeviceInfo): StateNames {
  const table = tables.get(originOf(info));
  return { ...COMMON, ...table?.every, ...table?.kinds.get(info.data ?? '') };
}

/** Homematic IP, as opposed to the classic devices. */
export const isIp = ({ data }: DeviceInfo): boolean => !!data?.startsWith('ip_');

/** What the user has chosen to show the device as. Devices that came by themselves have their kind there. */
export const chosenTarget = ({ _target, data }: DeviceInfo): string | undefined =>
  _target && _target !== data ? _target : undefined;

export const timeoutWarning = (state: string): WarningLine => [state, 'icons/sensors/timeout.png', 'timeout'];
export const batteryWarning = (state: string): WarningLine => [state, 'icons/sensors/battery.png', 'low_bat'];
