/** A new gateway, from its box to the dashboard, with a finger on a phone. The clock of the page is moved on. */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { createHome, type Home } from '../simulator/home';
import { GATEWAYS, HOME_WIFI } from '../simulator/household';
import { signIn } from './browser';
import { useVisits } from './visits';

const SECOND = 1000;

const visit = useVisits();
let home: Home;
let page: Page;

beforeEach(async () => {
  home = createHome({ patience: 100 });
  const { shell, ...opened } = await visit(home);
  page = opened.page;
  await page.clock.install();
  await page.goto(shell.url);
  await tap('Accept');
  await signIn(page, home);
});

const tap = (name: string): Promise<void> => page.getByText(name, { exact: true }).last().tap();
const see = (words: string): Promise<void> => page.getByText(words).last().waitFor();

/** From the model to the moment at which the gateway tries the Wi-Fi password. */
async function connectWith(password: string): Promise<void> {
  await tap('UXA Gateway K3');
  await tap('Next');
  await see('access point mode');
  await tap('Next');
  await home.joinWifi(home.gateways.new.accessPointName, '');
  await tap('Search Gateway');
  await see(GATEWAYS.new.mac);
  await tap('Next');
  await tap(HOME_WIFI.ssid);
  await page.fill('input[name=pswd]', password);
  await tap('Connect to Wi-Fi');
  await wait();
}
async function wait(): Promise<void> {
  await see('Please wait');
  await page.clock.runFor(16 * SECOND);
}

/** The light is steady: the phone goes home, finds the gateway there, and the app is ready. */
async function finish(): Promise<void> {
  await tap('no');
  await see(HOME_WIFI.ssid);
  await tap('Next');
  await see(GATEWAYS.new.ip);
  await tap('Next');
  // The news of the version cover a new user's dashboard.
  await tap('Close');
  await page.waitForSelector('#dashboard');
  expect(await page.locator('#setup').count()).toBe(0);
  const stored = await page.evaluate(() => JSON.parse(localStorage.getItem('system') ?? '{}'));
  expect(stored.gateways).toMatchObject([{ name: GATEWAYS.new.name, info: { ip: GATEWAYS.new.ip, hwv: 'C3' } }]);
}

test('straight through', async () => {
  await connectWith(HOME_WIFI.password);
  await finish();
});

test('with a wrong Wi-Fi password first', async () => {
  await connectWith('not-the-password');
  for (const _ of [2, 3]) {
    await tap('yes');
    await wait();
  }
  await tap('yes');
  await see('check the Wi-Fi password');
  await tap('OK');
  await connectWith(HOME_WIFI.password);
  await finish();
});
