// Device pictures by state: switches, sensors, windows, doors and push-buttons.

import type { Colours } from './colours';
import { badge, both, type Draw, type Family, series, stroke, unknown } from './kit';
import { garage, handle, slidingDoor, window } from './openings';

/** A switched thing: filled and lit when on, an outline when off. */
const switched = (on: string, off: string): Family => ({
  'on|pressed|active': `${on} on`,
  'off|released|inactive': `${off} muted`,
  stateless: `${off} ink`,
  undefined: unknown(off),
});

/** A watching thing: quiet, or it has found something. */
const watching = (sign: string, quiet: string, found: string, tone = 'alarm'): Family => ({
  'ok|off|dry|idle|false': `${quiet} ok`,
  [found]: `${sign} ${tone}`,
  stateless: `${quiet} ink`,
  undefined: unknown(quiet),
});

/**
 * `undefined` puts the help sign on a drawn window with `badge`, because `unknown` is given icon
 * names in these tables and a window is not an icon. The family is used whole for contacts and
 * spread into other window families, so a change reaches them as well.
 */
export const windows: Family = {
  closed: window.closed(),
  'open|opened|partly_open': window.open(),
  tilted: window.tilted(),
  'stateless|ok': window.closed('muted'),
  undefined: badge(window.closed('offline'), 'help offline'),
};
/**
 * A tilted door counts as open, since there is no picture of its own for it. The families of door
 * makers start from this table and add their names to it.
 */
export const doors: Family = {
  closed: 'door-closed ink',
  'open|opened|partly_open|tilted': 'door-open on',
  stateless: 'door-closed muted',
  undefined: unknown('door-closed'),
};
/**
 * The number says how far the leaf has moved: 0 is closed, 0.45 halfway and 0.9 open. Without a
 * known state it stands at 0.2 in a quiet tone, so that it is taken neither for closed nor for
 * open.
 */
export const slidingDoors: Family = {
  closed: slidingDoor(0, 'ink'),
  'partly_open|tilted': slidingDoor(0.45, 'on'),
  open: slidingDoor(0.9, 'on'),
  stateless: slidingDoor(0.2, 'muted'),
  undefined: badge(slidingDoor(0.2, 'offline'), 'help offline'),
};
/**
 * The handle turns by 90 degrees per step: closed, open, tilted. The prefix `handle_` keeps these
 * names apart from `closed`, `open` and `tilted`, so the table can be spread beside windows or
 * doors without replacing anything.
 */
export const handles: Family = {
  handle_closed: handle(0, 'ink'),
  handle_open: handle(90, 'on'),
  handle_tilted: handle(180, 'on'),
};

/** Nothing to see, for a warning that keeps its place. */
export const nothing: Draw = () => '';

/** A socket from the front: two holes, and the clips of its earth wire above and below them. */
function socket(edge: keyof Colours, holes: keyof Colours, ground?: keyof Colours): Draw {
  // Without `ground` the fill is "none" and whatever lies behind shows through. The holes sit 3.6
  // to either side of the centre, and the clips mirror each other, from 5.2 to 6.8 and from 17.2
  // to 18.8. When the ground is filled, the holes need another tone to remain visible, as in the
  // switch that is on, which uses `surface`.
  return (c) => `
    <circle cx="12" cy="12" r="9.5" fill="${ground ? c[ground] : 'none'}" stroke="${c[edge]}" stroke-width="2"/>
    <circle cx="8.4" cy="12" r="1.5" fill="${c[holes]}"/><circle cx="15.6" cy="12" r="1.5" fill="${c[holes]}"/>
    ${stroke(c[holes], 'M12 5.2v1.6M12 17.2v1.6', 1.8)}`;
}

/**
 * Many families start from `switched` or `watching` and replace entries after the spread. A
 * replacement works only if its key is the same text, alternatives and order included: the switch
 * repeats 'on|pressed|active' exactly, since a shorter key would stand beside the old one instead
 * of replacing it. Its `undefined` still comes from the spread. Motion passes the tone `on`,
 * because finding somebody is no alarm, while smoke, heat, siren and water keep the default
 * `alarm`.
 */
