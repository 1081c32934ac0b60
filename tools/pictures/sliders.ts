// The large pictures behind the shading sliders: frames, and the tiles that the drawn-down shade is made of.

import type { Colours } from './colours';
import { button, type Draw, type Family, round, type Sheet, series, stroke } from './kit';
import { slats } from './shades';

/** Where the shade runs within its frame, in percent of the frame: the control's styles place it there. */
type Area = [left: number, top: number, width: number, height: number];

/** A window with a view, and the box that the shade comes out of. */
function frame([left, top, width, height]: Area): Sheet {
  const [right, bottom] = [left + width, top + height];
  const side = Math.max(left - 2, 0);
  const view = (c: Colours) =>
    `<rect x="${left}" y="${top}" width="${width}" height="${height}" fill="${c.glass}"/>
    <circle cx="${right - 18}" cy="${top + 17}" r="7" fill="#f6c650" opacity=".9"/>
    <path fill="${c.ok}" opacity=".32" d="M${left} ${bottom}V${bottom - 18}q${width * 0.3}-17 ${width * 0.62}-3t${width * 0.38}-4V${bottom}z"/>
    ${stroke(c.surface, `M${left + width / 2} ${top}V${bottom}`, 2.6)}`;
  return {
    width: 100,
    height: 100,
    pixels: 600,
    draw: (c) =>
      `${view(c)}<path fill="none" stroke="${c.muted}" stroke-width="2" d="M${side + 1} ${top}V${round(Math.min(bottom + 1, 99))}H${100 - side - 1}V${top}"/>
      <rect x="${Math.max(side - 2, 0.5)}" y="1" width="${round(100 - 2 * Math.max(side - 2, 0.5))}" height="${Math.max(top - 1, 3)}" rx="2" fill="${c.raised}" stroke="${c.muted}" stroke-width="1"/>`,
  };
}

const usual: Area = [10.9, 13.1, 78.2, 80.5];

/** A tile of the shade, in the CSS pixels in which the styles lay it out; drawn three times as fine. */
const tile = (width: number, height: number, draw: Draw): Sheet => ({ width, height, pixels: width * 3, draw });
const fill = (colour: string, x: number, y: number, width: number, height: number, opacity = 1): string =>
  `<rect x="${x}" y="${round(y)}" width="${width}" height="${round(height)}" fill="${colour}" opacity="${opacity}"/>`;
/** An opaque ground, so that the view doesn't shine through cloth. */
const cloth = (c: Colours, width: number, height: number): string =>
  fill(c.surface, 0, 0, width, height) + fill(c.accent, 0, 0, width, height, 0.3);

const shutter = tile(
  40,
  14,
  (c) => cloth(c, 40, 14) + fill(c.accent, 0, 0, 40, 2.5, 0.25) + fill(c.accent, 0, 12.6, 40, 1.4),
);
const roller = tile(16, 16, (c) => cloth(c, 16, 16) + stroke(c.accent, 'M0 4h16M0 12h16M4 0v16M12 0v16', 0.35));
const pleat = tile(
  200,
  20,
  (c) => cloth(c, 200, 20) + fill(c.accent, 0, 10, 200, 10, 0.28) + fill(c.accent, 0, 19, 200, 1, 0.8),
);
const honey = tile(200, 20, (c) => {
  const cells = Array.from({ length: 11 }, (_, i) => `M${i * 20 - 10} 10l5-9h10l5 9l-5 9h-10z`).join('');
  return cloth(c, 200, 20) + stroke(c.accent, cells, 1.1);
});
const double = tile(
  200,
  40,
  (c) =>
    fill(c.accent, 0, 0, 200, 20, 0.18) +
    `<g transform="translate(0 20)">${cloth(c, 200, 20)}${fill(c.accent, 0, 0, 200, 20, 0.35)}</g>`,
);
const mesh = tile(19, 19, (c) => stroke(c.ink, 'M0 3.2h19M0 9.5h19M0 15.8h19M3.2 0v19M9.5 0v19M15.8 0v19', 0.7));
const awning = tile(48, 20, (c) => fill(c.accent, 0, 0, 24, 20) + fill(c.surface, 24, 0, 24, 20));
const awningEdge = tile(240, 24, (c) =>
  Array.from(
    { length: 10 },
    (_, i) =>
      `<path fill="${i % 2 ? c.surface : c.accent}" stroke="${c.muted}" stroke-width=".5" d="M${i * 24} 0h24v12a12 10 0 0 1-24 0z"/>`,
  ).join(''),
);
const railing = tile(
  200,
  10,
  (c) =>
    `<rect width="200" height="10" fill="${c.muted}"/><rect width="200" height="3" fill="${c.surface}" opacity=".35"/>`,
);

