/** The first roads through the whole system: a finger on a phone, the shell, and the simulated home. */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { homeConfig } from '../simulator/config';
import { createHome, type Home } from '../simulator/home';
import { MOBILE_NETWORK } from '../simulator/household';
import type { HomeNetwork } from '../simulator/network';
import { signIn } from './browser';
import { useVisits } from './visits';

/** The cellar's gateway would ask for an update meanwhile. */
const CONFIG = homeConfig(['home', 'upstairs', 'workshop']);
/**
 * The switch is looked up by this text, so it is found only if the app shows the name as plain
 * text instead of making an element of it.
 */
const EVIL = '<img src=x onerror=alert(1)>';

const visit = useVisits();
let home: Home;
/**
 * The helpers below read this variable at the moment of the call, so after `take` they act on the
 * other phone.
 */
let page: Page;

beforeEach(async () => {
  // The tests switch lamps, remove hosts and silence gateways, so none may inherit the home of
  // another.
  home = createHome({ isFurnished: true });
  await take(home);
});

/** From now on the finger is on this phone. */
async function take(phone: HomeNetwork): Promise<void> {
  const { shell, ...opened } = await visit(phone);
  page = opened.page;
  // The clock must be there before the first load, or the app would start with the real timers. It
  // runs on by itself, and `runFor` moves it ahead.
  await page.clock.install();
  await page.goto(shell.url);
}

/** What lies on top comes last in the page. */
const tap = async (text: string): Promise<void> => {
  const found = page.getByText(text, { exact: true }).last();
  await found.scrollIntoViewIfNeeded();
  // A finger that comes at once would only stop the list.
  await page.clock.runFor(500);
  await found.tap();
};
/**
 * Unlike `tap`, this is content with a part of the text, and it waits until the last match is
 * visible.
 */
const shown = (text: string): Promise<void> => page.getByText(text).last().waitFor();
/**
 * Gives the raw string, or null if there is no such record, so that two readings can be compared
 * character by character.
 */
const stored = (key: string): Promise<string | null> => page.evaluate((name) => localStorage.getItem(name), key);

/** The app begins anew with these records. */
async function startWith(system: object): Promise<void> {
  // Storage belongs to the address of the page, so the shell must have been opened before. A
  // running app wouldn't notice the new record, hence the reload.
  await page.evaluate((text) => localStorage.setItem('system', text), JSON.stringify(system));
  await page.reload();
}

/** A new user has read the news. */
async function enter(): Promise<void> {
  await tap('Accept');
  await signIn(page, home);
  await tap('Close');
}

test('a new user accepts, signs in and switches a lamp, and the row shows what the gateway reports', async () => {
  // `CONFIG` is shared by the tests of this file; renaming the lamp in place would rename it for
  // the later ones too.
  const config = structuredClone(CONFIG);
  config.devices![0]!.name = EVIL;
  await startWith(config);
  await enter();
  await tap('Rooms');
  await tap('Living room');

  const gateway = home.gateways.home;
  // The test relies on this being the same lamp as the first device of the records, which got the
  // name above.
  const lamp = gateway.devices[0]!;
  const button = page.getByRole('switch', { name: EVIL });
  // Polls, because the row changes only after the gateway's word has come back.
  const isOn = (on: boolean) => expect.poll(() => button.getAttribute('aria-checked')).toBe(String(on));
  await isOn(false);
  await button.tap();
  await isOn(true);
  expect(lamp.states.switchState).toBe('on');
  // The lamp changes at the gateway without any tap, so the row can go off only by the report that
  // follows.
  lamp.set({ switchState: 'off' });
  gateway.report(lamp);
  await isOn(false);

  // The answer to the first tap may still be on its way, and a second one right after it would not count.
  await page.waitForTimeout(1000);
  // With the gateway gone from the network the tap must fail, and the row has to be off afterwards
  // instead of keeping a state that was merely wished for.
  home.removeHost(gateway.ip);
  await button.tap();
  await shown(`The device "${EVIL}" could not be reached`);
  await isOn(false);
});

