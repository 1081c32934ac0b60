// Pictures of devices: the groups they belong to, and everything that lies under "icons/".

import type { Colours } from './colours';
import { both, buttons, type Draw, type Family, inset, large } from './kit';
import { garage, locked, slidingDoor, window } from './openings';
import { roofWindow } from './shades';
import { codes, digits, player } from './table-buttons';
import { air, fans, heaters, nest } from './table-climate';
import { doors, handles, pads, slidingDoors, states, windows } from './table-states';

/** The device groups and catalog categories. */
export const deviceTypes: Family = {
  switch: 'light-switch accent',
  'light|dimmer': 'lightbulb-outline accent',
  'shading|shutter|blind': 'blinds-horizontal accent',
  'heater|thermostat': 'radiator accent',
  'window|contact': window.closed('accent'),
  rooflight: roofWindow(0.4, 'accent', 'accent'),
  fan: large('fan accent'),
  door: 'door accent',
  'cam|camera': 'cctv accent',
  button: 'gesture-tap-button accent',
  entertainment: 'speaker accent',
  'temp|temperature': 'thermometer accent',
  'weatherstation|weather': 'weather-partly-cloudy accent',
  smoke: 'smoke-detector-variant accent',
  water: 'water-alert-outline accent',
  rain: 'weather-rainy accent',
  'motion|presence': 'motion-sensor accent',
  brightness: 'brightness-6 accent',
  heat: 'thermometer-alert accent',
  co2: 'molecule-co2 accent',
  sensor: 'access-point accent',
  garage: garage(1, 'accent', 'accent'),
  keycard: 'card-account-details-outline accent',
  siren: 'alarm-light-outline accent',
  meter: 'meter-electric-outline accent',
  bell: 'bell-outline accent',
  door_lock: 'lock-smart accent',
  mower: 'robot-mower-outline accent',
  'rf_remote|rf_remote_868': 'radio-handheld accent',
  'ir_remote|other_device_ir_funk': 'remote accent',
  input: 'import accent',
  other: 'shape-outline accent',
  hautau_razk: 'window-open-variant accent',
};

/**
 * Takes a function from tone to drawing, not a finished drawing, because the same shape is needed
 * twice in different tones. Both wings therefore show the same position, and the tone alone tells
 * which one is meant: for `tilted_wing1` both are drawn tilted, the left one lit and the right one
 * muted.
 */
const twoWings = (wing: 1 | 2, draw: (tone: keyof Colours) => Draw, tone: keyof Colours): Draw => {
  // Wing 1 is the left one. With wing 2 and the tone `on` the pair becomes `muted`, `on`. The `as
  // const` keeps the literal type, which has to fit the names of the palette.
  const [left, right] = wing === 1 ? [tone, 'muted' as const] : ['muted' as const, tone];
  // The wings are moved to 6.2 and 17.8, each 5.8 from the middle at 12, so the pair stays
  // centred.
  return both(inset(draw(left), 0.56, 6.2), inset(draw(right), 0.56, 17.8));
};
/**
 * Four pairs of name and picture for each wing, flattened to eight so that `Object.fromEntries`
 * can take them in the two-winged family below. Partly open shares the open picture, and stateless
 * shares the closed one.
 */
const wingWords = [1, 2].flatMap((n) => {
  // The array is typed as plain numbers, so the cast narrows `n` to what `twoWings` accepts; it
  // holds as long as the list is 1 and 2.
  const wing = n as 1 | 2;
  return [
    [`closed_wing${wing}|stateless_wing${wing}`, twoWings(wing, window.closed, 'ink')],
    [`open_wing${wing}|partly_open_wing${wing}`, twoWings(wing, window.open, 'on')],
    [`tilted_wing${wing}`, twoWings(wing, window.tilted, 'on')],
    [`locked_wing${wing}`, locked(twoWings(wing, window.closed, 'ink'))],
  ] as const;
});
/**
 * Shared by both genius families. `doors` has no `locked` entry, so the spread adds one and
 * replaces nothing.
 */
