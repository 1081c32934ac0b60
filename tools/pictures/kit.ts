// The drawing kit of the pictures: glyphs of the icon set, their notation, and what is composed from them.

import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { Colours } from './colours';

/** SVG on a square of 24 by 24, in the colours of a theme. */
export type Draw = (c: Colours) => string;

/** A picture that is no square icon: its own units, and its width in pixels. */
export interface Sheet {
  width: number;
  height: number;
  pixels: number;
  draw: Draw;
}

/**
 * A glyph and its colour ("lightbulb on"; without one it is ink), and perhaps a small second glyph at the lower
 * right ("cloud accent + lock ink"); or a drawing of our own.
 */
export type Look = string | Draw;

const glyphFolder = join(dirname(createRequire(import.meta.url).resolve('@mdi/svg/package.json')), 'svg');
const glyphs = new Map<string, string>();

function glyph(name: string): string {
  let path = glyphs.get(name);
  if (path === undefined) {
    path = /<path d="([^"]+)"/.exec(readFileSync(join(glyphFolder, `${name}.svg`), 'utf8'))?.[1];
    if (!path) throw new Error(`The icon set has no path for ${name}`);
    glyphs.set(name, path);
  }
  return path;
}

export function art(look: Look): Draw {
  if (typeof look !== 'string') return look;
  const [base = '', mark] = look.split(' + ');
  if (mark) return badge(base, mark);
  const [name = '', tone = 'ink'] = base.split(' ');
  return (c) => {
    const colour = c[tone as keyof Colours];
    if (!colour) throw new Error(`No colour ${tone} in "${look}"`);
    return `<path fill="${colour}" d="${glyph(name)}"/>`;
  };
}

/** A drawing made smaller or larger around a new centre. */
export function inset(look: Look, scale: number, x = 12, y = 12): Draw {
  const draw = art(look);
  const at = `translate(${round(x - 12 * scale)} ${round(y - 12 * scale)}) scale(${scale})`;
  return (c) => `<g transform="${at}">${draw(c)}</g>`;
}

export const both =
  (...looks: Look[]): Draw =>
  (c) =>
    looks.map((look) => art(look)(c)).join('');

export function badge(base: Look, mark: Look): Draw {
  const [under, over] = [art(base), inset(mark, 0.54, 18, 18)];
  const hole = '<mask id="hole"><path fill="#fff" d="M0 0h24v24H0z"/><circle cx="18" cy="18" r="7.3"/></mask>';
  return (c) => `${hole}<g mask="url(#hole)">${under(c)}</g>${over(c)}`;
}

/** Something to add one of: the plus stands in the free corner above it. */
export function more(look: string): Draw {
  const [base, plus] = [inset(look, 0.9, 11, 13.2), inset(`plus-thick ${look.split(' ')[1]}`, 0.5, 19.2, 4.8)];
  const hole = '<mask id="corner"><path fill="#fff" d="M0 0h24v24H0z"/><circle cx="19.2" cy="4.8" r="5.2"/></mask>';
  return (c) => `${hole}<g mask="url(#corner)">${base(c)}</g>${plus(c)}`;
}

/** A solid arrowhead; 0 points up. It sits where the eye takes its middle to be, not its box. */
export const arrowhead =
  (degrees: number): Draw =>
  (c) =>
    `<path fill="${c.ink}" stroke="${c.ink}" stroke-width="1.5" stroke-linejoin="round" transform="rotate(${degrees} 12 12)" d="M12 4l8 13H4z"/>`;

/** The picture of a state that nobody has reported yet. */
export const unknown = (look: string): Draw => art(`${look.split(' ')[0]} offline + help offline`);

/** A round button; its glyph is small enough for a ring of air. */
export const button =
  (look: Look, scale = 0.6): Draw =>
  (c) =>
    `<circle cx="12" cy="12" r="11.5" fill="${c.raised}" stroke="${c.line}" stroke-width=".75"/>${inset(look, scale)(c)}`;

/** The same button while its mode is the current one. */
export function pressed(look: Look, scale = 0.6): Draw {
  const glyphOnly = typeof look === 'string' ? look.replace(/ .*/, '') : look;
  const draw = inset(glyphOnly, scale);
  return (c) => `<circle cx="12" cy="12" r="11.5" fill="${c.accent}"/>${draw(allInk(c, c.onAccent))}`;
}

/** A palette in which every drawing comes out in one colour. */
const allInk = (c: Colours, ink: string): Colours => ({
  ...c,
  ...{ ink, muted: ink, accent: ink, on: ink, ok: ink, warn: ink, alarm: ink, cool: ink, offline: ink },
});

/** Letters and digits side by side, for what has a formula and no sign. */
export function letters(word: string, tone: keyof Colours = 'ink'): Draw {
  const size = Math.min(1.25, 2.9 / word.length);
  const step = 7.2 * size;
  const start = 12 - (step * (word.length - 1)) / 2;
  const draws = [...word].map((sign, i) => {
    const small = /\d/.test(sign) && i > 0;
    const name = /\d/.test(sign) ? `numeric-${sign}` : `alpha-${sign.toLowerCase()}`;
    return inset(`${name} ${tone}`, small ? size * 0.75 : size, start + step * i, small ? 12 + size * 3 : 12);
  });
  return both(...draws);
}

/** Lines with round ends. */
export const stroke = (colour: string, path: string, width = 2): string =>
  `<path fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" d="${path}"/>`;

export const round = (value: number): number => Math.round(value * 100) / 100;

/** The pictures of a family: names (several may share one, "open|opened") and looks, under a folder. */
export type Family = Record<string, Look | Sheet>;

/** An icon that fills a third of a phone on the device's own screen. */
export const large = (look: Look | Sheet): Sheet =>
  typeof look === 'object' ? look : { width: 24, height: 24, pixels: 480, draw: art(look) };

/** One picture for each value of a series. */
export const series = <T extends string | number>(
  values: readonly T[],
  name: (value: T) => string,
  look: (value: T) => Look | Sheet,
): Family => Object.fromEntries(values.map((value) => [name(value), look(value)]));

/** Every look of a family turned into a button, and with a suffix also its pressed form. */
export function buttons(family: Record<string, Look>, ...suffixes: string[]): Family {
  const all: Family = {};
  for (const [names, look] of Object.entries(family)) {
    all[names] = button(look);
    for (const suffix of suffixes) {
      const active = names.split('|').map((name) => name + suffix);
      all[active.join('|')] = pressed(look);
    }
  }
  return all;
}
