// Product pictures of the teach-in screens: schematic drawings on a card of their own.

import { type Colours, themes } from './colours';
import { art, type Draw, type Family, inset, type Sheet, series, stroke } from './kit';

/** The names of the colours in braces, which stand in the drawings until a theme takes their place. */
const c = Object.fromEntries(Object.keys(themes.light).map((name) => [name, `{${name}}`])) as unknown as Colours;
/**
 * Swaps each name in braces for the colour that the theme gives it, so `fill="{page}"` gets the
 * value of `colours.page`. The names come from the keys of the light theme; a name that the given
 * theme lacked would be written out as the word "undefined".
 */
const painted = (drawing: string, colours: Colours): string =>
  drawing.replace(/\{(\w+)\}/g, (_, name) => colours[name as keyof Colours]);

/**
 * In the units of the card, 120 wide and 90 high, counted from its upper left corner.
 */
type Spot = [x: number, y: number];

/** A ring around the place to touch, and rays that leave it. */
const touch = ([x, y]: Spot): string =>
  `<circle cx="${x}" cy="${y}" r="6" fill="${c.accent}" opacity=".25"/><circle cx="${x}" cy="${y}" r="3" fill="${c.accent}"/>
  ${stroke(c.accent, `M${x - 9} ${y - 5}a10 10 0 0 1 5-5M${x + 9} ${y + 5}a10 10 0 0 1-5 5`, 1.5)}`;

/**
 * Takes a body that already holds colour names in braces and makes a sheet of it. The body is
 * built once, when the module loads, and is painted anew whenever `draw` gets a theme's colours.
 * That is why the helpers below can use `c` without knowing a theme.
 */
const card = (body: string, touched?: Spot): Sheet => ({
  width: 120,
  height: 90,
  pixels: 480,
  // Later elements cover earlier ones in SVG, so the ground comes first and the touch mark last.
  // The ground starts at .5 and is 119 wide, so that its outline, one unit thick, ends exactly at
  // 0 and 120 and isn't cut off. Painting comes after everything is joined, because the body and
  // the mark hold names in braces too.
  draw: (colours) =>
    painted(
      `<rect x=".5" y=".5" width="119" height="89" rx="8" fill="${c.page}" stroke="${c.line}"/>${body}${touched ? touch(touched) : ''}`,
      colours,
    ),
});

/**
 * The outline is centred on the edge, so it reaches 0.6 units beyond the given size on each side.
 * To set the corner radius, one has to pass the fill as well.
 */
const box = (x: number, y: number, width: number, height: number, fill: string = c.surface, rx = 3): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${rx}" fill="${fill}" stroke="${c.muted}" stroke-width="1.2"/>`;
/**
 * Draws a symbol with the names in braces instead of real colours, so that it can stand in a body
 * and be painted along with it. The scale comes last here so that it can be left out, whereas
 * `inset` wants it before the position.
 */
const sign = (look: string, x: number, y: number, scale = 1): string => inset(look, scale, x, y)(c);
/**
 * Two squares around (60, 45), the middle of the card. The inner one reaches from 36 to 84 across
 * and from 21 to 69 down; the dividing lines of the buttons, such as `M36 45h48` and `M60 21v48`,
 * rely on these edges and have to move along with them.
 */
const plate = box(31, 16, 58, 58, c.raised) + box(36, 21, 48, 48);
/**
 * The same grey and width as the outline of `box`, so that details and edges look alike.
 */
const lines = (path: string): string => stroke(c.muted, path, 1.2);

