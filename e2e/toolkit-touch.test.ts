/** A finger does only what it meant: it neither hits what has just appeared nor taps while it scrolls. */
import { beforeEach, describe, expect, it } from 'vitest';
import { bring, type Gallery, type Point, pointIn, SIZES } from './browser';
import { useGallery } from './gallery';

const openGallery = useGallery();
let gallery: Gallery;

beforeEach(async () => {
  gallery = await openGallery();
  // Vitest runs the function that beforeEach returns after the test, so the context also goes when
  // a test fails.
  return () => gallery.page.context().close();
});

const told = (): Promise<string> => gallery.page.evaluate(() => document.documentElement.dataset.told ?? '');

it('a double tap that opens a dialog answers none of its buttons', async () => {
  await gallery.open('dialog-confirm');
  // Where the button will stand that deletes.
  await gallery.page.locator('.btn').tap();
  // A rehearsal: this place can be measured only while the dialog stands, so the dialog is opened
  // once and closed again by its last button.
  const ok = await pointIn(gallery.page, '.dialog footer .btn:first-child');
  await gallery.page.locator('.dialog footer .btn:last-child').tap();
  await gallery.page.waitForSelector('.dialog', { state: 'detached' });
  // What the rehearsal left here would otherwise count as an answer below.
  await gallery.page.locator('.said').evaluate((line) => line.replaceChildren());
  const opener = await pointIn(gallery.page, '.btn');

  await gallery.finger.tap(opener);
  // Both points were found beforehand, so no search delays this tap, and it lands where the button
  // appears.
  await gallery.finger.tap(ok);
  expect(await gallery.page.locator('.said').textContent()).toBe('');
  // The same button answers a later tap, so the silence above is not that of a dead button.
  await gallery.finger.tap(await pointIn(gallery.page, '.dialog footer .btn:first-child'));
  expect(await gallery.page.locator('.said').textContent()).toBe('"deleted";');
});

it('a screen that was turned upright shows the rest of its wide layout to a finger', async () => {
  const { page, finger, open } = await openGallery('tablet');
  await open('search');
  await page.setViewportSize(SIZES.phone);
  await finger.drag({ x: 350, y: 400 }, { x: 50, y: 400 });
  await finger.up();
  // Content 720 wide is at its right end when scrollLeft is 720 less the width of the screen.
  // Polled, since scrolling can go on after the finger has left.
  await expect.poll(() => page.evaluate(() => document.body.scrollLeft)).toBe(720 - SIZES.phone.width);
  await page.context().close();
});

it('quick taps on one control all count', async () => {
  await gallery.open('form');
  const up = await pointIn(gallery.page, '.stepper .step-btn:last-child');
  // The point is found once, so that no search slows the taps. The field starts at 2, as the first
  // step to 3 in the next test shows: three taps give 5, and a swallowed one would leave 4.
  for (let tap = 0; tap < 3; tap++) await gallery.finger.tap(up);
  expect(await gallery.page.inputValue('[name=hysteresis]')).toBe('5');

  await gallery.open('commands');
  // Command buttons ignore touches right after they are drawn.
  await gallery.page.waitForTimeout(500);
  const [raise, stop] = [await pointIn(gallery.page, '[alt="Up"]'), await pointIn(gallery.page, '[alt="Stop"]')];
  await gallery.finger.tap(raise);
  await gallery.finger.tap(stop);
  expect(await told()).toBe('btn_up\nbtn_stop');
});

it('a click alone presses a control, as screen readers do it, and none that follows a finger', async () => {
  await gallery.open('form');
  const { page, finger } = gallery;
  const button = page.locator('.stepper .step-btn:last-child').first();
  const value = (): Promise<string> => page.inputValue('[name=hysteresis]');
  const up = await pointIn(page, '.stepper .step-btn:last-child');
  await button.evaluate((step: HTMLElement) => step.click());
  expect(await value()).toBe('3');
  await finger.tap(up);
  await page.waitForTimeout(100);
  // The tap counts once, from 3 to 4. If the browser's own click after the touch counted too, it
  // would be 5; the pause gives that click time to come.
  expect(await value()).toBe('4');

  // What was touched has gone by the time that the browser clicks: the click hits what lay below.
  await page.evaluate(() => {
    const cover = Object.assign(document.createElement('div'), { style: 'position: fixed; inset: 0; z-index: 99' });
    // The cover goes at the first touch, so the touch belongs to it, while the button already lies
    // bare when the finger lifts.
    cover.addEventListener('touchstart', () => cover.remove());
    document.body.append(cover);
  });
  await finger.down(up);
  await page.waitForTimeout(1200);
  await finger.up();
  await page.waitForTimeout(100);
  expect(await value()).toBe('4');
});

it.each([
  ['slowly', 20],
  ['within one frame', 0],
])('a short drag that scrolls a list %s is no tap', async (_name, pause) => {
  await gallery.open('search');
  const { finger, page } = gallery;
  const from = await pointIn(page, '.list-items', 0.5, 0.6);
  // Not awaited one by one: without a pause the events must go out close together, and waiting for
  // each answer would spread them.
  const touches = [finger.down(from)];
  for (const way of [12, 24, 30]) {
    if (pause) await page.waitForTimeout(pause);
    touches.push(finger.move({ x: from.x, y: from.y - way }));
  }
  await Promise.all([...touches, finger.up()]);
  expect(await told()).toBe('');
  // Without this, the silence above would also pass for a drag that did nothing.
  await expect.poll(() => gallery.page.locator('.list-items').evaluate((list) => list.scrollTop)).toBeGreaterThan(0);
});