const lockedDoor = { locked: 'door-closed-lock ok' };

/**
 * Families are built by spreading the state tables and then adding or replacing names, so a change
 * to `windows`, `doors` or `slidingDoors` shows up here too. "roto/switch" is the very same object
 * as `states.switch`. In the mower and irrigation families, `full`, `middle` and `low` mean radio
 * strength, not battery charge. Folder names must not repeat those of the state, pad or fan
 * tables: `deviceIcons` spreads this record after them, and an equal name would replace the whole
 * family there instead of merging with it.
 */
const makers: Record<string, Family> = {
  'siegenia/windowSI': {
    ...windows,
    ...handles,
    '02_tilted': window.parallel(),
    locked: 'lock ok',
    unlocked: 'lock-open-variant on',
    battery: 'battery-outline muted',
    battery_full: 'battery ok',
    'battery-half': 'battery-50 ink',
    'battery-low': 'battery-20 warn',
    'battery-empty': 'battery-alert-variant-outline alarm',
  },
  'siegenia/axxentDK': { ...windows, locked: locked(window.closed()) },
  'siegenia/axxentHSA': { ...slidingDoors, locked: locked(slidingDoor(0, 'ink')) },
  'siegenia/axxentHSA2': { ...slidingDoors, locked: locked(slidingDoor(0, 'ink')), ...Object.fromEntries(wingWords) },
  'siegenia/geniusB': {
    ...doors,
    ...lockedDoor,
    stateless_door: 'door-closed muted',
    day: 'white-balance-sunny on',
    night: 'weather-night ink',
    timer_enabled: 'timer-check-outline ink',
  },
  'siegenia/geniusA': { ...doors, ...lockedDoor, stateless_door: 'door-closed muted' },
  'roto/etec_drive': { locking: 'lock-clock ink', stop_locking: 'lock-alert warn', unlock: 'lock-open-variant on' },
  'roto/switch': states.switch!,
  'roto/radio_receiver': { stateless: 'access-point ink' },
  nuki: {
    door_lock: 'door-closed-lock ok',
    door_unlock: 'door-closed on',
    door_unlatch: 'door-open on',
    door_stateless: 'door-closed muted',
  },
  'nuki/buttons': buttons({
    door_lock: 'lock ink',
    door_unlock: 'lock-open-variant ink',
    door_unlatch: 'door-open ink',
    door_timer: 'lock-clock ink',
    door_unlatch_timer: 'door-open ink + clock ink',
  }),
  lamps: { philips_hue: 'lightbulb-on on', philips_hue_off: 'lightbulb-outline muted' },
  camera: { cam: 'cctv ink' },
  mower: {
    mower: large('robot-mower-outline ink'),
    'battery_full|default|stateless': 'battery ok',
    battery_medium: 'battery-50 warn',
    battery_low: 'battery-20 alarm',
    full: 'wifi-strength-4 ok',
    middle: 'wifi-strength-2 ink',
    low: 'wifi-strength-1 warn',
    ...buttons({
      parking_time: 'parking ink + clock ink',
      parking_manu: 'parking ink',
      play_time: 'calendar-clock ink',
      zeitplan: 'play ink + clock ink',
    }),
  },
  irrigation: {
    water: 'sprinkler-variant cool',
    'pump|default|stateless': 'sprinkler-variant muted',
    full: 'wifi-strength-4 ok',
    middle: 'wifi-strength-2 ink',
    low: 'wifi-strength-1 warn',
    ...buttons({ play_time: 'play ink + clock ink', stop: 'stop ink', pause: 'pause ink', next: 'skip-next ink' }),
  },
};

/** Everything under "icons/", by folder. */
export const deviceIcons: Record<string, Family> = {
  ...states,
  ...pads,
  ...fans,
  ...makers,
  heater: heaters,
  nest,
  uhoo: air,
  player,
  code: codes,
  zahlen: buttons({ 1: digits[1]!, 2: digits[2]!, 3: digits[3]!, 4: digits[4]! }, '-active'),
};
