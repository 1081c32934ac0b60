/** The control page of the simulated home in a browser, on a phone's screen. */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { homeConfig } from '../simulator/config';
import { createHome, type Home } from '../simulator/home';
import type { AppRecords } from '../simulator/recognising';
import { Finger, pointIn } from './browser';
import { useVisits } from './visits';

/**
 * Markup as a device name. `card(EVIL)` wants a heading with exactly these characters, so it finds
 * the device only while the page shows the name as text; parsed as HTML, it would be an image.
 */
const EVIL = '<img src=x onerror=alert(1)>';

const visit = useVisits();
let home: Home;
let page: Page;

beforeEach(async () => {
  home = createHome({ patience: 500 });
  home.app = { ...(homeConfig() as AppRecords), theme: 'dark' };
  home.app.devices[0]!.name = EVIL;
  const { shell, errors, ...opened } = await visit(home);
  page = opened.page;
  // Has to listen before `goto`, or failed responses of the first load would be missed.
  page.on('response', (response) => response.status() >= 400 && errors.push(`${response.status()} ${response.url()}`));
  await page.goto(shell.simulated('home.sim'));
});

const card = (name: string) => page.locator('.device', { has: page.getByRole('heading', { name, exact: true }) });

test('shows live what a device does, and switches it', async () => {
  const lamp = home.gateways.home.devices[0]!;
  const toggle = card(EVIL).getByRole('switch');
  await toggle.tap();
  await expect.poll(() => lamp.states.switchState).toBe('on');
  await expect.poll(() => toggle.getAttribute('aria-checked')).toBe('true');
  // The other direction: the change starts at the device, and the page has to learn of it without
  // a tap or a reload.
  lamp.set({ switchState: 'off' });
  await expect.poll(() => toggle.getAttribute('aria-checked')).toBe('false');
  expect(await page.evaluate(() => document.documentElement.dataset.theme)).toBe('dark');
  expect(await page.evaluate(() => document.fonts.check('16px Figtree'))).toBe(true);
});

test('a slider follows the arrow keys however fast they are pressed', async () => {
  const lamp = home.gateways.home.devices.find(({ about }) => about.name === 'Ceiling light')!;
  const slider = card('Ceiling light').getByRole('slider');
  await slider.focus();
  // Held for 20 ms each, 30 presses take at least 600 ms, so answers to early ones can arrive
  // while later ones still come. An old value that set the slider back would leave it short of 70.
  for (let press = 0; press < 30; press++) await page.keyboard.press('ArrowRight', { delay: 20 });
  await expect.poll(() => lamp.states.dimmerState).toBe(70);
  expect(await slider.inputValue()).toBe('70');
});

test('holds the key of a wall button for as long as the finger does', async () => {
  // Taken once and polled later, so this relies on the device changing its `states` object in
  // place.
  const { states } = home.gateways.upstairs.devices.find(({ about }) => about.name === 'Wall button')!;
  const key = card('Wall button').getByRole('button', { name: 'Button top' });
  // `Finger` touches bare coordinates and `boundingBox` doesn't scroll, so the key must be on the
  // screen first.
  await key.scrollIntoViewIfNeeded();
  const { x, y } = (await key.boundingBox())!;
  const finger = new Finger(page);
  await finger.down({ x: x + 20, y: y + 20 });
  await expect.poll(() => states.buttonO).toBe('pressed');
  await finger.up();
  await expect.poll(() => states.buttonO).toBe('released');
});

test('calls a rule by the name that another phone gives it', async () => {
  const { rle } = home.gateways.home.records;
  await page.getByRole('link', { name: 'Gateways' }).tap();
  for (const name of ['Evening', 'Night']) {
    // Both rounds write record 5: the first adds the rule, the second renames it while the page
    // stays open.
    rle.set('5', { name, type: 'rule', active: 1 });
    await expect.poll(() => page.getByRole('switch', { name, includeHidden: true }).count()).toBe(1);
  }
});

test('resets a gateway by its button, once its light flashes orange', async () => {
  await page.getByRole('link', { name: 'Gateways' }).tap();
  await page.locator('.gateway:nth-child(2) button.key').scrollIntoViewIfNeeded();
  const finger = new Finger(page);
  await finger.down(await pointIn(page, '.gateway:nth-child(2) button.key'));
  // The finger must stay down until the light shows orange; only then is letting go expected to
  // reset the gateway.
  await page.locator('.gateway:nth-child(2) .led[data-held=orange]').waitFor();
  await finger.up();
  await expect.poll(() => home.gateways.upstairs.isAccessPoint).toBe(true);
  await page.locator('.gateway:nth-child(2) .led[data-colour=orange]:not(.flashing)').waitFor();
  // Nothing may be wider than the screen, or the page would scroll sideways.
  expect(await page.evaluate(() => document.documentElement.scrollWidth <= innerWidth)).toBe(true);
});
