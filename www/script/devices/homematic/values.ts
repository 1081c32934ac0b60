/** The numbers that Homematic tells, as the app writes them. */
import type { StateValue } from '../../core/records';
import { numberIn } from '../state-control';

/** To two decimals; what is no number stays. */
export function rounded(value: StateValue, divisor = 1): StateValue {
  const number = numberIn(value);
  return number === null ? value : Math.round((number * 100) / divisor) / 100;
}
/** Sunshine comes in minutes. */
export const inHours = (minutes: StateValue): StateValue => rounded(minutes, 60);
