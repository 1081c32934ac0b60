/**
 * Values that are stored otherwise than people read them, in another unit or from the other end: converted for an editor,
 * and back when it stores. Tasks and rules ask here.
 */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { isTurned } from './positions';
import { isNumber, rangeOf } from './values';

export interface Conversion {
  toShown(value: number): number | string;
  toStored(value: number): number | string;
  unit?: string;
  /** What is more for people is less for the device. */
  isTurned?: boolean;
}
export const MINUTES: Conversion = { toShown: (seconds) => seconds / 60, toStored: (minutes) => minutes * 60 };
/** Gateways keep the thresholds of meters as text with one decimal. */
export const KILOWATT_HOURS: Conversion = {
  toShown: (hours) => (hours / 1000).toFixed(1),
  toStored: (kilo) => (kilo * 1000).toFixed(1),
  unit: 'kWh',
};
const fromOtherEnd = (position: number): number => 100 - position;
const POSITION: Conversion = { toShown: fromOtherEnd, toStored: fromOtherEnd, isTurned: true };

const UNITS = { kWh: KILOWATT_HOURS, min: MINUTES };

export function conversionOf(info: Partial<DeviceInfo>, state: unknown): Conversion | null {
  const kind = devicemanager.kindOf(info);
  const unit = own(kind.shownIn ?? {}, String(state));
  if (unit) return UNITS[unit];
  return isTurned(info, state, kind) ? POSITION : null;
}

export const shownValue = (conversion: Conversion | null, value: unknown): unknown =>
  conversion && isNumber(value) ? conversion.toShown(Number(value)) : value;

/** What was not touched goes back as it was loaded: reading rounds it. */
export function storedValue(conversion: Conversion | null, value: unknown, loaded?: unknown): unknown {
  if (!conversion || !isNumber(value)) return value;
  if (isNumber(loaded) && String(conversion.toShown(Number(loaded))) === String(value)) return loaded;
  return conversion.toStored(Number(value));
}

const TURNED: Record<string, string> = { '>=': '<=', '<=': '>=', '<': '>', '>': '<' };
/** A comparison, on its way in either direction. */
export const turnedOperator = <Operator extends string>(conversion: Conversion | null, operator: Operator): Operator =>
  (conversion?.isTurned ? (TURNED[operator] ?? operator) : operator) as Operator;

/** How far two values lie apart is the same from both ends. */
const distances = (conversion: Conversion | null): Conversion | null => (conversion?.isTurned ? null : conversion);
export const shownDistance = (conversion: Conversion | null, distance: number): number =>
  Number(shownValue(distances(conversion), distance));
export const storedDistance = (conversion: Conversion | null, distance: number, loaded?: unknown): number =>
  Number(storedValue(distances(conversion), distance, loaded));

/** A state as editors offer it. */
export function inShownUnit<Offer extends Descriptor>(offer: Offer, conversion: Conversion | null): Offer {
  if (!conversion) return offer;
  const range = rangeOf(offer.ref.extMeta);
  const ends = range && [range.min, range.max].map((end) => Math.round(Number(conversion.toShown(end))));
  const extMeta = ends ? ends.sort((one, other) => one - other).join('-') : offer.ref.extMeta;
  const { unit = offer.ref.unit } = conversion;
  return { ...offer, ref: { ...offer.ref, ...(extMeta && { extMeta }), ...(unit && { unit }) } };
}
