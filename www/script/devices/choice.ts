/** How views are chosen: tables of their names over the fields of a record, such as what is stored of a device. */
import type { DeviceInfo } from '../core/records';

/** A view's name; null for no view; or a function that chooses further. */
export type ViewChoice<T = DeviceInfo> = string | null | ((record: T) => ViewChoice<T>);

export function choose<T>(choice: ViewChoice<T>, record: T): string | null {
  return typeof choice === 'function' ? choose(choice(record), record) : choice;
}

/** A table with several keys in a row: `{ 'switch light': … }`. */
export function spread<T>(table: Record<string, T>): Map<string, T> {
  return new Map(Object.entries(table).flatMap(([keys, value]) => keys.split(' ').map((key) => [key, value] as const)));
}

/** Chooses by one field. Keys are compared exactly, case included. */
export function by<T = DeviceInfo>(
  field: keyof T,
  table: Record<string, ViewChoice<T>>,
  otherwise: ViewChoice<T> = null,
): ViewChoice<T> {
  const choices = spread(table);
  return (record) => {
    const choice = choices.get(String(record[field]));
    return choice === undefined ? otherwise : choice;
  };
}
