// Pictures of the first-run setup, and the app's sign.

import { type Colours, themes } from './colours';
import { type Draw, type Family, inset, type Sheet, stroke } from './kit';

/** The sign: an egg-shaped ring that shelters a house. */
export const sign: Draw = (c) =>
  `<path fill="none" stroke="${c.accent}" stroke-width="2.2" d="M12 1.9c4.6 0 8.4 5.6 8.4 11.2A8.4 8.8 0 0 1 12 22a8.4 8.8 0 0 1-8.4-8.9C3.6 7.5 7.4 1.9 12 1.9z"/>
  <path fill="${c.accent}" d="M12 8l5 4.3v4.9h-3.5v-3.2h-3v3.2H7v-4.9z"/>`;

/** The name in round strokes, letter by letter: path, and width, on a height of 10. */
const alphabet: Record<string, [string, number]> = {
  T: ['M0 0h7M3.5 0v10', 7],
  A: ['M0 10L4 0l4 10M1.4 6.6h5.2', 8],
  L: ['M0 0v10h5.5', 5.5],
  V: ['M0 0l4 10L8 0', 8],
  O: ['M4.7 0a4.7 5 0 1 0 .01 0z', 9.4],
  R: ['M0 10V0h3.6a2.8 2.8 0 0 1 0 5.6H0M3.6 5.6L6.6 10', 6.6],
  I: ['M0 0v10', 0],
  N: ['M0 10V0l7 10V0', 7],
  U: ['M0 0v6.3a3.6 3.7 0 0 0 7.2 0V0', 7.2],
  ' ': ['', 2.5],
};

function lettering(word: string, colour: string, width: number): [string, number] {
  let x = 0;
  let svg = '';
  for (const sign of word) {
    const [path, advance] = alphabet[sign]!;
    svg += `<g transform="translate(${x})">${stroke(colour, path || 'M0 0', width)}</g>`;
    x += advance + 2.8;
  }
  return [svg, x - 2.8];
}

export const logo: Sheet = {
  width: 100,
  height: 62,
  pixels: 600,
  draw: (c) => {
    const [name, nameWidth] = lettering('TALVORIN', c.ink, 1.3);
    const [more, moreWidth] = lettering('OVU', c.accent, 1.7);
    return `<g transform="translate(29.6 0) scale(1.7)">${sign(c)}</g>
    <g transform="translate(${(100 - nameWidth * 0.92 - moreWidth * 0.92 - 6) / 2} 49) scale(.92)">${name}<g transform="translate(${nameWidth + 6})">${more}</g></g>`;
  },
};

type Tone = keyof Colours;

/** Of the gateway's light, the same in all themes: people compare it with what they see. */
const ORANGE = '#ff8c1a';

/** The gateway: a flat box with its light. */
const box = (c: Colours, light: string, brix = false): string =>
  `${brix ? `<rect x="30" y="34" width="40" height="40" rx="7" fill="${c.raised}" stroke="${c.muted}" stroke-width="1.6"/>` : `<rect x="20" y="42" width="60" height="26" rx="8" fill="${c.raised}" stroke="${c.muted}" stroke-width="1.6"/>`}
  ${stroke(c.muted, brix ? 'M38 66h24' : 'M30 61h40', 1.4)}
  <circle cx="50" cy="${brix ? 48 : 52}" r="9" fill="${light}" opacity=".22"/><circle cx="50" cy="${brix ? 48 : 52}" r="4" fill="${light}"/>`;

const scene = (draw: Draw): Sheet => ({ width: 100, height: 80, pixels: 480, draw });
const waves = (c: Colours): string => stroke(c.accent, 'M40 26a14 14 0 0 1 20 0M34 19a22.5 22.5 0 0 1 32 0', 2.4);
const rays = (colour: string): string => stroke(colour, 'M50 34v-8M36 37l-5-6M64 37l5-6', 2.4);

