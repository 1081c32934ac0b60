/*
 * Drives the widget gallery in a browser and checks what a user would notice: readable colours in
 * each theme, controls that fit screen and finger, a quick list, and the way from a touch to a
 * saved or chosen value. The tests share only the function that opens a gallery, and each opens
 * its own. Those with a finger look up a point after any scrolling that would move it, touch it,
 * and read the outcome from the page.
 */
import { describe, expect, it } from 'vitest';
import { themes } from '../tools/pictures/colours';
import { bring, pointIn, standstill } from './browser';
import { useGallery } from './gallery';

const openGallery = useGallery();

/** Relative luminance and contrast as WCAG 2 defines them. */
const luminance = (colour: string): number => {
  // Wants six digits: '#ff8000' gives ff, 80 and 00, but '#fff' gives only ff, with green and blue
  // taken as 0.
  const [red = 0, green = 0, blue = 0] = (colour.match(/[0-9a-f]{2}/gi) ?? []).map((part) => {
    const value = Number.parseInt(part, 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
};
const contrast = (a: string, b: string): number => {
  // Sorted, so the order of the two colours does not matter: black and white give 1.05 / 0.05 = 21
  // either way.
  const [dark = 0, light = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (light + 0.05) / (dark + 0.05);
};

describe.each(Object.keys(themes) as (keyof typeof themes)[])('theme "%s"', (theme) => {
  it('has the colours of its pictures, and texts that can be read', async () => {
    const { page, open } = await openGallery();
    await open('text', theme);
    const tokens = await page.evaluate(() => {
      const style = getComputedStyle(document.documentElement);
      // The order must be that of the keys in a theme, since the two lists are compared place by
      // place.
      const names =
        'page surface surface-raised line ink ink-muted accent on-accent on ok warn alarm offline cool glass';
      return names.split(' ').map((name) => style.getPropertyValue(`--${name}`));
    });
    const { page: ground, surface, raised, ink, muted, accent, onAccent, alarm, ok, warn } = themes[theme];
    expect(tokens).toEqual(Object.values(themes[theme]));
    const pairs: [above: string, below: string][] = [];
    for (const below of [ground, surface, raised]) pairs.push([ink, below], [muted, below]);
    pairs.push([accent, surface], [accent, ground], [onAccent, accent], [onAccent, alarm]);
    pairs.push([alarm, surface], [ok, surface], [warn, surface]);
    for (const [above, below] of pairs) {
      // 4.5 to 1 is what WCAG asks at level AA for text of normal size.
      expect(contrast(above, below), `${above} on ${below}`).toBeGreaterThanOrEqual(4.5);
    }
  });
});

it.each(['small', 'phone', 'tablet'] as const)('everything fits a %s screen and a finger', async (size) => {
  const { page, open, errors } = await openGallery(size);
  await open('widgets');
  const { width, small } = await page.evaluate(() => {
    const targets = [...document.querySelectorAll<HTMLElement>('button, [role=button], [role=tab], [role=switch]')];
    // Controls that are not shown would measure 0 and count as too small.
    const measured = targets
      .filter((target) => target.checkVisibility())
      .map((target) => {
        const { width, height } = target.getBoundingClientRect();
        // Rounded, so 43.6 passes as 44 and 43.4 fails. The class name tells in a failure which
        // control it was.
        return { name: target.className, side: Math.round(Math.min(width, height)) };
      });
    return {
      width: document.querySelector('.gallery')?.scrollWidth ?? 0,
      small: measured.filter(({ side }) => side < 44),
    };
  });
  expect(small).toEqual([]);
  expect(width).toBeLessThanOrEqual(page.viewportSize()?.width ?? 0);
  expect(errors).toEqual([]);
});

it('filters 1,000 entries while typing without a visible delay', async () => {
  const { page, finger, open } = await openGallery();
  await open('search');
  await finger.tap(await pointIn(page, '.list-view input'));
  const filter = (words: string): Promise<number> =>
    page.evaluate(async (value) => {
      // The clock starts after a frame has come, so that drawing the previous change is not
      // measured.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      const start = performance.now();
      const field = document.querySelector('.list-view input') as HTMLInputElement;
      field.value = value;
      field.dispatchEvent(new Event('input', { bubbles: true }));
      // Reading a size forces the layout, which brings it within the measured time.
      document.querySelector('.list-items')?.getBoundingClientRect();
      return performance.now() - start;
    }, words);
  for (const words of ['device', 'device 9', 'zz', '']) {
    const times: number[] = [];
    // The machine may be busy with other tests: the quickest of a few tells what the list itself takes.
    for (let run = 0; run < 5; run++) {
      // Each run needs a real change: '' is measured from 'zz', the others from ''.
      await filter(words === '' ? 'zz' : '');
      times.push(await filter(words));
    }
    expect(Math.min(...times), `"${words}"`).toBeLessThan(50);
  }
  await page.keyboard.type('99');
  // The last word was '', so the field holds 99 alone. Up to 1,000, these digits stand in 99, 199
  // … 999 (ten) and in 990 … 998 (nine).
  expect(await page.locator('.list-item').count()).toBe(19);
});

it('scrolls a list by a finger that moves, and taps by one that stays', async () => {
  const { page, finger, open } = await openGallery();
  await open('search');
  const told = () => page.evaluate(() => document.documentElement.dataset.told ?? '');
  const from = await pointIn(page, '.list-items', 0.5, 0.9);
  await finger.drag(from, { x: from.x, y: from.y - 150 }, 10);
  await finger.up();
  expect(await page.locator('.list-items').evaluate((list) => list.scrollTop)).toBeGreaterThan(50);
  expect(await told()).toBe('');
  // The list may still glide after the drag, and the tap is meant for one at rest.
  await standstill(page.locator('.list-items'));
  await finger.tap(await pointIn(page, '.list-items', 0.5, 0.5));
  expect(await told()).toContain('Device');
});

it('saves a typed value when the next touch is already the save button', async () => {
  const { page, finger, open } = await openGallery();
  await open('form');
  await bring(page.locator('[name=runtime]').locator('..'));
  await finger.tap(await pointIn(page, '.stepper input[type=text]:enabled'));
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.type('120');
  await bring(page.locator('#save'));
  // No Enter and no other field comes between, so this touch itself must make the typed value
  // count before it is saved.
  await finger.tap(await pointIn(page, '#save'));
  const told = await page.evaluate(() => document.documentElement.dataset.told ?? '');
  expect(told.split('\n').at(-1)).toBe('save 120');
});

it('chooses in a select with a real finger', async () => {
  const { page, finger, open } = await openGallery();
  await open('form');
  await finger.tap(await pointIn(page, '.select'));
  await page.waitForSelector('.dialog .list-item');
  await page.waitForTimeout(300);
  await finger.tap(await pointIn(page, '.dialog .list-item:nth-child(3)'));
  await page.waitForSelector('.dialog', { state: 'detached' });
  expect(await page.locator('.chosen').first().textContent()).toBe('Bedroom');
});
