// Icons of shading devices: a window, and in front of it the product, as far down as the device reports.

import type { Colours } from './colours';
import { badge, type Draw, type Family, large, round, stroke } from './kit';

/** The cloth or slats between two heights of the pane (16 by 16, its corner at 0, 0), in one colour. */
type Cloth = (from: number, to: number, colour: string, c: Colours) => string;

const rows = (from: number, to: number, step: number, row: (y: number, height: number) => string): string => {
  let svg = '';
  // Rows hang from the lower edge, as the real thing does.
  for (let y = to - step; y > from - step; y -= step)
    svg += row(round(Math.max(y, from)), round(Math.min(step, y + step - from)));
  return svg;
};
const bar = (x: number, y: number, width: number, height: number, colour: string, more = ''): string =>
  height > 0
    ? `<rect x="${x}" y="${round(y)}" width="${width}" height="${round(height)}" fill="${colour}" ${more}/>`
    : '';

const cloths = {
  /** Closed slats, a fine line between them. */
  shutter: (from, to, colour) => rows(from, to, 2.67, (y, h) => bar(0, y, 16, h - 0.7, colour)),
  /** Slats with light between them, on their cords. */
  blind: (from, to, colour) =>
    rows(from, to, 3.2, (y, h) => bar(0, y + h - 1.5, 16, Math.min(1.5, h), colour)) +
    bar(3, from, 0.7, to - from, colour) +
    bar(12.3, from, 0.7, to - from, colour),
  roller: (from, to, colour) =>
    bar(0, from, 16, to - from - 1.8, colour, 'opacity=".55"') + bar(0, to - 1.8, 16, 1.8, colour),
  double_roller: (from, to, colour) =>
    bar(0, from, 16, to - from, colour, 'opacity=".3"') +
    rows(from, to, 5.34, (y, h) => bar(0, y + h - 2.67, 16, Math.min(h, 2.67), colour)),
  /** Folds: each has a light and a dark half. */
  pleated: (from, to, colour) =>
    bar(0, from, 16, to - from, colour, 'opacity=".45"') +
    rows(from, to, 3.2, (y, h) => `<path fill="${colour}" d="M0 ${y + h}L8 ${round(y + h - 1.6)}L16 ${y + h}z"/>`) +
    bar(0, to - 1.2, 16, 1.2, colour),
  /** Cells seen from the side. */
  honey: (from, to, colour) =>
    rows(from, to, 4, (y, h) =>
      h < 3
        ? bar(0, y, 16, h, colour)
        : [2.67, 8, 13.33]
            .map((x) =>
              stroke(
                colour,
                `M${x - 2.67} ${y + h / 2}l1.3-${h / 2 - 0.3}h2.74l1.3 ${h / 2 - 0.3}l-1.3 ${h / 2 - 0.3}h-2.74z`,
                1.1,
              ),
            )
            .join(''),
    ),
  /** Soft folds that hang through. */
  roman: (from, to, colour) =>
    bar(0, from, 16, to - from - 1, colour, 'opacity=".4"') +
    rows(from, to, 5.33, (y, h) => stroke(colour, `M.6 ${round(y + h - 2.2)}q7.4 2.6 14.8 0`, 1.5)),
  flyscreen: (from, to, colour) =>
    [2, 5, 8, 11, 14].map((x) => bar(x - 0.35, from, 0.7, to - from, colour)).join('') +
    rows(from, to, 3, (y, h) => bar(0, y + h - 0.7, 16, 0.7, colour)) +
    bar(0, to - 1.4, 16, 1.4, colour),
} satisfies Record<string, Cloth>;

const frame = (c: Colours, body: string, edge: string = c.ink): string =>
  `<path fill="none" stroke="${c.muted}" stroke-width="1" d="M12 4v16M4 12h16" opacity=".6"/>
  <g transform="translate(4 4)">${body}</g>
  <path fill="none" stroke="${edge}" stroke-width="2" stroke-linejoin="round" d="M3 3h18v18H3z"/>`;

type Tone = keyof Colours;

const hung =
  (kind: keyof typeof cloths, from: number, to: number, tone: Tone): Draw =>
  (c) =>
    // A product that is fully up still shows its lower edge.
    frame(c, (cloths[kind] as Cloth)(from * 16, Math.max(to * 16, 2), c[tone], c));

/** Striped cloth over a door, seen from the front; it grows as it comes out. */
const awning =
  (out: number, tone: Tone): Draw =>
  (c) => {
    const depth = 2 + 9 * out;
    const spread = 1.2 * out;
    const stripes = [0, 1, 2, 3, 4, 5].map((i) => {
      const [a, b] = [4 + (i * 16) / 6, 4 + ((i + 1) * 16) / 6];
      const [low, lower] = [a + ((a - 12) / 8) * spread, b + ((b - 12) / 8) * spread];
      const d = `M${round(a)} 4H${round(b)}L${round(lower)} ${4 + depth}a${round((lower - low) / 2)} 1.5 0 0 1-${round(lower - low)} 0z`;
      return `<path fill="${c[tone]}" d="${d}" ${i % 2 ? 'opacity=".4"' : ''}/>`;
    });
    return `${stroke(c.muted, 'M6 21V9M18 21V9M12 21V9', 1)}${stroke(c.ink, 'M3 21.5h18', 2)}${stripes.join('')}${stroke(c.ink, 'M3 3.5h18', 2.4)}`;
  };

