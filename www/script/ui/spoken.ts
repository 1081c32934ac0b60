/** What a screen reader says in place of a picture, in the user's language. */
import { own } from '../core/own';
import type { TextKey } from '../texts/keys';
import { MUI } from './mui';

/** Buttons whose pictures have other names than their texts. */
const BUTTONS: Record<string, TextKey> = {
  a: 'activate',
  d: 'deactivate',
  day_heating: 'day',
  door_open: 'open',
  h2o: 'humidity',
  lamelladown: 'lamellaDown',
  lamellaup: 'lamellaUp',
  night_heating: 'night',
  on2: 'standby',
  pos: 'position',
  silentDown: 'action_silent_down',
  silentUp: 'action_silent_up',
  stepdown: 'stepDown',
  stepleft: 'left',
  stepright: 'right',
  stepup: 'stepUp',
  unlock_red: 'unlock',
  window_closed: 'close',
  window_tilted: 'open',
};

const STATES: Record<string, TextKey> = {
  alarm: 'alarm',
  alarm_active: 'activated',
  alarm_active_presence: 'activated',
  alarm_inactive: 'deactivated',
  closed: 'closed',
  emergency: 'emergency',
  error: 'error',
  locked: 'locked',
  moist: 'moist',
  motion: 'motion',
  off: 'off',
  ok: 'ok',
  on: 'on',
  open: 'opened',
  opened: 'opened',
  partly_open: 'partialOpen',
  smoke: 'smoke',
  tilted: 'tilted',
  undefined: 'unknown',
  unlocked: 'unlocked',
  warning: 'warning',
  water: 'water',
};
/** Pictures of shades are named by how much of the window they cover. */
const SHADES: Record<string, TextKey> = { off: 'opened', middle: 'partialOpen', on: 'closed' };
const SHADED = /^(blind|curtain|double_roller|honey|jalousie|lamella_rail|pleated|roller|roman|shutter|venetian)$/;
/** Some kinds have the same picture whatever they tell, and an awning is neither open nor closed. */
const TELLING = /^icons\/(?!awning|brightness|devicetypes|hum|temp|weatherstation)|\/alarm_/;

const partsOf = (path: string): [folder: string, name: string] => {
  const [name = '', folder = ''] = path.split('/').reverse();
  return [folder, name.replace(/^btn_|\.\w+$/g, '')];
};

/** What a button does, by the name of its picture: "buttons/btn_up.png" is "Up". */
export function buttonWord(path: string): string {
  const [, whole] = partsOf(path);
  // The picture of the chosen one of several has an ending of its own. A key without a text is its own text.
  const name = MUI.text(whole) === whole ? whole.replace(/[_-](on|active|inactive)$/, '') : whole;
  return MUI.text(own(BUTTONS, name) ?? name, name.replaceAll('_', ' '));
}

/** What a picture tells of a device, such as "icons/window/open.png"; nothing where it only says what kind it is. */
export function stateWord(path: string): string {
  const [folder, name] = partsOf(path);
  const key = (SHADED.test(folder) && own(SHADES, name)) || own(STATES, name);
  return key && TELLING.test(path) ? MUI.text(key) : '';
}