const tilts = [0, 17, 35, 50, 67, 85, 100];

/** A slat on its cord: "shut" from -1 over 0, where one looks through, to 1; light falls on its upper side. */
function slat(shut: number): Sheet {
  const height = Math.max(Math.abs(shut) * 14.4, 2.2);
  const top = (15 - height) / 2;
  const edge = shut < 0 ? top : top + height - 1.4;
  return tile(
    200,
    15,
    (c) =>
      stroke(c.muted, 'M40 0v15M160 0v15', 0.9) +
      `<g transform="translate(0 ${round(top)})">${cloth(c, 200, round(height))}</g>` +
      fill(c.accent, 0, edge, 200, 1.4),
  );
}

/** An upright strip in a rail, turned likewise. */
function strip(shut: number): Sheet {
  const width = Math.max(Math.abs(shut) * 31, 4);
  const left = round((33 - width) / 2);
  return tile(
    33,
    33,
    (c) =>
      `<g transform="translate(${left} 0)">${cloth(c, round(width), 33)}</g>` +
      fill(c.accent, shut < 0 ? left : left + width - 2, 0, 2, 33),
  );
}

const fold = tile(
  33,
  33,
  (c) =>
    cloth(c, 33, 33) +
    fill(c.accent, 0, 0, 8, 33, 0.35) +
    fill(c.accent, 8, 0, 8, 33, 0.15) +
    fill(c.accent, 31.5, 0, 1.5, 33, 0.6),
);
/** Tilts of slats that turn all the way: shut at both ends, open in the middle. */
const fully = (tilt: number): number => (tilt - 50) / 50;

const product = (kind: string, area: Area, element: Sheet, bottom?: Sheet): Family => ({
  [`${kind}/background`]: frame(area),
  [`${kind}/element`]: element,
  ...(bottom && { [`${kind}/bottom`]: bottom }),
});

export const sliders: Family = {
  ...product('shutter', usual, shutter),
  ...product('awning', usual, awning, awningEdge),
  ...product('roller', [4, 13.5, 92, 86.5], roller),
  ...product('pleated', usual, pleat, railing),
  ...product('honey', usual, honey, railing),
  ...product('flyscreen', usual, mesh, railing),
  ...product('double_roller', usual, double),
  ...product('blind', [10.9, 6.8, 78.2, 90], slat(1)),
  ...product('tdbu', [0, 13.1, 100, 80.5], pleat, railing),
  'curtain/background': frame([3, 4, 94, 96]),
  'lamella/background': frame([3, 4, 94, 96]),
  ...series(
    tilts,
    (n) => `blind/element_h_${n}`,
    (n) => slat(n / 100),
  ),
  ...series(
    tilts,
    (n) => `blind/element_f_${n}`,
    (n) => slat(fully(n)),
  ),
  ...series(
    tilts,
    (n) => `lamella/element_f_${n}`,
    (n) => strip(fully(n)),
  ),
  ...series(
    tilts,
    (n) => `curtain/element_f_${n}`,
    () => fold,
  ),
  'blind/lamella-up-half': button(slats(0)),
  'blind/lamella-up-full': button(slats(-45)),
  'blind/lamella-down': button(slats(45)),
  'pull-btn': (c) => grip(c, 'M12 4.5l4.5 5h-9zM12 19.5l-4.5-5h9z'),
  'pull-btn-horizontal': (c) => grip(c, 'M4.5 12l5-4.5v9zM19.5 12l-5 4.5v-9z'),
};

function grip(c: Colours, arrows: string): string {
  return `<circle cx="12" cy="12" r="11" fill="${c.accent}" stroke="${c.surface}" stroke-width="1.5"/><path fill="${c.onAccent}" d="${arrows}"/>`;
}