/** Cloth that runs sideways; closed is 1. A curtain hangs in folds, a lamella rail in strips. */
const sideways =
  (kind: 'curtain' | 'lamella', closed: number, tone: Tone, fromRight = false): Draw =>
  (c) => {
    const width = Math.max(closed * 16, 3.2);
    const count = kind === 'curtain' ? Math.max(1, Math.round(width / 4)) : Math.max(1, Math.round(width / 3.2));
    const step = width / count;
    const strips = Array.from({ length: count }, (_, i) =>
      kind === 'curtain'
        ? `<path fill="${c[tone]}" d="M${round(i * step)} 0h${round(step)}v15q-${round(step / 2)} 1.6-${round(step)} 0z" opacity="${i % 2 ? 0.6 : 1}"/>`
        : bar(round(i * step), 0, round(step * 0.72), 16, c[tone]),
    ).join('');
    const placed = fromRight ? `<g transform="matrix(-1 0 0 1 16 0)">${strips}</g>` : strips;
    return frame(c, placed);
  };

/** A window in a slope: the frame leans. */
export const roofWindow =
  (down: number, tone: Tone, edge: Tone = 'ink'): Draw =>
  (c) => {
    const body = cloths.shutter(0, Math.max(down * 16, 2), c[tone]);
    return `<g transform="matrix(.8 0 -.32 .86 6.2 1.7)">${frame(c, body, c[edge])}</g>${stroke(c[edge], 'M1.5 22l3-8M22.5 2l-3 8', 1.6)}`;
  };

/** What the icon of a position is drawn from: how far the shade is down, and its colour. */
type Position = (down: number, tone: Tone) => Draw;

/** Rows know three positions; "off" is up, "on" is down. An awning that is "open" is out. */
function positions(position: Position, open: string, closed: string): Family {
  return {
    [`off|${open}`]: position(0.12, 'accent'),
    'middle|partly_open|ventilation': position(0.5, 'accent'),
    [`on|${closed}`]: position(1, 'accent'),
    stateless: position(0.65, 'muted'),
    undefined: badge(position(0.65, 'offline'), 'help offline'),
  };
}

const folder = (path: string, family: Family): Family =>
  Object.fromEntries(
    Object.entries(family).map(([names, look]) => [
      names
        .split('|')
        .map((n) => `${path}/${n}`)
        .join('|'),
      large(look),
    ]),
  );

const hanging = (kind: keyof typeof cloths): Family =>
  positions((down, tone) => hung(kind, 0, down, tone), 'open|up', 'closed|down');

/** The kinds by the folders that their device records name. */
const kinds: Record<string, Family> = {
  shutter: hanging('shutter'),
  blind: hanging('blind'),
  jalousie: hanging('blind'),
  venetian: hanging('blind'),
  interior_blind: hanging('blind'),
  shading: hanging('roller'),
  roller: hanging('roller'),
  motor: hanging('roller'),
  double_roller: hanging('double_roller'),
  pleated: hanging('pleated'),
  honey: hanging('honey'),
  roman: hanging('roman'),
  flyscreen: hanging('flyscreen'),
  awning: positions(awning, 'closed', 'open'),
  rooflight: positions(roofWindow, 'open', 'closed'),
};

/** A shade that hangs free between two rails. */
const between =
  (from: number, to: number, tone: Tone = 'accent'): Draw =>
  (c) =>
    `${hung('pleated', from, to, tone)(c)}${from > 0 ? stroke(c[tone], `M8 4v${from * 16}M16 4v${from * 16}M4.5 ${4.6 + from * 16}h15`, 0.9) : ''}`;
const topDown: Family = {
  off: between(0, 0.12),
  top: between(0, 0.35),
  middle: between(0, 0.6),
  'middle-2': between(0.3, 0.7),
  down: between(0.55, 1),
  on: between(0, 1),
  stateless: between(0.3, 0.75, 'muted'),
  undefined: badge(between(0.3, 0.75, 'offline'), 'help offline'),
};

const rail = (kind: 'curtain' | 'lamella'): Family => ({
  'open_ltr|off|open': sideways(kind, 0.15, 'accent'),
  open_rtl: sideways(kind, 0.15, 'accent', true),
  'middle_ltr|middle': sideways(kind, 0.5, 'accent'),
  middle_rtl: sideways(kind, 0.5, 'accent', true),
  'closed_ltr|closed_rtl|closed|on': sideways(kind, 1, 'accent'),
  stateless: sideways(kind, 0.6, 'muted'),
  undefined: badge(sideways(kind, 0.6, 'offline'), 'help offline'),
});

/** Slats seen from the side, turned by an angle. */
export const slats =
  (degrees: number): Draw =>
  (c) =>
    [4.5, 9.5, 14.5, 19.5]
      .map((y) => `<g transform="rotate(${degrees} 12 ${y})">${stroke(c.ink, `M7 ${y}h10`, 2.2)}</g>`)
      .join('');

/** The same from the front: the flatter the slats, the more light comes in. */
const turned =
  (degrees: number): Draw =>
  (c) =>
    frame(
      c,
      [0, 4, 8, 12]
        .map((y) => bar(0, y + 0.35, 16, 0.9 + 2.6 * Math.sin((degrees * Math.PI) / 180) ** 1.5, c.accent))
        .join(''),
    );

export const shades: Family = {
  ...Object.assign({}, ...Object.entries(kinds).map(([kind, family]) => folder(`icons/${kind}`, family))),
  ...Object.assign(
    {},
    ...['shutter', 'blind', 'interior_blind', 'roller', 'awning', 'rooflight'].map((kind) =>
      folder(`icons/roto/${kind}`, kinds[kind]!),
    ),
  ),
  ...folder('icons/top_down_bottom_up', topDown),
  ...folder('icons/tdbu', topDown),
  ...folder('icons/curtain', rail('curtain')),
  ...folder('icons/lamella_rail', rail('lamella')),
  ...Object.fromEntries([10, 30, 50, 70, 90].map((angle) => [`icons/lamella/state_${angle}`, turned(angle)])),
};
