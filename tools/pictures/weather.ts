// Weather symbols by the provider's codes, and the compass that tells where the wind comes from.

import type { Colours } from './colours';
import { badge, both, type Draw, type Family, inset, series, stroke } from './kit';

const sun = (scale: number, x: number, y: number): Draw => inset('white-balance-sunny on', scale, x, y);
const moon = (scale: number, x: number, y: number): Draw => inset('moon-waning-crescent muted', scale, x, y);
/**
 * Picks sun or moon by the letter that ends a weather code.
 */
const light = { d: sun, n: moon };

/** A cloud, and a ring of air where it covers what is behind it. */
const cloud =
  (scale: number, x: number, y: number, tone: keyof Colours = 'offline', behind?: Draw): Draw =>
  (c) => {
    // With nothing behind it the cloud needs no mask.
    const front = inset(`cloud ${tone}`, scale, x, y)(c);
    if (!behind) return front;
    // The same cloud, 14 percent larger and black. `inset` takes its colour by name, so black is
    // slipped in as `ink` in a copy of the colours.
    const shape = inset('cloud ink', scale * 1.14, x, y)({ ...c, ink: '#000' });
    // In a mask white shows and black hides, so what lies behind is cut away around the cloud and
    // the ground shows through. The id is fixed, so a drawing can hold one such cloud: what is
    // passed as `behind` must not have something behind it in turn, as in "04".
    return `<mask id="cloud"><path fill="#fff" d="M0 0h24v24H0z"/>${shape}</mask><g mask="url(#cloud)">${behind(c)}</g>${front}`;
  };

/**
 * Takes the path first and the colours later, when a theme is drawn.
 */
const drops =
  (path: string): Draw =>
  (c) =>
    stroke(c.cool, path, 1.8);
const rain = drops('M8 17.5l-1 3.5M12.5 17.5l-1 3.5M17 17.5l-1 3.5');
const snow: Draw = (c) =>
  [
    [7, 18],
    [12, 21],
    [17, 18],
  ]
    .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="1.5" fill="${c.cool}"/>`)
    .join('');
const fog: Draw = (c) => stroke(c.offline, 'M5 7h11M3 11.5h14M8 16h13M5 20.5h10');

/**
 * Symbols that ignore `by` look the same by day and night, yet exist under both names.
 */
const symbols: Record<string, (by: 'd' | 'n') => Draw> = {
  '01': (by) => light[by](1, 12, 12),
  '02': (by) => cloud(0.8, 10.5, 15, 'offline', light[by](0.72, 16, 8)),
  '03': () => cloud(0.95, 12, 12.5),
  '04': () => cloud(0.82, 10.5, 14.5, 'offline', cloud(0.62, 16.5, 8.5, 'muted')),
  '09': () => both(cloud(0.85, 12, 9, 'muted'), rain),
  '10': (by) => both(cloud(0.7, 11, 11, 'offline', light[by](0.6, 17, 6.5)), rain),
  '11': () =>
    both(
      cloud(0.85, 12, 9, 'muted'),
      (c) =>
        `<path fill="${c.on}" stroke="${c.surface}" stroke-width=".8" d="M13 11l-5 6.5h3.4L10 23l6-7.5h-3.6L15 11z"/>`,
    ),
  '13': () => both(cloud(0.85, 12, 8.5), snow),
  '50': () => fog,
};

/**
 * Degrees clockwise from north, in steps of 45.
 */
export const directions = [0, 45, 90, 135, 180, 225, 270, 315];

/** The arrow flies in from where the wind comes from; 0 is north. */
const compass =
  (degrees: number): Draw =>
  (c) =>
    `<circle cx="12" cy="12" r="10" fill="none" stroke="${c.muted}" stroke-width="1.4" opacity=".7"/>
    ${stroke(c.muted, 'M12 2v1.6M12 20.4V22M2 12h1.6M20.4 12H22', 1.4)}
    <g transform="rotate(${degrees} 12 12)"><path fill="${c.accent}" d="M12 18.5L6.6 6.2l5.4 2.3 5.4-2.3z"/></g>`;

/**
 * Gives `wind0` to `wind315`. Both families below share these and add a plain `wind` in a colour
 * of their own.
 */
const wind: Family = { ...series(directions, (d) => `wind${d}`, compass), wind_stateless: 'weather-windy accent' };

/**
 * Code and letter form the name: "10" and "n" give `10n`.
 */
export const dashboardWeather: Family = {
  ...Object.fromEntries(
    Object.entries(symbols).flatMap(([code, draw]) => (['d', 'n'] as const).map((by) => [code + by, draw(by)])),
  ),
  ...wind,
  wind: 'weather-windy accent',
  humidity: 'water-percent cool',
  sunrise: 'weather-sunset-up on',
  sunset: 'weather-sunset-down on',
  forecast: 'calendar-week-outline accent',
};

export const windIcons: Family = { ...wind, wind: 'weather-windy ink' };

/** The sun from one side: a ray marks the side whose brightness is measured. */
const sunFrom = (degrees: number): Draw =>
  both(
    sun(0.86, 12, 12),
    (c) => `<g transform="rotate(${degrees} 12 12)"><path fill="${c.accent}" d="M12 6L7.5 0h9z"/></g>`,
  );

/**
 * The ray starts at the top and turns clockwise, so 90 puts it on the right, 180 below and 270 on
 * the left. The key `undefined` is an ordinary name and gives a file called "undefined.png".
 */
export const sunIcons: Family = {
  sun: 'white-balance-sunny on',
  'sun-8': 'brightness-5 on',
  'sun-o': sunFrom(90),
  'sun-s': sunFrom(180),
  'sun-w': sunFrom(270),
  undefined: badge('white-balance-sunny offline', 'help offline'),
};
