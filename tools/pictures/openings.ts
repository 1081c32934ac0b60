// Icons of windows, sliding doors, garage doors and window handles in their positions.

import type { Colours } from './colours';
import { badge, type Draw, round, stroke } from './kit';

type Tone = keyof Colours;

const outline = (colour: string, path: string, width = 2): string => stroke(colour, path, width);
/** Glass; that of an open sash has the colour of its frame, so that it strikes the eye. */
const pane = (c: Colours, path: string, tone: Tone): string =>
  tone === 'on' ? `<path fill="${c.on}" opacity=".3" d="${path}"/>` : `<path fill="${c.glass}" d="${path}"/>`;

const frame = 'M4 3h16v18H4z';

export const window = {
  closed:
    (tone: Tone = 'ink'): Draw =>
    (c) =>
      pane(c, frame, tone) + outline(c[tone], `${frame}M12 3v18`) + outline(c[tone], 'M9 11v3', 1.6),
  /** The sash leans into the room: its upper edge comes nearer. */
  tilted:
    (tone: Tone = 'on'): Draw =>
    (c) =>
      outline(c.muted, 'M5 3h14v18H5z', 1.4) +
      pane(c, 'M5 21L2 7h20l-3 14z', tone) +
      outline(c[tone], 'M5 21L2 7h20l-3 14z'),
  /** The sash stands out to the left, the opening is free. */
  open:
    (tone: Tone = 'on'): Draw =>
    (c) =>
      outline(c.muted, 'M8 3h13v18H8', 1.4) +
      pane(c, 'M8 3v18l-6 1.5V5z', tone) +
      outline(c[tone], 'M8 3v18l-6 1.2V5z') +
      outline(c[tone], 'M5.4 12v3', 1.6),
  /** The sash stands off all round. */
  parallel:
    (tone: Tone = 'on'): Draw =>
    (c) =>
      outline(c.muted, 'M7 2.5h14v16', 1.4) +
      pane(c, 'M3 6h14v16H3z', tone) +
      outline(c[tone], 'M3 6h14v15.5H3zM10 6v15.5'),
};

/** Two panels; the right one runs over the left one as the door opens. */
export function slidingDoor(open: number, tone: Tone): Draw {
  const x = round(12 - open * 8);
  return (c) =>
    outline(c.muted, 'M2 4h20M2 20h20M3 4v16M21 4v16', 1.6) +
    pane(c, 'M4 5h8v14H4z', 'muted') +
    pane(c, `M${x} 5h9v14h-9z`, tone) +
    outline(c[tone], `M${x} 5h9v14h-9zM${x + 2.4} 11v3`, 1.8);
}

/** A house with its door, as far down as "closed" tells. */
export function garage(closed: number, tone: Tone, house: Tone = 'ink'): Draw {
  const bottom = 10 + 11 * closed;
  const slats = [10.2, 13.2, 16.2, 19.2].filter((y) => y < bottom - 0.8);
  return (c) =>
    outline(c[house], 'M3 21V8.5L12 3.5l9 5V21') +
    slats
      .map((y) => `<rect x="6" y="${y}" width="12" height="${round(Math.min(2, bottom - y))}" fill="${c[tone]}"/>`)
      .join('');
}

/** A window handle on its plate: down is shut, level is open, up is tilted. */
export const handle =
  (turn: 0 | 90 | 180, tone: Tone): Draw =>
  (c) =>
    `<rect x="8" y="3" width="8" height="18" rx="3" fill="none" stroke="${c.muted}" stroke-width="1.5"/>
    <g transform="rotate(${-turn} 12 12)">${outline(c[tone], 'M12 12v9', 3.4)}</g><circle cx="12" cy="12" r="2.9" fill="${c[tone]}"/>`;

export const locked = (look: Draw): Draw => badge(look, 'lock ok');
