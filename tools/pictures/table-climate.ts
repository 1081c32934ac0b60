// Pictures of heaters, fans and air sensors, with the buttons of their modes.

import { badge, both, buttons, type Draw, type Family, inset, large, letters, series, unknown } from './kit';
import { window } from './openings';
import { nothing } from './table-states';

/** Modes of heaters; each is a button with a plain and a chosen form. */
const heatingModes = {
  auto: 'thermostat-auto ink',
  manu: 'hand-back-right-outline ink',
  cent: 'cellphone ink',
  limit: 'arrow-expand-vertical ink',
  boost: 'rocket-launch-outline ink',
  eco: 'leaf ok',
  day_heating: 'white-balance-sunny on',
  night_heating: 'weather-night ink',
  heat: 'fire warn',
  cool: 'snowflake cool',
  'heat-cool|heat_cool': 'sun-snowflake-variant ink',
};
/**
 * Kept apart from the modes because `heaters` gives these the one suffix `_active`, while modes
 * get `_on` as well. The programs p0 to p3 are composed of two icons: for p2 the letter stands at
 * 8.4 and the numeral 2 at 15.6, each 3.6 from the middle at 12.
 */
const heatingPrograms = {
  vacation_off: 'bag-suitcase-off-outline ink',
  vacation_on: 'bag-suitcase-outline ink',
  ...Object.fromEntries(
    [0, 1, 2, 3].map((n) => [`p${n}`, both(inset('alpha-p ink', 1.25, 8.4), inset(`numeric-${n} ink`, 1.25, 15.6))]),
  ),
};
/**
 * The plain states come first and the buttons are spread after them, so a mode or program that
 * yields a name already listed here would silently replace that picture.
 */
export const heaters: Family = {
  'heater|stateless|ok': 'radiator ink',
  on: 'radiator on',
  off: 'radiator-disabled muted',
  undefined: unknown('radiator'),
  thermo: 'thermometer ink',
  clock: 'clock-outline ink',
  ...buttons(heatingModes, '_on', '_active'),
  ...buttons(heatingPrograms, '_active'),
};

/**
 * Watch the separators: `smoke_alarm` with an underscore is the neutral detector, `smoke-alarm`
 * with a hyphen is its alarm state in red tone. The arrows are in a `buttons` call of their own
 * because they take no `_active` form, unlike the modes.
 */
export const nest: Family = {
  thermostat: 'thermostat ink',
  cam: 'cctv ink',
  smoke_alarm: 'smoke-detector-variant ink',
  locked: 'lock ink',
  // An empty disc, drawn by hand as no icon is wanted on it. With the default stroke width of 1 it
  // reaches 11.5 from the centre.
  default: (c) => `<circle cx="12" cy="12" r="11" fill="${c.raised}" stroke="${c.line}"/>`,
  ...buttons({ up: 'chevron-up ink', down: 'chevron-down ink' }),
  ...buttons(
    {
      off: 'power ink',
      eco: 'leaf ok',
      heat: 'fire warn',
      cool: 'snowflake cool',
      'heat-cool|heat_cool': 'sun-snowflake-variant ink',
    },
    '_active',
  ),
  'smoke-ok': 'smoke-detector-variant ok',
  'smoke-warning': 'smoke-detector-variant-alert warn',
  'smoke-alarm': 'smoke-detector-variant-alert alarm',
  'co-ok': 'molecule-co ok',
  'co-warning': 'molecule-co warn',
  'co-alarm': 'molecule-co alarm',
  'battery-ok': 'battery ok',
  'battery-alarm': 'battery-alert-variant-outline alarm',
};

/**
 * NO2, O3 and VOC are written out as letters, while the carbon gases use molecule icons. `offline`
 * lays a cross over the filter, both in the same tone.
 */
export const air: Family = {
  online: 'air-filter ink',
  offline: 'air-filter offline + close-thick offline',
  airpressure: 'gauge ink',
  humidity: 'water-percent cool',
  temperature: 'thermometer ink',
  co: 'molecule-co ink',
  co2: 'molecule-co2 ink',
  measured: 'clock-check-outline ink',
  pm25: 'blur ink',
  no2: letters('NO2'),
  ozone: letters('O3'),
  voc: letters('VOC'),
};

