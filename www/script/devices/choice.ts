/** How a device's views are chosen: tables of view names over the fields of the device's record. */
import type { DeviceInfo } from '../core/records';

/** A value that a view is made with, or what tells it from the device. */
type Argument = string | boolean | null | ((info: DeviceInfo) => unknown);
/** A view's name, alone or with arguments; null for no view; or a function that chooses further. */
export type Choice = string | readonly [view: string, ...args: Argument[]] | null | ((info: DeviceInfo) => Choice);

export interface Chosen {
  view: string;
  args: unknown[];
}

export function choose(choice: Choice, info: DeviceInfo): Chosen | null {
  if (typeof choice === 'function') return choose(choice(info), info);
  if (choice === null) return null;
  const [view, ...args] = typeof choice === 'string' ? [choice] : choice;
  return { view, args: args.map((argument) => (typeof argument === 'function' ? argument(info) : argument)) };
}

/** A table with several keys in a row: `{ 'switch light': … }`. */
export function spread<T>(table: Record<string, T>): Map<string, T> {
  return new Map(Object.entries(table).flatMap(([keys, value]) => keys.split(' ').map((key) => [key, value] as const)));
}

/** Chooses by one field. Keys are compared exactly, case included. */
export function by(field: keyof DeviceInfo, table: Record<string, Choice>, otherwise: Choice = null): Choice {
  const choices = spread(table);
  return (info) => choices.get(String(info[field])) ?? otherwise;
}
