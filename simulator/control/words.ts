/** Names of states and values, in the words of the app's own editors where they have them. */
import { readTables, tableOf } from '../../tools/texts';
import type { Treatment } from '../../www/modules/gateway/kit/kinds';
import { own } from '../../www/script/core/own';

const texts = tableOf(readTables(), 'en');

/** For what the app has no text, or one that only makes sense beside others. */
const NAMES: Record<string, string> = {
  brightness: 'Brightness',
  bri: 'Brightness',
  dimmerState: 'Brightness',
  level: 'Level',
  keycard: '',
  contact: '',
  window: '',
  handle: 'Handle',
  motion: 'Motion',
  rgb: 'Colour',
  color: 'Colour',
  white: 'White',
  voltage: 'Battery voltage',
  rssiPercentage: 'Radio reception',
  error: 'Error',
  timeout: 'Not heard for long',
  lowbat: 'Battery low',
  sabotage: 'Housing open',
  active: 'Watches',
  alarm: 'Alarm',
  button: 'Button',
  externalApi: 'External API',
};
/** The state that a device is about needs no name of its own. */
const PLAIN = /^(state|(switch|door|window|motion|blind)State|onoff|contact|window|door|keycard)$/;

/** "wing1Position" becomes "Wing 1 position", and "co2" stays one word. */
const spaced = (name: string): string => {
  const words = name
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .replace(/([a-z]{3})(\d)/g, '$1 $2')
    .replaceAll('_', ' ')
    .trim();
  return words.charAt(0).toUpperCase() + words.slice(1).toLowerCase();
};

/** `words` has what a kind of device calls otherwise than usual. */
export function nameOf(state: string, name = state, words: Treatment['words'] = {}): string {
  const known = own(NAMES, state);
  if (known !== undefined) return known;
  if (PLAIN.test(name)) return '';
  const keys = [own(words, state) ?? [], `status_${state}`, `status_${name}`].flat();
  const text = keys.map((key) => texts[key]?.trim()).find(Boolean);
  return spaced(text && !/[<%]|RAW/.test(text) ? text : name.replace(/State$/, ''));
}

const VALUES: Record<string, string> = { true: 'yes', false: 'no', manu: 'manual', ok: 'all quiet' };
export const valueName = (value: string): string => own(VALUES, value) ?? spaced(value).toLowerCase();