/** Product forms: what they look like, and where one presses them to teach them in. */
const forms = {
  button1: [plate, [60, 45]],
  button2: [plate + lines('M36 45h48'), [60, 33]],
  button4: [plate + lines('M36 45h48M60 21v48'), [48, 33]],
  button6: [plate + lines('M36 45h48M52 21v48M68 21v48'), [44, 33]],
  knob: [
    `${plate}<circle cx="60" cy="45" r="16" fill="${c.raised}" stroke="${c.muted}" stroke-width="1.2"/>${stroke(c.ink, 'M60 32v6', 2)}`,
    [60, 45],
  ],
  keycard: [`${plate}${box(46, 10, 28, 40, c.glass)}${lines('M40 50h40')}`, [60, 58]],
  contact: [`${box(40, 12, 13, 66)}${box(60, 24, 9, 34)}${lines('M46.5 20v4M46.5 66v4')}`, [46.5, 45]],
  handle: [`${box(50, 10, 20, 44, c.raised, 9)}${box(54, 26, 12, 54, c.surface, 5)}`, [60, 30]],
  motion: [
    `${plate}<path fill="${c.glass}" stroke="${c.muted}" stroke-width="1.2" d="M43 56a17 17 0 1 1 34 0z"/>${lines('M60 39v17M50 43l4 13M70 43l-4 13')}`,
    [60, 63],
  ],
  brightness: [`${plate}${sign('brightness-6 on', 60, 45, 1.4)}`, [60, 63]],
  thermostat: [
    `${plate}${box(42, 27, 36, 18, c.glass, 2)}${sign('thermometer ink', 52, 36, 0.6)}${sign('numeric-2 ink', 62, 36, 0.8)}${sign('numeric-1 ink', 69, 36, 0.8)}${sign('minus ink', 50, 57, 0.6)}${sign('plus ink', 70, 57, 0.6)}`,
    [60, 57],
  ],
  valve: [
    `${box(20, 34, 22, 22, c.raised, 2)}${box(42, 24, 52, 42, c.surface, 12)}${box(62, 35, 22, 14, c.glass, 2)}`,
    [54, 45],
  ],
  rail: [
    `${lines('M8 45h104')}${box(44, 12, 32, 66, c.raised, 2)}${box(48, 26, 24, 38)}<circle cx="60" cy="36" r="5" fill="${c.raised}" stroke="${c.muted}"/><circle cx="60" cy="52" r="5" fill="${c.raised}" stroke="${c.muted}"/>${stroke(c.ink, 'M60 36l3-3M60 52l-3-3', 1.4)}${lines('M50 18h4M58 18h4M66 18h4M50 72h4M58 72h4M66 72h4')}`,
    [60, 36],
  ],
  flush: [
    `${box(36, 21, 48, 48, c.raised, 8)}<circle cx="52" cy="38" r="6" fill="${c.surface}" stroke="${c.muted}"/><circle cx="70" cy="38" r="6" fill="${c.surface}" stroke="${c.muted}"/>${stroke(c.ink, 'M52 38l3-4M70 38l-3-4', 1.4)}${lines('M44 58h6M57 58h6M70 58h6')}${stroke(c.alarm, 'M47 69v10', 2)}${stroke(c.cool, 'M60 69v10', 2)}${stroke(c.ink, 'M73 69v10', 2)}`,
    [52, 38],
  ],
  plug: [
    `${box(38, 10, 44, 70, c.surface, 10)}<circle cx="60" cy="34" r="15" fill="${c.raised}" stroke="${c.muted}" stroke-width="1.2"/><circle cx="54" cy="34" r="2" fill="${c.ink}"/><circle cx="66" cy="34" r="2" fill="${c.ink}"/>`,
    [60, 64],
  ],
  smoke: [
    `<circle cx="60" cy="45" r="31" fill="${c.surface}" stroke="${c.muted}" stroke-width="1.2"/><circle cx="60" cy="45" r="19" fill="${c.raised}" stroke="${c.muted}"/>${lines('M35 45h6M79 45h6M60 20v6M60 64v6')}`,
    [60, 45],
  ],
  siren: [`${plate}${sign('alarm-light-outline alarm', 60, 45, 1.5)}`, [60, 63]],
  water: [
    `${box(42, 14, 36, 40, c.surface, 5)}${stroke(c.muted, 'M60 54v14', 1.6)}${box(46, 66, 28, 7, c.glass, 3)}${sign('water cool', 60, 34)}`,
    [60, 48],
  ],
  air: [`${plate}${sign('molecule-co2 ink', 60, 45, 1.5)}`, [60, 63]],
  lock: [`${box(46, 8, 28, 74, c.surface, 4)}${sign('lock ink', 60, 34, 1)}`, [60, 62]],
} satisfies Record<string, [string, Spot]>;

/**
 * Taken from the keys of `forms`, so a new form without an entry in `eltako` fails the type check.
 */
type Form = keyof typeof forms;