it('the floating button lies on no other, wherever the page has been scrolled to', async () => {
  await gallery.open('floating button');
  const { page } = gallery;
  const covered = (): Promise<(string | null)[]> =>
    page.evaluate(() => {
      const own = document.querySelector('.fab')!.getBoundingClientRect();
      const buttons = [...document.querySelectorAll('main .icon-btn, main .btn')];
      // Edges that only touch do not count: a button that ends at 500 is not under one that begins
      // at 500.
      const isUnder = ({ top, bottom, left, right }: DOMRect): boolean =>
        top < own.bottom && bottom > own.top && left < own.right && right > own.left;
      return buttons.filter((button) => isUnder(button.getBoundingClientRect())).map((button) => button.textContent);
    });
  for (const place of [0, 30, 60, 90, 10_000]) {
    await page.locator('main:has(~ .fab)').evaluate((main, top) => main.scrollTo(0, top), place);
    // It has gone where it wants to stay.
    await page.waitForTimeout(600);
    expect(await covered(), `at ${place}`).toEqual([]);
    // A button that hid itself would cover nothing either, so it must also be seen.
    expect(await page.locator('.fab').isVisible(), `at ${place}`).toBe(true);
  }
});

describe('controls on a page that scrolls', () => {
  const inside = (example: string, part: string): string => `[data-example="${example}"] ${part}`;
  const reports = (example: string): Promise<string> =>
    gallery.page.locator(inside(example, '.gallery-reports')).innerText();
  const scrolled = (): Promise<number> => gallery.page.locator('.gallery').evaluate((page) => page.scrollTop);
  /** Puts a control into the middle of the screen, and the finger on a place in it. */
  async function place(example: string, part: string, x = 0.5, y = 0.5): Promise<Point> {
    const control = inside(example, part);
    // Scroll first, then measure: a point taken before would be off by the way scrolled.
    await bring(gallery.page.locator(control));
    return pointIn(gallery.page, control, x, y);
  }

  // A browser that has just opened the page may drop a first swipe on a busy computer.
  it('a finger that starts up or down scrolls and sets nothing', { retry: 1 }, async () => {
    await gallery.open('controls');
    const { finger, page } = gallery;
    const controls = [
      ['slider', '.thumb'],
      ['slider with value', '.track'],
      ['colour temperature', '.track'],
      ['slider upright', '.track'],
      ['dial', '.dial'],
      ['colour wheel', '.color-wheel'],
      ['shutter', '.shutter-slider'],
      ['curtain ltr', '.handle'],
    ] as const;
    for (const [example, part] of controls) {
      for (const pause of [20, 0]) {
        const from = await place(example, part, 0.9, 0.8);
        const before = await scrolled();
        // A finger that goes down scrolls only when something lies above. So at 0 it goes up, say
        // from y 400 to 380 and then 340; elsewhere it goes down.
        const way = before > 0 ? 1 : -1;
        const touches = [finger.down(from)];
        // What comes within one frame is told as one move.
        for (const [aside, far] of [[2, 20], [10, 60], ...(pause ? [[90, 60]] : [])] as [number, number][]) {
          if (pause) await page.waitForTimeout(pause);
          // Offsets count from the start. With pauses, a third move goes 90 aside once scrolling
          // has begun, and must still set nothing. Within one frame it is left out: 90 aside and
          // 60 along would look like a sideways start.
          touches.push(finger.move({ x: from.x - aside, y: from.y + way * far }));
        }
        await Promise.all([...touches, finger.up()]);
        await expect.poll(scrolled, { message: example }).not.toBe(before);
        expect(await reports(example), example).toBe('');
      }
    }
  });

  it('one that starts sideways, rests or has the grip moves the control, wherever it goes then', async () => {
    await gallery.open('controls');
    const { finger, page } = gallery;
    // The four numbers are the place as fractions of the part, pixels aside and milliseconds of
    // rest. So the slider is pulled 30 aside, the shutter is held for 300, and the grip needs
    // neither.
    const controls = [
      ['slider', '.track', 0.5, 0.5, 30, 0],
      ['dial', '.dial', 0.9, 0.5, -30, 0],
      ['colour wheel', '.color-wheel', 0.5, 0.2, 30, 0],
      ['dial of temperatures', '.dial', 0.02, 0.5, 0, 300],
      ['shutter', '.shutter-slider', 0.5, 0.3, 0, 300],
      ['slider upright', '.thumb', 0.5, 0.5, 0, 0],
      ['shade roller', '.grip', 0.5, 0.5, 0, 0],
    ] as const;
    for (const [example, part, x, y, aside, rest] of controls) {
      const from = await place(example, part, x, y);
      const before = await scrolled();
      await finger.down(from);
      await page.waitForTimeout(rest);
      // Those pulled sideways go 30 aside at once and only then 40 and 90 down. The others go 20,
      // 60 and 110 straight down, which would scroll the page if the control did not hold the
      // finger.
      for (const down of [0, 40, 90]) await finger.move({ x: from.x + aside, y: from.y + down + (aside ? 0 : 20) });
      await finger.up();
      expect(await reports(example), example).not.toBe('');
      expect(await scrolled(), example).toBe(before);
    }
  });
});
