/** The first screens, the teach-in and all devices speak the user's language: no key is seen or read out on any. */
import type { Browser, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { createHome, type Home } from '../simulator/home';
import { bring, launch, openPage, type Size, signIn } from './browser';
import { keyFinder } from './keys';

/**
 * Both runs share this browser at the same time; the page, the shell and the home are their own.
 */
let browser: Browser;
beforeAll(async () => {
  browser = await launch();
  // Vitest calls a function returned from `beforeAll` once the tests are over.
  return () => browser.close();
});

/** The cellar's gateway would ask for an update meanwhile. */
const config = homeConfig(['home', 'upstairs', 'workshop']);

declare global {
  // A route may be missing, so the type makes callers allow for undefined.
  interface Window {
    routes: Record<string, ((...args: unknown[]) => unknown) | undefined>;
  }
}
/** The app keeps its routes to itself; they are caught when it adds that to the rooms. */
function catchRoutes(): void {
  // This function is handed to the page as source text, so it may use nothing from outside its own
  // body. The original is kept because the replacement has to call it.
  const { assign } = Object;
  Object.assign = (target: object, ...sources: unknown[]) => {
    // `Object.assign` accepts null and undefined as sources; `Object(source)` turns them into
    // empty objects, so that the lookup doesn't throw. The target itself is kept, not a copy, so
    // routes that are added later are found as well.
    if (sources.some((source) => Object(source)['room-list'])) window.routes = target as typeof window.routes;
    return assign(target, ...sources);
  };
}

/** Answers have come, and the page has stopped changing. */
async function settle(page: Page): Promise<void> {
  // Two looks at the page, 150 ms apart, must be equal and no `.overlay-info` may be left.
  // Otherwise the whole check is repeated until the timeout.
  await page.waitForFunction(async () => {
    const before = document.body.innerHTML;
    await new Promise((resolve) => setTimeout(resolve, 150));
    return !document.querySelector('.overlay-info') && document.body.innerHTML === before;
  });
}

/**
 * Dialogs go first, because the back key is meant for the pages below them. The first page stays,
 * so this does nothing at the dashboard.
 */
async function goBack(page: Page): Promise<void> {
  const dialogs = page.locator('.dialog');
  while (await dialogs.count()) {
    // Dialogs can lie on one another: the last is on top, and its first button is taken as the one
    // that closes it.
    await dialogs.last().locator('button, [role=button]').first().tap();
    await settle(page);
  }
  while ((await page.locator('#main > .page').count()) > 1) {
    await page.keyboard.press('Escape');
    await settle(page);
  }
}

/**
 * What the steps below hand on to one another: one page, its size and the place where findings are
 * noted.
 */
interface Walk {
  page: Page;
  size: Size;
  /** Notes the keys that the screen shows. */
  read(screen: string): Promise<void>;
}

/**
 * The order is that of a new user: agreement, login, news, dashboard. Each screen is read before
 * the tap that takes it away.
 */
async function start({ page, read }: Walk, home: Home): Promise<void> {
  await read('agreement');
  await page.locator('#vantrelId-eula-accept').tap();
  await read('login');
  await signIn(page, home);
  await page.locator('#close').waitFor();
  await read('news');
  await page.locator('#close').tap();
  const tabs = await page.getByRole('tab').all();
  // Without tabs the dashboard is read once as a whole, otherwise once for every tab.
  if (!tabs.length) await read('dashboard');
  for (const [index, tab] of tabs.entries()) {
    await tab.tap();
    await read(`dashboard, tab ${index}`);
  }
}

/**
 * Calls the route directly instead of tapping through the menus, so `catchRoutes` must have caught
 * the routes before.
 */
async function open({ page, read }: Walk, name: string, args: unknown[] = []): Promise<void> {
  await page.evaluate(
    ([route, values]) => {
      // The pages already there are marked, so that the wait below can't mistake one of them for
      // the new screen.
      for (const seen of document.querySelectorAll('.page')) seen.classList.add('seen');
      // An unknown name does nothing here; the test then fails at the wait below, unless a dialog
      // is open.
      window.routes[route]?.(...values);
    },
    [name, args] as const,
  );
  await page.locator('.page:not(.seen), .dialog').first().waitFor();
  await read(`${name} ${args}`);
}

async function teachIn(walk: Walk): Promise<void> {
  await open(walk, 'add-device', [1]);
  for (const [screen, choice] of [
    ['device types', '.dialog .list-item'],
    ['manufacturers', '.step .list-item'],
    ['teach-in', '.step:not([inert]) .list-item:has-text("Trust")'],
  ] as const) {
    // Takes the first entry that fits at every step, and reads the screen to which it leads.
    await walk.page.locator(choice).first().tap();
    await walk.read(screen);
  }
  await goBack(walk.page);
}

/** Rows and detail screens on the phone, settings on the tablet. */
async function seeDevices(walk: Walk): Promise<void> {
  const { page, size, read } = walk;
  if (size === 'tablet') {
    for (const { index } of config.devices!) {
      await open(walk, 'device-settings', [index]);
      await goBack(page);
    }
    return;
  }
  await open(walk, 'devicetype-list');
  await page.locator('#devicetype-list .tile').first().tap();
  await page.locator('.device-row').first().waitFor();
  await read('all devices');
  const details = page.locator('.device-row-top > .icon-btn:visible');
  // The count is taken anew in every round, since the list may have been drawn again after coming
  // back.
  for (let index = 0; index < (await details.count()); index++) {
    await bring(details.nth(index));
    await details.nth(index).tap();
    await read(`details ${index}`);
    await page.keyboard.press('Escape');
    await settle(page);
  }
  await goBack(page);
}

test.concurrent.for<[string, Size]>([
  ['en', 'phone'],
  ['de', 'tablet'],
])('no screen shows a key in "%s" on a %s', { timeout: 180_000 }, async ([language, size], { onTestFinished }) => {
  const home = createHome({ isFurnished: true, patience: 100 });
  const shell = await startShell({ home });
  const { page, errors } = await openPage(browser, size, { reducedMotion: 'reduce' });
  // Registered before the first step that may fail, so the page and the shell are closed after a
  // failure too.
  onTestFinished(async () => {
    await page.context().close();
    await shell.close();
  });
  page.setDefaultTimeout(15_000);
  // Must come before `goto`: the script then runs ahead of the app's own code, on the first load
  // and again after the reload.
  await page.addInitScript(catchRoutes);
  await page.goto(shell.url);
  // No accepted agreement is stored, because `start` expects to be asked for it.
  const stored = { system: JSON.stringify(config), language };
  await page.evaluate((entries) => Object.assign(localStorage, entries), stored);
  await page.reload();

  const keysIn = keyFinder(language);
  const found: Record<string, string[]> = {};
  const read = async (screen: string): Promise<void> => {
    await settle(page);
    const keys = await keysIn(page);
    // Screens without a key leave no entry, so an empty record means success. Names must differ,
    // or later keys would replace earlier ones.
    if (keys.length) found[screen] = keys;
  };
  const walk = { page, size, read };
  await start(walk, home);
  await teachIn(walk);
  await seeDevices(walk);
  expect([found, errors]).toEqual([{}, []]);
});