/** Models by their form. Names are those of the catalog in lower case; "*" tells how many steps follow the product. */
const eltako: Record<Form, string> = {
  button1: 'f1ft65 (1 ch), tf-1ft, tf-wtb',
  button2: 'f4t65 (1 button), fmh2, ft4f (1 button), ft55 (1 button), tf-2zt, tf-2zt55, f6t65b_2*1, fzs65',
  button4: 'f4t65 (2 button), fmh4, ft4f (2 button), ft55 (2 button), tf-4ft, tf-4ft55, tf-4pt, tf-4pt55, f6t65b_1*1',
  button6: 'f6t65b, tf-f6t65b',
  knob: 'tf-dtb*4',
  keycard: 'fkc, fkf',
  contact: 'ftk (d5-00-01)*1, ftke*1, ftkb, ftkb-hg, tf-fke, tf-fkb*1, tf-fte*1, tf-fke*1, tf-fkb',
  handle: 'fhf, tf-fgb, ffgb-hg (a5-14-01), ffgb-hg (a5-14-09), ffgb-hg (a5-14-0a)',
  motion: 'fabh130, fabh65s, fbh63ap, fbh65b, fbh65s, fbh65tf, tf-bhsb-fbh*3, tf-bhsb-tf*3, tf-bsb55*2, tf-bsb*2',
  brightness: 'fah60, fah60b, fah65s, fih65s, fih65b-wg, tf-ahdsb-fah, tf-ahdsb-tf, fws61-24v dc',
  thermostat:
    'ftr65ds, ftr65hs, ftr65hb, ftr78s, ftr86b, fft60sb, tf-ftsb*2, buth (a5-10-06), buth (a5-10-12), ftaf55d - ftaf65, ftaf55d - ftaf65d, tf-trhb-fhk*3, tf-trhb55-fhk*3, tf-trsb-fhk*3, tf-trsb55-fhk*3, tf-trhb-tf61*3, tf-trhb55-tf61*3, tf-trsb-tf61*3, tf-trsb55-tf61*3',
  valve: 'fks-e, fks-sv, tf-fks, tf-fks-1, tf-fks-2, tf-fks-3',
  rail: 'fam14, fplg14, fsr14-2x, fsr14-4x, fsr14m, fms14, f2l14, fud14, fsg14-1-10v, fdg14, fsb14, frgbw14, fsdg14, dsz14, dsz14drsz, f3z14d, fwz14-65a, fwz12-65a, fss12-12v, fsr12 (unidirektional), fhk14, f4hk14, fae14lpr, fae14ssr',
  flush:
    'fsr61-230v, fsr61-8-24-v, fsr61np-230v, fsr61va-10a, fsb61np-230v, fud61npn-230v, fms61np-230v, fmz61-230v, ftn61np-230v, fhk61, fhk61ssr, fhk61u, fsr71-2x, fsr71-4x, fsb71, fud71, fsg71-1-10v, fdg71, frgbw71l, fwwkw71l, fwwkw71l (ww), fwwkw71l (kw), fr62, fl62, fj62np, tf61l-230v, tf61r-230v, tf61j-230v, tf61d-230v, tf-ta55dl, tf-ta65d, tf-ta65j, tf-ta65l, frm60',
  plug: 'fssa-230v, fsva-230v, fsud-230v, fsha-230v, fassa, fassa-230v, fgtz-230v, tf100a-230v, tf100d-230v, tf100l-230v',
  smoke: 'frw-ws, tf-rwb*2, tf-hmb*2',
  siren: 'fas260sa, tf-ius',
  water: 'fws60, fws81',
  air: 'fco2tf',
  lock: 'fstap',
};

/**
 * Makes the pictures for all models of one form. An entry without "*" gives one picture,
 * `NAME_image`, with the mark. With "*" there are further ones: `_image_0` without a mark, then
 * one for each step, marked on the odd steps. So "tf-dtb*4" gives `tf-dtb_image` and `_image_0` to
 * `_image_4`, of which `_1` and `_3` are marked. Entries are split at a comma with a space, so a
 * name may hold spaces and brackets, but neither that pair nor "*".
 */
function models(form: Form): Family {
  const [body, spot] = forms[form] as [string, Spot];
  const family: Family = {};
  for (const entry of eltako[form].split(', ')) {
    const [name, steps] = entry.split('*');
    family[`${name}_image`] = card(body, spot);
    if (!steps) continue;
    family[`${name}_image_0`] = card(body);
    for (let step = 1; step <= Number(steps); step++)
      family[`${name}_image_${step}`] = card(body, step % 2 ? spot : undefined);
  }
  return family;
}