export const states: Record<string, Family> = {
  switch: {
    ...switched('power-socket-eu', 'power-socket-eu'),
    'on|pressed|active': socket('on', 'surface', 'on'),
    'off|released|inactive': socket('muted', 'muted'),
    stateless: socket('ink', 'ink'),
  },
  light: switched('lightbulb-on', 'lightbulb-outline'),
  dimmer: switched('lightbulb-on-50', 'lightbulb-outline'),
  brightness: switched('brightness-7', 'brightness-5'),
  rgb: switched('palette', 'palette-outline'),
  button: switched('radiobox-marked', 'radiobox-blank'),
  input: switched('import', 'import'),
  bell: { ...switched('bell-ring', 'bell-outline'), bell: 'bell-outline ink' },
  keycard: {
    ...switched('card-account-details', 'card-account-details-outline'),
    'inserted|in|true': 'card-account-details on',
    'removed|out|false': 'card-account-details-outline muted',
  },
  energymeter: switched('power-plug', 'power-plug-outline'),
  energymeter_s: { ...switched('flash', 'flash-outline'), power: 'flash ink', undefined: 'flash-outline ink' },
  other: switched('shape', 'shape-outline'),
  electricity_meter: { 'middle|stateless': 'meter-electric-outline ink', undefined: unknown('meter-electric-outline') },
  gas_meter: { 'middle|stateless': 'meter-gas-outline ink', undefined: unknown('meter-gas-outline') },
  water_meter: { 'middle|stateless': 'water-outline cool + gauge ink', undefined: unknown('water-outline') },

  'window|windows|state': {
    ...windows,
    ...handles,
    alarm: 'alert alarm',
    prealarm: 'alert warn',
    warning_timeout: 'wifi-off warn',
    warning_empty: nothing,
  },
  contact: windows,
  door: { ...doors, ...handles },
  sliding_door: slidingDoors,
  doorlock: { stateless: 'door-closed-lock muted', undefined: unknown('door-closed-lock') },
  schueco_bolt: {
    locked: 'lock ok',
    unlocked: 'lock-open-variant on',
    stateless: 'lock-outline muted',
    undefined: unknown('lock-outline'),
  },
  garage: {
    closed: garage(1, 'ink'),
    'ventilation|partly_open|partial': garage(0.7, 'on'),
    open: garage(0.12, 'on'),
    stateless: garage(1, 'muted'),
    undefined: badge(garage(1, 'offline'), 'help offline'),
  },

  motion: watching('motion-sensor', 'human-male', 'motion|on|alert|alarm|true', 'on'),
  smoke: {
    ...watching('smoke-detector-variant-alert', 'smoke-detector-variant', 'alarm|smoke|alert|emergency|true'),
    warning: 'smoke-detector-variant-alert warn',
  },
  heat: watching('fire-alert', 'thermometer-check', 'alarm|heat|on|alert|true'),
  siren: watching('alarm-light', 'alarm-light-outline', 'alarm|on|alert|triggered|true'),
  water: {
    ...watching('water-alert', 'water-check-outline', 'water|error|alarm|on|true'),
    moist: 'water-percent-alert warn',
  },
  rain: {
    raining: 'weather-pouring cool',
    'dry|ok': 'weather-sunny on',
    stateless: 'weather-rainy ink',
    undefined: unknown('weather-rainy'),
  },
  tilt: {
    'closed|ok': 'angle-acute ink',
    'open|tilted': 'angle-acute on',
    stateless: 'angle-acute muted',
    undefined: unknown('angle-acute'),
  },
  capacity: {
    full: 'gauge-full ok',
    middle: 'gauge ink',
    low: 'gauge-low warn',
    empty: 'gauge-empty alarm',
    stateless: 'gauge muted',
    undefined: unknown('gauge'),
  },
  co2: {
    'low|ok': 'molecule-co2 ok',
    middle: 'molecule-co2 warn',
    high: 'molecule-co2 alarm',
    'co2|stateless': 'molecule-co2 ink',
    undefined: unknown('molecule-co2'),
    voct_low: 'molecule ok',
    voct_middle: 'molecule warn',
    voct_high: 'molecule alarm',
    voct: 'molecule ink',
  },
  temp: { 'ok|temperature|stateless|on': 'thermometer ink', undefined: unknown('thermometer') },
  weatherstation: { 'ok|stateless': 'weather-partly-cloudy ink', undefined: unknown('weather-partly-cloudy') },
  hum: { 'humidity_small|ok|stateless': 'water-percent cool' },

  sensors: {
    ok: 'check-circle ok',
    error: 'alert-circle alarm',
    timeout: 'wifi-off warn',
    locked: 'lock ok',
    unlocked: 'lock-open-variant on',
    battery: 'battery-alert-variant-outline alarm',
    battery_low: 'battery-10 alarm',
    battery_medium: 'battery-50 warn',
    battery_full: 'battery ok',
    stateless: 'lock-outline muted',
    undefined: unknown('lock-outline'),
  },
  heater_er: {
    on: 'radiator on',
    middle: 'radiator ink',
    off: 'radiator-disabled muted',
    stateless: 'radiator ink',
    undefined: unknown('radiator'),
  },
};

