// The picture table against the forms in which screens ask for pictures.
// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the cases are source text.

import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { missingIn } from './check';
import { themes } from './colours';
import { gif, png } from './encode';
import { picturePaths, pictures } from './table';

test('every path has one picture, and every picture can be drawn in every theme', () => {
  const paths = picturePaths();
  // Keeps the second and later uses of a path, so a failure lists the doubled ones: a, b, a gives
  // a.
  expect(paths.filter((path, i) => paths.indexOf(path) !== i)).toEqual([]);
  // Drawing only builds text, so a colour that a theme lacks or a sum gone wrong shows up as a
  // word in the SVG.
  for (const colours of Object.values(themes))
    for (const { file, frames } of pictures)
      for (const frame of frames) expect(frame.draw(colours), file).not.toMatch(/undefined|NaN/);
});

/**
 * The listing holds folders too, so the ending is tested before the read, which would throw on a
 * folder.
 */
const sourcesIn = (folder: string, ending: string): string[] =>
  readdirSync(folder, { recursive: true })
    .map((file) => join(folder, String(file)))
    .filter((file) => file.endsWith(ending))
    .map((file) => readFileSync(file, 'utf8'));

test('styles have the colours of the pictures, all in each theme, and ask for nothing that nobody sets', () => {
  const styles = sourcesIn('www/app/styles', '.css').join('\n');
  // Only the colours whose token has another name; the rest fall back to their own key below.
  const names: Record<string, string> = { raised: 'surface-raised', muted: 'ink-muted', onAccent: 'on-accent' };
  const tokens = Object.entries(themes).map(([theme, colours]) => {
    // A theme without a block yields an empty text, and its first colour then fails the
    // comparison.
    const [, block = ''] = new RegExp(`\\[data-theme="${theme}"\\] \\{([^}]*)`).exec(styles) ?? [];
    const set = Object.fromEntries([...block.matchAll(/--([\w-]+): ([^;]+)/g)].map(([, name, value]) => [name, value]));
    for (const [name, colour] of Object.entries(colours))
      expect(set[names[name] ?? name], `${theme} ${name}`).toBe(colour);
    return Object.keys(set);
  });
  // Compares the order as well as the names, so each theme must list its tokens in the same
  // sequence.
  expect(tokens).toEqual(tokens.map(() => tokens[0]));
  // A name counts as set before a colon, as in a declaration, or before a single quote, as in a
  // script's string.
  const known = [styles, ...sourcesIn('www/script', '.ts')].flatMap((text) => text.match(/--[\w-]+(?=:|')/g) ?? []);
  // The bracket must close right after the name, so a var() with a fallback is not checked.
  const asked = [...styles.matchAll(/var\((--[\w-]+)\)/g)].map(([, name]) => name);
  expect(asked.filter((name) => !known.includes(name!))).toEqual([]);
});

// Each row pairs source text with the paths reported missing. An unknown part becomes a star,
// while a choice between two literals is tried both ways: of "on" and "onn" only the second is
// reported.
test.each([
  ["icon('settings/lang.png')", []],
  ["icon('settings/long.png')", ['settings/long.png']],
  ['icon(`icons/shutter/${state}.png`)', []],
  ['icon(`icons/shuter/${state}.png`)', ['icons/shuter/*.png']],
  ["icon(`icons/${kind}/${on ? 'on' : 'onn'}.png`)", ['icons/*/onn.png']],
  ["icon('icons/' + kind + '/stateless.png')", []],
  ["picture = up ? 'off.png' : 'of.png'", ['of.png']],
  ["picture = '/off.png'", []],
  ["[['btn_up', 'moveUp'], ['btn_upp', 'moveUp']]", ['buttons/btn_upp.png']],
  ["format('icons/rooms/{0}.png', type)", []],
  ["src = './images/vendors/hm/hmip_qr_example.png'", []],
  ["src = 'https://example.com/photo.png'", []],
])('%s', (source, missing) => {
  expect(missingIn('view.ts', source).map(({ path }) => path)).toEqual(missing);
});

test('styles name pictures by the way to their folder', () => {
  expect(missingIn('dark.css', "a { background: url('../images/dark/icons/add.png') }")).toEqual([]);
  expect(missingIn('dark.css', "a { background: url('../images/dark/icons/ad.png') }")).toHaveLength(1);
});

test('the encoders write what they were given', async () => {
  // Every fourth byte is alpha at 255, so blending can't alter the colours; byte 40 is 280 % 251 =
  // 29.
  const pixels = Uint8Array.from({ length: 64 * 64 * 4 }, (_, i) => (i % 4 === 3 ? 255 : (i * 7) % 251));
  const raster = { width: 64, height: 64, pixels };
  const { Resvg } = await import('@resvg/resvg-js');
  for (const [type, file] of [
    ['png', png(raster)],
    ['gif', gif([raster, raster], 100)],
  ] as const) {
    const href = `data:image/${type};base64,${file.toString('base64')}`;
    // Drawn at its own size, so that the bytes line up index by index with the input.
    const image = new Resvg(
      `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><image href="${href}" width="64" height="64" image-rendering="optimizeSpeed"/></svg>`,
    );
    const back = image.render().pixels;
    const worst = Math.max(...back.map((value, i) => Math.abs(value - pixels[i]!)));
    expect(worst, type).toBeLessThan(64);
  }
});