/** The remote and the motor of the shading makers; buttons on front and back. */
const remote = (held: Spot): Sheet =>
  card(
    `${box(44, 6, 32, 78, c.surface, 10)}${sign('triangle ink', 60, 26, 0.5)}${sign('square ink', 60, 42, 0.42)}${sign('triangle-down ink', 60, 58, 0.5)}`,
    held,
  );
/**
 * With two channels a line divides the plate at 60, and the symbols move to 48, the middle of the
 * left half, which reaches from 36 to 60. The right half stays empty. No place to touch is passed,
 * so there is no mark.
 */
const wallButton = (double: boolean): Sheet =>
  card(
    `${plate}${double ? lines('M60 21v48') : ''}${sign('triangle ink', double ? 48 : 60, 33, 0.5)}${sign('square ink', double ? 48 : 60, 45, 0.4)}${sign('triangle-down ink', double ? 48 : 60, 57, 0.5)}`,
  );
/**
 * A bare symbol without a card. It has the same measures as the sheets that table.ts makes of
 * plain looks, so the 192 has to follow `iconPixels` there if the two are to stay alike.
 */
const mark = (look: string): Sheet => ({ width: 24, height: 24, pixels: 192, draw: art(look) });
/**
 * The same five pictures under four folders, merged into one flat family. The folder is part of
 * the key, so the four sets don't overwrite one another. The first remote is held at its square
 * symbol, the second at (60, 72), below the symbols but still on the housing, which ends at 84.
 */
const remotes = Object.assign(
  {},
  ...['rt', 'bk', 'er', 'dy'].map((family) => ({
    [`mhz/${family}/logo`]: mark('blinds-horizontal accent'),
    [`mhz/${family}/wallbutton_1`]: wallButton(false),
    [`mhz/${family}/wallbutton_2`]: wallButton(true),
    [`mhz/${family}/button_1`]: remote([60, 42]),
    [`mhz/${family}/button_2`]: remote([60, 72]),
  })),
);

/** A pattern that looks like a code and isn't one. */
function codePattern(x: number, y: number, cell: number): string {
  // All the cells go into the data of a single path, which keeps the drawing to one element for
  // them.
  let squares = '';
  // Counts through a grid of 11 by 11 cells, row by row: 25 is column 3 in row 2.
  for (let i = 0; i < 121; i++) {
    const [column, row] = [i % 11, Math.floor(i / 11)];
    // Keeps three fields of 4 by 4 cells free for the corner squares: upper left, upper right and
    // lower left. The lower right is filled like the rest. A square covers 3 cells, so one row and
    // one column of each field stay empty and set it apart from the pattern.
    const corner = (column < 4 || column > 6) && (row < 4 || (row > 6 && column < 4));
    // A fixed rule instead of chance, so the drawing comes out the same on each run. In row 0,
    // column 5 gives 35, whose remainder of 0 fills the cell; column 4 gives 28, whose remainder
    // of 3 leaves it empty.
    if (!corner && (column * 7 + row * 11 + column * row) % 5 < 2)
      squares += `M${x + column * cell} ${y + row * cell}h${cell}v${cell}h-${cell}z`;
  }
  // Where the corner squares start, in cells. The line is 0.8 cells thick and centred on its path,
  // so a start at 0.4 and a side of 2.2 make the outside exactly 3 cells: 0 to 3, or 8 to 11 at
  // the far end of the grid.
  const corners = [
    [0, 0],
    [8, 0],
    [0, 8],
  ].map(
    ([a, b]) =>
      `<path fill="none" stroke="${c.ink}" stroke-width="${cell * 0.8}" d="M${x + (a! + 0.4) * cell} ${y + (b! + 0.4) * cell}h${cell * 2.2}v${cell * 2.2}h-${cell * 2.2}z"/>`,
  );
  // The whole pattern is 11 cells wide and high. The caller has to leave that much room: with
  // cells of 3.45 it is about 38 units.
  return `<path fill="${c.ink}" d="${squares}"/>${corners.join('')}`;
}
/**
 * The two marks are drawn before the letters and lines, so they lie beneath them. They reach from
 * 27 to 41 and from 46 to 60, centred near the text rows at 34 and 53; whoever moves a row has to
 * move its mark.
 */
