/** Values that are stored in other units than people read: converted for an editor, and back when it stores. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { isNumber, rangeOf } from './values';

export interface Conversion {
  toShown(value: number): number | string;
  toStored(value: number): number | string;
  unit?: string;
}
export const MINUTES: Conversion = { toShown: (seconds) => seconds / 60, toStored: (minutes) => minutes * 60 };
/** Gateways keep the thresholds of meters as text with one decimal. A threshold of 0 stays 0. */
export const KILOWATT_HOURS: Conversion = {
  toShown: (hours) => hours && (hours / 1000).toFixed(1),
  toStored: (kilo) => (kilo * 1000).toFixed(1),
  unit: 'kWh',
};

const UNITS = { kWh: KILOWATT_HOURS, min: MINUTES };

export function conversionOf(info: Partial<DeviceInfo>, state: unknown): Conversion | null {
  const unit = own(devicemanager.kindOf(info).shownIn ?? {}, String(state));
  return unit ? UNITS[unit] : null;
}

export const shownValue = (conversion: Conversion | null, value: unknown): unknown =>
  conversion && isNumber(value) ? conversion.toShown(Number(value)) : value;

/** What was not touched goes back as it was loaded: reading rounds it. */
export function storedValue(conversion: Conversion | null, value: unknown, loaded?: unknown): unknown {
  if (!conversion || !isNumber(value)) return value;
  if (isNumber(loaded) && String(conversion.toShown(Number(loaded))) === String(value)) return loaded;
  return conversion.toStored(Number(value));
}

/** A state as editors offer it. */
export function inShownUnit<Offer extends Descriptor>(offer: Offer, conversion: Conversion | null): Offer {
  if (!conversion) return offer;
  const range = rangeOf(offer.ref.extMeta);
  const ends = range && [range.min, range.max].map((end) => Math.round(Number(conversion.toShown(end))));
  const extMeta = ends?.join('-') ?? offer.ref.extMeta;
  const { unit = offer.ref.unit } = conversion;
  return { ...offer, ref: { ...offer.ref, ...(extMeta && { extMeta }), ...(unit && { unit }) } };
}
