/**
 * Readers of what peers answer: hubs on the LAN, gateways, clouds. Each gets a value of any form, and gives it checked or
 * fails. Small ones make up large ones: `listOf(recordOf({ name: asWord, level: optional(asNumber) }))`.
 */
import { type StateValue, UNKNOWN_STATE } from './records';

export type Reader<T> = (told: unknown) => T;

/** An answer of another form than was asked for. The message is for logs: users get a text of the app. */
export class OddAnswer extends Error {}

export const odd = (expected: string): never => {
  throw new OddAnswer(`no ${expected}`);
};

/** Any object, also a list. */
// biome-ignore lint/suspicious/noExplicitAny: each record has fields of its own, of which only some have a reader.
export const isRecord = (value: unknown): value is Record<string, any> => typeof value === 'object' && value !== null;
export const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && !Array.isArray(value);

// Single values

/** No peer means anything that nests deeper: whoever goes through it would run out of stack. */
const DEEPEST = 200;
const isTooDeep = (value: unknown, depth = 0): boolean =>
  isRecord(value) && (depth === DEEPEST || Object.values(value).some((part) => isTooDeep(part, depth + 1)));

export function parsed(text: string): unknown {
  const told: unknown = JSON.parse(text);
  return isTooDeep(told) ? odd('plain JSON') : told;
}
/** Null for an empty text, with which peers confirm some requests. */
export const asJson: Reader<unknown> = (text) => {
  try {
    return text ? parsed(String(text)) : null;
  } catch {
    return odd('JSON');
  }
};
export const asAnything: Reader<unknown> = (told) => told;
export const asText: Reader<string> = (told) =>
  typeof told === 'string' || typeof told === 'number' ? String(told) : odd('text');
/** A name or an address: something has to be in it. */
export const asWord: Reader<string> = (told) => (asText(told).trim() ? asText(told) : odd('word'));
/** Names are cut here: a longer one could take all the room that the app has for its records. */
export const LONGEST_TOLD_NAME = 200;
export const asName: Reader<string> = (told) => asWord(told).slice(0, LONGEST_TOLD_NAME);
/** A number stays one: the peer may find nothing under the same digits as text. */
export const asId: Reader<string | number> = (told) => (typeof told === 'number' ? told : asWord(told));
export const asNumber: Reader<number> = (told) => {
  const number = asText(told).trim() === '' ? Number.NaN : Number(told);
  return Number.isFinite(number) ? number : odd('number');
};
/** What some gateways and hubs write for a state that they don't know themselves. */
export const isUntold = (told: unknown): boolean => told === 'NaN' || told === 'undefined';
/** A state of a device. */
export const asState: Reader<StateValue> = (told) => {
  if (typeof told === 'boolean' || typeof told === 'number') return told;
  return isUntold(told) ? UNKNOWN_STATE : asText(told);
};

/** Peers write yes and no in many ways. Nobody may take an armed alarm for a disarmed one: only a clear no is one. */
export const asSwitch: Reader<boolean> = (told) => {
  if (told === undefined || told === null) return odd('switch');
  return !['0', 'false', ''].includes(String(told).toLowerCase());
};

/** A text that has this form; a number that looks alike is none. */
export const matching =
  (form: RegExp | ((text: string) => boolean)): Reader<string> =>
  (told) => {
    const fits = typeof told === 'string' && (typeof form === 'function' ? form(told) : form.test(told));
    return fits ? told : odd(`text like ${form}`);
  };
export const oneOf =
  <T extends string | boolean>(...values: T[]): Reader<T> =>
  (told) =>
    values.includes(told as T) ? (told as T) : odd(values.join());

// Several values

function attempted<T>(read: Reader<T>, told: unknown): T[] {
  try {
    return [read(told)];
  } catch (error) {
    if (error instanceof OddAnswer) return [];
    throw error;
  }
}

/** A value of another form counts as missing. */
export const optional =
  <T>(read: Reader<T>): Reader<T | undefined> =>
  (told) =>
    told === undefined ? undefined : attempted(read, told)[0];

/** An odd entry doesn't spoil the others. */
export const listOf =
  <T>(read: Reader<T>): Reader<T[]> =>
  (told) =>
    Array.isArray(told) ? told.flatMap((entry) => attempted(read, entry)) : odd('list');

/** A missing list is an empty one. */
export const listed =
  <T>(read: Reader<T>): Reader<T[]> =>
  (told) =>
    optional(listOf(read))(told) ?? [];

/** Values under any names, without the odd ones. Some peers write an empty record as an empty list. */
export const mapOf =
  <T>(read: Reader<T>): Reader<Record<string, T>> =>
  (told) => {
    if (!isRecord(told) || (Array.isArray(told) && told.length)) return odd('record');
    return Object.fromEntries(
      Object.entries(told).flatMap(([name, value]) => attempted(read, value).map((one): [string, T] => [name, one])),
    );
  };

export type Fields = Record<string, Reader<unknown>>;
type MayLack<F extends Fields> = { [N in keyof F]: undefined extends ReturnType<F[N]> ? N : never }[keyof F];
export type RecordOf<F extends Fields> = { [N in Exclude<keyof F, MayLack<F>>]: ReturnType<F[N]> } & {
  [N in MayLack<F>]?: ReturnType<F[N]>;
};

const fieldsIn = (told: unknown, fields: Fields): Record<string, unknown> => {
  if (!isRecord(told) || Array.isArray(told)) return odd('record');
  return Object.fromEntries(Object.entries(fields).map(([name, read]) => [name, read(told[name])]));
};
const withoutMissing = (record: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined));

/** These fields and no others. A record that has none of them is another one, such as a refusal. */
export const recordOf =
  <F extends Fields>(fields: F): Reader<RecordOf<F>> =>
  (value) => {
    const known = withoutMissing(fieldsIn(value, fields));
    return Object.keys(known).length ? (known as RecordOf<F>) : odd(`record with ${Object.keys(fields)}`);
  };

/** The same for a record that is kept whole: fields that have no reader stay as they came. */
export const openRecordOf =
  <F extends Fields>(fields: F): Reader<RecordOf<F> & Record<string, unknown>> =>
  (value) => {
    // First: a text of some megabytes would be spread into its letters.
    const known = fieldsIn(value, fields);
    return withoutMissing({ ...(value as object), ...known }) as RecordOf<F> & Record<string, unknown>;
  };