const label = (marked: boolean): Sheet =>
  card(
    `${box(10, 18, 100, 54)}${codePattern(17, 26, 3.45)}${marked ? `<rect x="61" y="27" width="44" height="14" rx="3" fill="${c.on}" opacity=".35"/><rect x="61" y="46" width="44" height="14" rx="3" fill="${c.on}" opacity=".35"/>` : ''}
    ${sign('alpha-k ink', 66, 34, 0.7)}${sign('alpha-e ink', 70, 34, 0.7)}${sign('alpha-y ink', 74, 34, 0.7)}${stroke(c.muted, 'M80 34h21', 2)}${stroke(c.muted, 'M65 53h36', 2)}`,
  );

/** A radio transmitter with its channels; the taught one is lit. */
const transmitter = (look: string, channels: number, lit?: [number, string], marked = ''): Sheet => {
  // A single lamp sits in the middle at 60, two sit at 50 and 70. A third would land at 90,
  // outside the housing, which ends at 86. The index in `lit` counts from 0; without `lit` all
  // lamps keep the colour of lines.
  const lamps = Array.from(
    { length: channels },
    (_, i) =>
      `<circle cx="${channels === 1 ? 60 : 50 + i * 20}" cy="60" r="3.5" fill="${lit?.[0] === i ? lit[1] : c.line}"/>`,
  ).join('');
  // What is passed as `marked` comes last and so lies on top of the housing, as the learn button
  // at 79 must to be seen.
  return card(`${box(34, 18, 52, 54, c.surface, 8)}${sign(look, 60, 39, 1.1)}${lamps}${marked}`);
};
/** The learn button with the red arrow of which the texts speak. */
const LEARN = `<circle cx="79" cy="40" r="3.5" fill="${c.raised}" stroke="${c.muted}"/>${stroke(c.alarm, 'M112 40H91M97 34l-6 6 6 6', 3)}`;

/** A window with its shade at a height; the frames of the animations. */
const shadeFrame = (down: number, kind: 'roller' | 'blind' | 'honey'): Sheet => {
  // From 8 units when open to 56 when closed. The shade hangs from 18, the lower edge of the
  // casing, so its bar travels from 26 to 74 and stays within the window, which ends at 76. Even
  // the open shade shows a little.
  const height = 8 + 48 * down;
  // Whole rows only, so that none sticks out at the top: at 0.2 the height is 17.6, which holds
  // two slats of 6 or two honeycombs of 8.
  const rows = Math.floor(height / (kind === 'blind' ? 6 : 8));
  // Slats and honeycombs are counted from the bottom up, so they hang on to the bar as it moves,
  // and a leftover gap falls at the top below the casing. The steps across a honeycomb add up to
  // 52, the width of the shade.
  const pattern =
    kind === 'roller'
      ? `<rect x="34" y="18" width="52" height="${height}" fill="${c.accent}" opacity=".7"/>`
      : Array.from({ length: rows }, (_, i) =>
          kind === 'blind'
            ? `<rect x="34" y="${18 + height - 6 * (i + 1) + 2.5}" width="52" height="3.5" fill="${c.accent}"/>`
            : stroke(
                c.accent,
                `M34 ${18 + height - 8 * i - 4}l4-3.500h9l4 3.500l4-3.500h10l4 3.500l4-3.500h9l4 3.500l-4 3.500h-9l-4-3.500l-4 3.500h-10l-4-3.500l-4 3.500h-9z`.replaceAll(
                  '.500',
                  '.5',
                ),
                1.1,
              ),
        ).join('');
  // The casing is drawn after the window and the shade, so that it covers the upper edge of the
  // window frame, and the bar after the pattern, whose lowest row it closes.
  return card(
    `<rect x="32" y="16" width="56" height="60" fill="${c.glass}" stroke="${c.muted}" stroke-width="2"/>${pattern}${stroke(c.ink, `M34 ${18 + height}h52`, 2.5)}${box(28, 10, 64, 8, c.raised, 2)}`,
  );
};

/**
 * Uses the drawing of a form but not its usual place to touch: without `spot` the picture has no
 * mark at all.
 */
const tapped = (form: Form, spot?: Spot): Sheet => card(forms[form][0], spot);
/** EnOcean devices of makers that share a teach-in. */
const SHARED: readonly Form[] = ['contact', 'handle', 'water', 'smoke', 'thermostat', 'motion', 'button4', 'air'];
/**
 * Takes no notice of the colours it is called with and gives back names in braces. It therefore
 * has to go through `card`, which paints them; as the `draw` of a sheet it would leave the braces
 * in.
 */
