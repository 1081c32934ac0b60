/** What a device measures, as data. */
import { isKnown, type StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';

type Unit = string | ((value: StateValue) => string);
/** The state, the key of its name, and how its value is shown: a unit, or what writes it. */
export type MeasureLine = readonly [state: string, name: TextKey, unit?: Unit];

export function measureText(value: StateValue, unit: Unit = ''): string {
  if (!isKnown(value)) return '?';
  return typeof unit === 'function' ? unit(value) : `${value} ${unit}`.trim();
}
