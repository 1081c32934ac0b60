/** How gateways write a time zone and a place. */

/** Bits of the time zone's byte: automatic summer time, west of Greenwich, and four for the whole hours. */
const SUMMER = 0x20;
const WEST = 0x10;
const hours = Array.from({ length: 12 }, (_, index) => index + 1);

interface Zone {
  text: string;
  value: number;
}
export const ZONES: Zone[] = [
  { text: 'UTC', value: 0 },
  ...hours.map((hour) => ({ text: `UTC+${hour}`, value: hour })),
  ...hours.map((hour) => ({ text: `UTC-${hour}`, value: WEST + hour })),
];

interface Clock {
  /** None when the gateway tells a zone that isn't in the list. */
  zone: number | null;
  hasSummerTime: boolean;
}
export function readClock(written: unknown): Clock {
  const byte = Number.parseInt(String(written ?? '').slice(0, 2), 16) || 0;
  const zone = written ? ZONES.find(({ value }) => value === (byte & ~SUMMER)) : undefined;
  return { zone: zone?.value ?? null, hasSummerTime: !!(byte & SUMMER) };
}
export const writeClock = (zone: number, hasSummerTime: boolean): string =>
  (zone + (hasSummerTime ? SUMMER : 0)).toString(16).padStart(2, '0');

/** The highest of sixteen bits is the sign, for south and west. */
const NEGATIVE = 0x8000;

/** Gateways keep tenths of degrees, the K2+ hundredths; either gets the nearest tenth. */
export const degreeScaleOf = (isK2Plus: boolean): number => (isK2Plus ? 100 : 10);
export const toTenth = (degrees: number): number => Math.round(degrees * 10) / 10;

export function writeDegrees(degrees: number, scale: number): string {
  const word = Math.round(Math.abs(toTenth(degrees)) * scale) + (degrees < 0 ? NEGATIVE : 0);
  return word.toString(16).toUpperCase().padStart(4, '0');
}
export function readDegrees(written: unknown, scale: number): number | null {
  const word = Number.parseInt(String(written), 16);
  if (Number.isNaN(word)) return null;
  return ((word & ~NEGATIVE) / scale) * (word & NEGATIVE ? -1 : 1);
}