const motor: Draw = () =>
  `${box(20, 34, 80, 18, c.surface, 9)}${lines('M84 34v18M92 34v18')}${stroke(c.ink, 'M100 43h10', 2)}`;

/**
 * Keys are paths below `vendors/` without an ending; table.ts adds ".png". Where a key occurs
 * twice, the later one wins, which also holds for a model listed under two forms.
 */
export const vendors: Family = {
  ...Object.assign({}, ...(Object.keys(forms) as Form[]).map((form) => prefixed('eltako/', models(form)))),
  'eltako/f6t_tl': tapped('button6', [44, 33]),
  'eltako/f6t_bl': tapped('button6', [44, 57]),
  ...remotes,
  'mhz/rt/rts_icon': mark('radio-tower accent'),
  'mhz/rt/io_icon': mark('swap-horizontal accent'),
  'brix/button': transmitter('gesture-tap-button ink', 1, [0, c.ok]),
  'brix/button2_1': transmitter('gesture-tap-button ink', 2, [0, c.alarm]),
  'brix/button2_2': transmitter('gesture-tap-button ink', 2, [1, c.ok]),
  'brix/blind_2ch_red': transmitter('blinds-horizontal ink', 2, [0, c.alarm], LEARN),
  'brix/switch': transmitter('light-switch ink', 2, [0, c.alarm], LEARN),
  'brix/switch_2ch_red': transmitter('light-switch ink', 2, [0, c.alarm], LEARN),
  'brix/switch_2ch_green': transmitter('light-switch ink', 2, [1, c.ok], LEARN),
  'brix/window': transmitter('window-closed-variant ink', 1, [0, c.ok]),
  'erfal/blind': card(motor(c), [30, 43]),
  ...series(
    SHARED,
    (form) => `enocean/${form}`,
    (form) => tapped(form, forms[form][1] as Spot),
  ),
  ...series(
    [0, 1],
    (step) => `gealan/mip_image_${step}`,
    (step) => tapped('contact', step ? [46.5, 45] : undefined),
  ),
  'hm/hmip_qr_example': label(false),
  'hm/hmip_qr_example_marked': label(true),
  'hoppe/e-fenstergriff': tapped('handle', [60, 30]),
  'hoppe/e-fenstergriff_back': card(
    `${box(44, 8, 32, 74, c.surface, 9)}${codePattern(49.5, 20, 1.9)}${box(50, 50, 20, 24, c.raised, 2)}${sign('battery ink', 60, 62, 0.7)}`,
  ),
  'roto/comtec-sensors': tapped('contact', [46.5, 30]),
  'roto/etec-drive': tapped('flush', [52, 38]),
  'schueco/senstrack': tapped('handle', [60, 60]),
  'coulisse/tdbu': card(
    `<rect x="32" y="16" width="56" height="60" fill="${c.glass}" stroke="${c.muted}" stroke-width="2"/><rect x="34" y="32" width="52" height="26" fill="${c.accent}" opacity=".7"/>${stroke(c.ink, 'M34 32h52M34 58h52', 2.5)}${sign('triangle-down accent', 60, 24, 0.4)}${sign('triangle accent', 60, 67, 0.4)}${box(28, 10, 64, 8, c.raised, 2)}`,
  ),
};

/** Pictures that move: frames of a shade on its way down, and of a cover that comes off. */
export const animations: Record<string, Sheet[]> = {
  ...Object.fromEntries(
    (['roller', 'blind', 'honey'] as const).map((kind) => [
      `coulisse/${kind}`,
      [0, 0.2, 0.4, 0.6, 0.8, 1, 1, 1].map((down) => shadeFrame(down, kind)),
    ]),
  ),
  'eltako/f6t': [0, 0, 12, 24, 24, 24].map((lift) =>
    card(
      `${box(31, 16, 58, 58, c.raised)}${box(37, 22, 46, 46, c.glass)}${sign('chip muted', 60, 45, 1)}<g transform="translate(${lift} ${-lift / 3})" opacity="${lift ? 0.85 : 1}">${forms.button6[0]}</g>`,
    ),
  ),
};

/**
 * Has to stay a function declaration: `vendors` calls it while the module is still loading, and a
 * constant defined down here wouldn't be ready by then.
 */
function prefixed(folder: string, family: Family): Family {
  return Object.fromEntries(Object.entries(family).map(([name, look]) => [folder + name, look]));
}