/** The rockers of a push-button from above; the one that is held is filled. */
function rockers(columns: number, held: string): Draw {
  // Names end in the rocker and its side: A, B, C from the left; I is the lower half, O the upper one.
  const [column, half] = [Math.max(0, 'ABC'.indexOf(held.at(-2) ?? '')), held.at(-1)];
  // The plate is 18 wide, from 3 to 21, so one, two or three columns are 18, 9 or 6 wide.
  const width = 18 / columns;
  return (c) => {
    // One divider fewer than columns: none for one column, one at 12 for two, and at 9 and 15 for
    // three.
    const lines = Array.from({ length: columns - 1 }, (_, i) => `M${3 + width * (i + 1)} 3v18`).join('');
    // The lower half starts at the middle line, 12, and the upper at 3; both are 9 high.
    const at = half === 'I' ? 12 : 3;
    // The test keeps an empty `held` from filling anything; without it the column would be 0 and
    // the top left rocker would light up. With two columns, 'buttonBO' gives column 1 and a field
    // at 12, 3. 'buttonI' has an "n" before its side, which is not found among the letters, so
    // `Math.max` turns -1 into column 0.
    const fill = /[IO]$/.test(held)
      ? `<rect x="${3 + width * column}" y="${at}" width="${width}" height="9" fill="${c.on}"/>`
      : '';
    // The fill comes first because later shapes in an SVG cover earlier ones; the dividers and the
    // outline thus stay visible over the lit rocker.
    return `${fill}${stroke(c.muted, `${lines}M3 12h18`, 1.2)}${stroke(c.ink, 'M3 3h18v18H3z')}`;
  };
}
/**
 * The names become both the picture names and the `held` argument of `rockers`, so they must end
 * in the side and, with more than one column, in the letter before it. An empty list leaves just
 * the resting and the unknown picture.
 */
const pad = (columns: number, names: string[]): Family => ({
  'released|stateless': rockers(columns, ''),
  undefined: badge(rockers(columns, ''), 'help offline'),
  ...series(
    names,
    (name) => name,
    (name) => rockers(columns, name),
  ),
});
/**
 * Needs an icon that also exists with the ending `-outline`, as the resting and unknown pictures
 * use that form.
 */
const one = (sign: string): Family => ({
  pressed: `${sign} on`,
  'released|stateless': `${sign}-outline ink`,
  undefined: unknown(`${sign}-outline`),
});
/**
 * The single button has no sides, so its `pressed` fills the whole plate from 3 to 21 instead of
 * one half. The four-way button takes every rocker under two names, such as `AI` and `buttonAI`;
 * they look the same because `rockers` reads just the last two characters. The six-way one knows
 * only the long names.
 */
export const pads: Record<string, Family> = {
  eltako_button1: { ...pad(1, []), pressed: both((c) => `<path fill="${c.on}" d="M3 3h18v18H3z"/>`, rockers(1, '')) },
  eltako_fzs: one('hand-back-right'),
  eltako_button2: pad(1, ['buttonI', 'buttonO']),
  eltako_button4: pad(
    2,
    ['AI', 'AO', 'BI', 'BO'].flatMap((name) => [name, `button${name}`]),
  ),
  eltako_f6t: pad(
    3,
    ['AI', 'AO', 'BI', 'BO', 'CI', 'CO'].map((name) => `button${name}`),
  ),
};