/** A page of the app in the colours of one theme, whatever the current one is. */
function preview(p: Colours): Sheet {
  const card = (x: number, y: number, tone: Tone) =>
    `<rect x="${x}" y="${y}" width="23" height="20" rx="3" fill="${p.surface}" stroke="${p.line}" stroke-width=".6"/><circle cx="${x + 11.5}" cy="${y + 8}" r="4" fill="${p[tone]}"/>${stroke(p.muted, `M${x + 6} ${y + 15.5}h11`, 1.5)}`;
  return {
    width: 60,
    height: 100,
    pixels: 360,
    draw: (c) =>
      `<rect x="1" y="1" width="58" height="98" rx="7" fill="${p.page}" stroke="${c.muted}" stroke-width="1.6"/>
      <path fill="${p.surface}" d="M1.8 18V8A6.2 6.2 0 0 1 8 1.8h44A6.2 6.2 0 0 1 58.2 8v10z"/>${stroke(p.line, 'M2 18h56', 0.6)}
      ${stroke(p.ink, 'M18 10.5h24', 2.4)}${stroke(p.accent, 'M7 10.5h4', 2)}
      ${card(5.5, 24, 'accent')}${card(31.5, 24, 'accent')}${card(5.5, 48, 'on')}${card(31.5, 48, 'muted')}
      <rect x="5.5" y="76" width="49" height="13" rx="6.5" fill="${p.accent}"/>${stroke(p.onAccent, 'M21 82.5h18', 2)}`,
  };
}

const stepLine = (from: Tone, to: Tone): Sheet => ({
  width: 60,
  height: 24,
  pixels: 240,
  draw: (c) => `<path fill="${c[from]}" d="M0 10.5h30v3H0z"/><path fill="${c[to]}" d="M30 10.5h30v3H30z"/>`,
});

/** A hub of another maker: a box with the sign of what it drives. */
const hub =
  (look: string): Draw =>
  (c) =>
    `<rect x="2.5" y="4" width="19" height="16" rx="3" fill="none" stroke="${c.accent}" stroke-width="2"/>${inset(look, 0.5)(c)}`;

/** A ventilation fan in the wall, with its strip of lamps below. */
const fan = (c: Colours, isOn: boolean): string =>
  `<rect x="26" y="28" width="48" height="48" rx="9" fill="${c.raised}" stroke="${c.muted}" stroke-width="1.6"/>${inset(isOn ? 'fan accent' : 'fan muted', 1.25, 50, 48)(c)}
  ${[0, 1, 2, 3, 4, 5].map((i) => `<rect x="${36 + i * 4.8}" y="68" width="4" height="2.6" rx=".8" fill="${isOn && i < 2 ? c.ok : c.line}"/>`).join('')}`;

/** Devices move from an old gateway to a new one. */
export const migration = scene(
  (c) =>
    `<g transform="translate(-12 8) scale(.62)">${box(c, c.muted)}</g><g transform="translate(50 8) scale(.62)">${box(c, c.ok)}</g>${stroke(c.accent, 'M43 42h13M51 37l5.5 5-5.5 5', 2.4)}`,
);

export const setup: Family = {
  gateway_lan: 'router-network accent',
  gateway_wlan: 'router-wireless accent',
  wifi: 'wifi accent',
  meldung: 'information-outline accent',
  fritzbox: hub('phone accent'),
  moehlenhoff: hub('heating-coil accent'),
  hautau: hub('window-closed-variant accent'),
  junghome: hub('light-switch accent'),
  // The light is orange while the gateway has no network: steady in its own, flashing while it joins another.
  gateway_licht: scene((c) => box(c, ORANGE)),
  gateway_licht_brix: scene((c) => box(c, ORANGE, true)),
  gateway_licht_wlan: scene((c) => rays(ORANGE) + box(c, ORANGE)),
  gateway_im_wlan: scene((c) => waves(c) + box(c, c.ok)),
  gateway_gefunden: scene((c) => waves(c) + box(c, c.ok) + found(c)),
  gateway_gefunden_brix: scene((c) => waves(c) + box(c, c.ok, true) + found(c)),
  fan: scene((c) => fan(c, false)),
  fan_wlan: scene((c) => waves(c) + fan(c, true)),
  step_counter: (c) => `<circle cx="12" cy="12" r="10.5" fill="${c.surface}" stroke="${c.muted}" stroke-width="2"/>`,
  step_counter_active: (c) => `<circle cx="12" cy="12" r="11.5" fill="${c.accent}"/>`,
  step_progress: stepLine('line', 'line'),
  step_progress_current: stepLine('accent', 'line'),
  step_progress_passed: stepLine('accent', 'accent'),
  theme_ovu: preview(themes.ovu),
  theme_dark: preview(themes.dark),
  theme_light: preview(themes.light),
};

function found(c: Colours): string {
  return `<circle cx="76" cy="66" r="11" fill="${c.ok}" stroke="${c.surface}" stroke-width="2.5"/>${stroke(c.surface, 'M71 66.5l3.6 3.5 6.4-7', 2.6)}`;
}
