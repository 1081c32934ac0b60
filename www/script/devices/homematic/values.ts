/** How Homematic tells yes and no, and times. */
import { isKnown, type StateValue } from '../../core/records';
import { numberIn } from '../state-control';

/** Clouds say yes or no in several ways. */
export const isSet = (value: StateValue): boolean => isKnown(value) && !!value && value !== 'false';

/** To two decimals; what is no number stays. */
export function rounded(value: StateValue, divisor = 1): StateValue {
  const number = numberIn(value);
  return number === null ? value : Math.round((number * 100) / divisor) / 100;
}
/** Sunshine comes in minutes. */
export const inHours = (minutes: StateValue): StateValue => rounded(minutes, 60);
