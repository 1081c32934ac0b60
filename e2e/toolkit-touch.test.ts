/** A finger does only what it meant: it neither hits what has just appeared nor taps while it scrolls. */
import { beforeEach, expect, it } from 'vitest';
import { type Gallery, pointIn } from './browser';
import { useGallery } from './gallery';

const openGallery = useGallery();
let gallery: Gallery;

beforeEach(async () => {
  gallery = await openGallery();
  return () => gallery.page.context().close();
});

const told = (): Promise<string> => gallery.page.evaluate(() => document.documentElement.dataset.told ?? '');

it('a double tap that opens a dialog answers none of its buttons', async () => {
  await gallery.open('dialog-confirm');
  // Where the button will stand that deletes.
  await gallery.page.locator('.btn').tap();
  const ok = await pointIn(gallery.page, '.dialog footer .btn:last-child');
  await gallery.page.locator('.dialog footer .btn:first-child').tap();
  await gallery.page.waitForSelector('.dialog', { state: 'detached' });
  await gallery.page.locator('.said').evaluate((line) => line.replaceChildren());
  const opener = await pointIn(gallery.page, '.btn');

  await gallery.finger.tap(opener);
  await gallery.finger.tap(ok);
  expect(await gallery.page.locator('.said').textContent()).toBe('');
  await gallery.finger.tap(await pointIn(gallery.page, '.dialog footer .btn:last-child'));
  expect(await gallery.page.locator('.said').textContent()).toBe('"deleted";');
});

it('quick taps on one control all count', async () => {
  await gallery.open('form');
  const up = await pointIn(gallery.page, '.stepper .step-btn:last-child');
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

it.each([
  ['slowly', 20],
  ['within one frame', 0],
])('a short drag that scrolls a list %s is no tap', async (_name, pause) => {
  await gallery.open('search');
  const { finger, page } = gallery;
  const from = await pointIn(page, '.list-items', 0.5, 0.6);
  const touches = [finger.down(from)];
  for (const way of [12, 24, 30]) {
    if (pause) await page.waitForTimeout(pause);
    touches.push(finger.move({ x: from.x, y: from.y - way }));
  }
  await Promise.all([...touches, finger.up()]);
  expect(await told()).toBe('');
  await expect.poll(() => gallery.page.locator('.list-items').evaluate((list) => list.scrollTop)).toBeGreaterThan(0);
});