test('what one phone switches shows on the other, as long as that one is at home', async () => {
  const [, second] = home.phones;
  // The locators are bound to the page that is current now. That is why `here` still means the
  // first phone after `take` has moved `page` on to the second.
  const lampOnScreen = async () => {
    await startWith(CONFIG);
    await enter();
    await tap('Rooms');
    await tap('Living room');
    const lamp = page.getByRole('switch').first();
    const isOn = (on: boolean) => expect.poll(() => lamp.getAttribute('aria-checked')).toBe(String(on));
    await isOn(false);
    return { lamp, isOn };
  };
  const here = await lampOnScreen();
  await take(second!);
  const there = await lampOnScreen();
  await here.lamp.tap();
  // Nobody has touched the second phone, so its row can only have learnt this from elsewhere.
  await there.isOn(true);
  await here.isOn(true);

  // Away from the home Wi-Fi the second phone no longer hears of changes: its row stays on while
  // the first one goes off.
  second!.phoneWifi = MOBILE_NETWORK;
  // A second tap right after the first would not count.
  await page.waitForTimeout(1000);
  await here.lamp.tap();
  await here.isOn(false);
  await there.isOn(true);
});

test('the demo shows a home of its own, asks no gateway, and leaves the records as they were', async () => {
  // A spy still lets the real method answer and merely counts the calls. It is set before the app
  // starts anew, so no early request is missed.
  const asked = Object.values(home.gateways).map((gateway) => vi.spyOn(gateway, 'answer'));
  const { gateways } = CONFIG;
  // These records hold no devices, so the rooms and devices counted below must come from the demo
  // itself.
  await startWith({ gateways, qrcodes: [{ index: 1, name: 'Lamp', vendor: 'eltako', code: 'A1' }] });
  const before = await stored('system');
  await tap('Accept');
  await tap('Start demo');
  await tap('Close');

  await tap('Rooms');
  await shown('Gästezimmer');
  expect(await page.locator('#room-list li[role=button]').count()).toBe(9);
  await page.keyboard.press('Escape');
  await tap('Devices');
  await tap('All devices');
  await expect.poll(() => page.locator('.device-row').count()).toBe(38);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.locator('.menu-trigger').tap();
  await tap('Add device');
  await tap('Garten');
  await shown('Function not available in demo mode');
  // Forty seconds pass on the page's clock, which gives requests that are made at intervals the
  // time to show up.
  await page.clock.runFor(40_000);
  for (const gateway of asked) expect(gateway).not.toHaveBeenCalled();

  await page.getByRole('button', { name: 'Exit demo mode' }).first().tap();
  await tap('yes');
  await shown('Start demo');
  expect(await stored('system')).toBe(before);

  // The second time the demo is left by a reload instead of its button: it must not survive that,
  // nor have touched the records.
  await tap('Start demo');
  await shown('Cams');
  await page.reload();
  await shown('Start demo');
  expect(await stored('system')).toBe(before);
});

test('who teaches in a smoke detector gets one, although gateways are not told what to look for', async () => {
  await startWith(CONFIG);
  await enter();
  await page.locator('.menu-trigger').tap();
  for (const choice of ['Add device', 'Kitchen', 'Home', 'Smoke', 'HomeMatic', 'CONTINUE']) await tap(choice);
  // A newly taught device is the last in the gateway's list. The longer timeout is needed because
  // a poll gives up after one second by default.
  await expect.poll(() => home.gateways.home.devices.at(-1)!.about.data, { timeout: 10_000 }).toBe('smoke');
});

test('a gateway that never answers holds nobody up', async () => {
  await startWith(CONFIG);
  await enter();
  // Silenced only after signing in and reaching the dashboard, so that the teach-in is what meets
  // the silence.
  home.gateways.home.isSilent = true;
  await page.locator('.menu-trigger').tap();
  await tap('Add device');
  await tap('Kitchen');
  await tap('Home');
  const spinner = page.locator('.overlay-info');
  // The spinner has to be seen first; waiting at once for its absence would succeed before it had
  // even appeared.
  await spinner.waitFor();
  await spinner.waitFor({ state: 'detached' });
  await shown('Failed to retrieve the system information');
  await page.keyboard.press('Escape');
  // One page left means that the user is back where the teach-in began.
  await expect.poll(() => page.locator('.page').count()).toBe(1);
});
