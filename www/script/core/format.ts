/** Small conversions of texts, lists and dates that many screens share. */

/** Fills "{0}", "{1}" … by position in one pass; a place without a value stays as it is. */
export function format(text: string, ...values: unknown[]): string {
  return text.replace(/\{(\d+)\}/g, (place, index) => {
    const value = values[Number(index)];
    return value === undefined ? place : String(value);
  });
}

export const ellipsize = (text: string, max?: number): string =>
  max !== undefined && text.length > max ? `${text.slice(0, max)}…` : text;

export const pad = (value: string | number, width = 2): string => String(value).padStart(width, '0');

/** For records as they are stored. */
export const sameContent = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export function groupBy<T>(list: T[], key: (item: T) => string): Record<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const item of list) {
    const name = key(item);
    const group = groups.get(name);
    if (group) group.push(item);
    else groups.set(name, [item]);
  }
  return Object.fromEntries(groups);
}

export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}
/** Hours and minutes of the phone's time. */
export const clockText = (date: Date): string => `${pad(date.getHours())}:${pad(date.getMinutes())}`;
/** Monday is 0. */
export const getWeekDay = (date: Date): number => (date.getDay() + 6) % 7;
export const toTaskmanagerDate = (date: Date): string =>
  `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;

export const generateUUID = (): string => {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const digits = [...bytes].map((byte) => pad(byte.toString(16))).join('');
  return digits.replace(/(.{8})(.{4})(.{4})(.{4})(.{12})/, '$1-$2-$3-$4-$5');
};

/** Encodes every inserted value: address`${base}devices/${id}`. The first value is the base and stays as it is. */
export function address(parts: TemplateStringsArray, base: string, ...values: unknown[]): string {
  return values.reduce<string>(
    (result, value, index) => result + encodeURIComponent(String(value)) + parts[index + 2],
    parts[0] + base + parts[1],
  );
}

/** A value that becomes part of a picture's path: letters, digits, "_" and "-" only. */
export const pathPart = (value: unknown): string => String(value ?? '').replace(/[^\w-]/g, '');