/** Levels of a fan: rotor above, a scale of four below. */
const fanLevel =
  (level: number): Draw =>
  (c) =>
    inset(level ? 'fan accent' : 'fan muted', 0.72, 12, 9)(c) +
    [0, 1, 2, 3]
      .map(
        (i) =>
          `<rect x="${3 + i * 4.7}" y="20" width="3.9" height="2.6" rx="1" fill="${i < level ? c.accent : c.line}"/>`,
      )
      .join('');

/**
 * Keys are folders below "icons/", and the loops further down add to this record. Air quality
 * picks its tone by position: level 2 gives `ok`, 3 gives `warn`, 4 and 5 give `alarm`. The list
 * of tones must be as long as the list of levels, or the text would end in "undefined" in place of
 * a tone.
 */
export const fans: Record<string, Family> = {
  ventilation: { fan: large('fan muted'), fan_on: large('fan accent') },
  window_fan: {
    stateless: badge(window.closed('ink'), 'fan accent'),
    outdoor: 'pine-tree ink',
    service: 'wrench warn',
    filter_change: 'air-filter warn',
    anti_freeze: 'snowflake cool',
    alarm: 'alert alarm',
    empty_warning: nothing,
    ...series(
      [0, 1, 2, 3, 4],
      (level) => `fan_level_${level}`,
      (level) => large(fanLevel(level)),
    ),
  },
  'siegenia/aerovital': {
    indoor: 'home-thermometer-outline ink',
    outdoor: 'leaf ok',
    temperature: 'thermometer ink',
    hum: 'water-percent cool',
    ...series(
      [0, 1, 2, 3, 4, 5],
      (level) => `airquality_${level}`,
      (level) => `air-filter ${['ok', 'ok', 'ok', 'warn', 'alarm', 'alarm'][level]}`,
    ),
  },
  'siegenia/aerotube': { outdoor: 'leaf ok', temperature: 'thermometer ink', hum: 'water-percent cool' },
};
// Two of these models have entries above and keep them; for `aeropac` and `aeromatVT` the spread
// of undefined adds nothing, so they get just the three shared pictures. The shared ones come last
// and would win over an equal key.
for (const model of ['aeropac', 'aerotube', 'aerovital', 'aeromatVT'])
  fans[`siegenia/${model}`] = {
    ...fans[`siegenia/${model}`],
    'on|true': 'fan accent',
    'off|false': 'fan-off muted',
    stateless: 'fan ink',
  };

/** One lamp of the six-lamp strip; the ends are round. */
const lamp =
  (place: string, colour: string): Draw =>
  (c) => {
    // Built anew on every drawing because `off` takes its tone from the palette; the lit colours
    // are fixed. A colour name missing here would end up as the text "undefined" in the fill, as
    // the `!` merely quiets the type check.
    const fill = { off: c.line, yellow: '#f2c230', green: '#35b558', blue: '#3b78f0', cyan: '#2fc4d8', red: '#e5484d' }[
      colour
    ]!;
    // All three shapes run from height 6 to 18, and the round ends are half circles of radius 6.
    // Flat sides stop 1 short of the edge, at 1 or 23, so lamps set side by side in boxes of 24
    // show a gap of 2.
    const shape = { start: 'M12 6h11v12H12a6 6 0 0 1 0-12z', mid: 'M1 6h22v12H1z', end: 'M1 6h11a6 6 0 0 1 0 12H1z' }[
      place
    ]!;
    return `<path fill="${fill}" d="${shape}"/>`;
  };
/**
 * These names serve both as picture names and as keys of the fill table in `lamp`, so a new colour
 * needs an entry in both.
 */
const lamps = ['off', 'yellow', 'green', 'blue', 'cyan', 'red'];
// Gives three folders of six pictures, such as "fan/mid" with its `green`.
for (const place of ['start', 'mid', 'end'])
  fans[`fan/${place}`] = series(
    lamps,
    (colour) => colour,
    (colour) => lamp(place, colour),
  );
// The width 144 is six lamps of 24, and 576 pixels are 4 to the unit. Change it together with the
// number of lamps in the strip.
fans['fan/background'] = {
  bg: {
    width: 144,
    height: 24,
    pixels: 576,
    // The bar runs from 2 to 22 in height, which leaves 4 above and below the lamps at 6 to 18.
    // Its radius 10 is half of its height, so the ends are round like those of the strip.
    draw: (c) => `<rect y="2" width="144" height="20" rx="10" fill="${c.raised}" stroke="${c.line}"/>`,
  },
};
