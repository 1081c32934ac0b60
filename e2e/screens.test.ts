/** Every screen that the menu and the tiles lead to: it opens whole, and the user finds the way back. */
import type { Browser, Locator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { createHome, type Home } from '../simulator/home';
import { launch, openPage, type Size, signIn } from './browser';
import { keyFinder } from './keys';

/** The page that is seen; those below it take no input. */
const TOP = '.page:not([inert])';
const TILES = `${TOP} .tile:not(.filler)`;
const MENU = '.menu-open .menu-item';
/** These lead to tiles of their own. */
const BOARDS = /(menu\/settings|settings\/account)\.png$/;
/** Ends the visit. */
const LOGOUT = /logout\.png$/;

/** In milliseconds. */
const STANDSTILL = 200;

let browser: Browser;

beforeAll(async () => {
  browser = await launch();
  return () => browser.close();
});

/** At the dashboard, as somebody who has used the app before. The cellar's gateway would ask for an update meanwhile. */
async function enter(page: Page, home: Home, url: string, language: string): Promise<void> {
  const system = JSON.stringify(homeConfig(['home', 'upstairs', 'workshop']));
  const records = { system, language, viewedBackupInfo: 'true', eulaAccepted: 'true' };
  await page.goto(url);
  await page.evaluate((stored) => void Object.assign(localStorage, stored), records);
  await page.reload();
  await signIn(page, home);
  await page.locator('#whatsnew .btn').last().tap();
  await page.locator('#whatsnew').waitFor({ state: 'detached' });
}

/** Opens whatever each of the controls leads to, and comes back. `begin` brings the controls into sight. */
async function visit(
  page: Page,
  keysIn: ReturnType<typeof keyFinder>,
  controls: string,
  begin?: () => Promise<void>,
): Promise<string[]> {
  const faults: string[] = [];
  const depth = await pagesOf(page).count();
  await begin?.();
  const all = page.locator(controls);
  await all.first().waitFor();
  const pictures = await all.evaluateAll((found) => found.map((one) => one.querySelector('img')?.src ?? ''));
  for (const [index, picture] of pictures.entries()) {
    if (LOGOUT.test(picture)) continue;
    if (index) await begin?.();
    const control = all.nth(index);
    const name = await control.innerText();
    await tapOn(page, control);
    const isOpen = opened(page, control, depth).first().waitFor({ state: 'attached' });
    await isOpen.catch((error) => Promise.reject(new Error(`"${name}" doesn't open`, { cause: error })));
    await page.waitForFunction(() => !document.querySelector('.settling, .waiting, .page:not([inert]) .spin'));
    const problems = [...(await page.evaluate(problemsOf, TOP)), ...(await keysIn(page))];
    faults.push(...problems.map((problem) => `${name}: ${problem}`));
    if (BOARDS.test(picture)) faults.push(...(await visit(page, keysIn, TILES)));
    await leave(page, depth);
  }
  return faults;
}

/** A finger that stops a moving list means the list: it stands still before the tap. */
async function tapOn(page: Page, control: Locator): Promise<void> {
  await page.locator('.settling').waitFor({ state: 'detached' });
  const hasMoved = await control.evaluate((element) => {
    const { top } = element.getBoundingClientRect();
    element.scrollIntoView({ block: 'nearest' });
    return element.getBoundingClientRect().top !== top;
  });
  if (hasMoved) await page.waitForTimeout(STANDSTILL);
  await control.tap();
}

const pagesOf = (page: Page): Locator => page.locator('.page');
/** A further page, a dialog, or the view beside the tiles of a tablet. */
const opened = (page: Page, control: Locator, depth: number): Locator =>
  pagesOf(page)
    .nth(depth)
    .or(page.locator('.dialog'))
    .or(control.and(page.locator('.active-permanent')));

/** Each page by its own arrow, and a dialog by the back key. */
async function leave(page: Page, depth: number): Promise<void> {
  const dialog = page.locator('.dialog');
  if (await dialog.count()) {
    await page.keyboard.press('Escape');
    await dialog.waitFor({ state: 'detached' });
  }
  for (let count = await pagesOf(page).count(); count > depth; count--) {
    await page.locator(`${TOP} .page-header .nav.left .icon-btn`).tap();
    await pagesOf(page)
      .nth(count - 1)
      .waitFor({ state: 'detached' });
  }
}

/** Runs in the page: what no screen may show. */
function problemsOf(top: string): string[] {
  const screen = document.querySelector<HTMLElement>(top);
  const words = screen?.textContent ?? '';
  const raw = words.match(/\b(undefined|NaN)\b|\[object/g) ?? [];
  const images = [...(screen?.querySelectorAll<HTMLImageElement>('img[src]') ?? [])];
  const missing = images.filter(({ complete, naturalWidth }) => complete && !naturalWidth).map(({ src }) => src);
  const isWide = document.documentElement.scrollWidth > window.innerWidth;
  return [...raw, ...missing, ...(words.trim() ? [] : ['empty']), ...(isWide ? ['wider than the window'] : [])];
}

test.concurrent.each<[Size, string]>([
  ['phone', 'en'],
  ['tablet', 'de'],
])(
  'on a %s every screen opens and can be left (%s)',
  async (size, language) => {
    const home = createHome({ isFurnished: true, patience: 100 });
    const shell = await startShell({ home });
    const { page, errors } = await openPage(browser, size, { reducedMotion: 'reduce' });
    page.on('response', (answer) => answer.status() >= 400 && errors.push(`${answer.status()} ${answer.url()}`));
    try {
      await enter(page, home, shell.url, language);
      const keysIn = keyFinder(language);
      const faults = await visit(page, keysIn, TILES);
      faults.push(...(await visit(page, keysIn, MENU, () => page.locator('.menu-trigger').tap())));
      expect([...faults, ...errors]).toEqual([]);
    } finally {
      await page.context().close();
      await shell.close();
    }
  },
  180_000,
);
