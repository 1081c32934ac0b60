/** Values that are stored in other units than people read: converted for an editor, and back when it stores. */
import type { DeviceInfo } from '../../core/records';
import { isNumber } from './values';

const METERS = ['eltako_f3z14d_ec', 'eltako_powermeter', 'eltako_dsz14drsz', 'eltako_fsdg14'];
export const isMeter = ({ data }: Partial<DeviceInfo>): boolean => METERS.includes(String(data));

interface Conversion {
  toShown(value: number): number | string;
  toStored(value: number): number | string;
}
export const MINUTES: Conversion = { toShown: (seconds) => seconds / 60, toStored: (minutes) => minutes * 60 };
/** Gateways keep the thresholds of meters as text with one decimal. */
const KILOWATT_HOURS: Conversion = {
  toShown: (hours) => (hours / 1000).toFixed(1),
  toStored: (kilo) => (kilo * 1000).toFixed(1),
};

const ENERGY = ['energy', 'energyNT', 'ongoing_energy_usage'];
const TIMES = ['remaining_time', 'functionDuration'];

export function conversionOf(info: Partial<DeviceInfo>, state: unknown): Conversion | null {
  if (isMeter(info) && ENERGY.includes(String(state))) return KILOWATT_HOURS;
  return info.data === 'd2-06-20' && TIMES.includes(String(state)) ? MINUTES : null;
}

export const shownValue = (conversion: Conversion | null, value: unknown): unknown =>
  conversion && isNumber(value) ? conversion.toShown(Number(value)) : value;

/** What was not touched goes back as it was loaded: reading rounds it. */
export function storedValue(conversion: Conversion | null, value: unknown, loaded?: unknown): unknown {
  if (!conversion || !isNumber(value)) return value;
  if (isNumber(loaded) && String(conversion.toShown(Number(loaded))) === String(value)) return loaded;
  return conversion.toStored(Number(value));
}
