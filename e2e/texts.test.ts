/** Every screen speaks the user's language: no key of the language tables is seen or read out on any of them. */
import type { Browser, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { createHome } from '../simulator/home';
import { readTables, tableOf } from '../tools/texts';
import { launch, SIZES, type Size } from './browser';

let browser: Browser;
beforeAll(async () => {
  browser = await launch();
  return () => browser.close();
});

const config = homeConfig();
/** Routes that take something to open with. */
const ARGUMENTS: Record<string, unknown[][]> = {
  'room-edit': [[1]],
  'add-device': [[1]],
  'device-settings': config.devices!.map(({ index }) => [index]),
};
/** Opened by the start of the app only, which tells them what comes next. */
const AT_START = ['eula'];
/** The themes go by their names. */
const NAMES = ['dark', 'light', 'ovu'];

declare global {
  interface Window {
    routes: Map<string, (...args: unknown[]) => unknown>;
  }
}
/** The app keeps its routes to itself; they are caught when it names the first of them. */
function catchRoutes(): void {
  const { set } = Map.prototype;
  Map.prototype.set = function (key, value) {
    if (key === 'room-list') window.routes = this;
    return set.call(this, key, value);
  };
}

function readableTexts(): string[] {
  const texts: (string | null)[] = [];
  const nodes = document.createTreeWalker(document.body, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  while (nodes.nextNode()) {
    const node = nodes.currentNode;
    if (!(node instanceof Element)) texts.push(node.parentElement?.checkVisibility() ? node.textContent : null);
    else texts.push(...['alt', 'aria-label', 'placeholder', 'title'].map((name) => node.getAttribute(name)));
  }
  return texts.map((text) => text?.trim() ?? '').filter(Boolean);
}

/** Finds words in snake case, and keys of any form that stand where their text should. */
function keyFinder(language: string): (texts: string[]) => string[] {
  const table = tableOf(readTables(), language);
  const worded = new Set([...NAMES, ...Object.values(table).map((text) => text.trim())]);
  const isKey = (text: string): boolean =>
    /(^|\s)[a-z][a-z\d]*(_[a-zA-Z\d]+)+($|[\s:.,])/.test(text) || (Object.hasOwn(table, text) && !worded.has(text));
  return (texts) => texts.filter(isKey);
}

/** Answers have come, and nothing fades or turns any more. */
async function settle(page: Page): Promise<void> {
  await page.waitForTimeout(100);
  await page.waitForFunction(() => !document.querySelector('.overlay-info') && !document.getAnimations().length);
}

async function goBack(page: Page): Promise<void> {
  for (let left = 5; left && (await page.locator('#main > .page, #main .dialog').count()) > 1; left--) {
    await page.keyboard.press('Escape');
    await settle(page);
  }
}

test.each<[string, Size]>([
  ['en', 'phone'],
  ['de', 'tablet'],
])('no screen shows a key in "%s" on a %s', { timeout: 120_000 }, async (language, size) => {
  const home = createHome({ isFurnished: true, patience: 100 });
  const shell = await startShell({ home, app: '/tmp/r8/dist' });
  const context = await browser.newContext({ viewport: SIZES[size], hasTouch: true, isMobile: true });
  const page = await context.newPage();
  page.setDefaultTimeout(15_000);
  await page.addInitScript(catchRoutes);

  const keysIn = keyFinder(language);
  const found: Record<string, string[]> = {};
  let count = 0;
  const read = async (screen: string): Promise<void> => {
    await settle(page);
    const texts = await page.evaluate(readableTexts);
    count++;
    console.log(screen, texts.length, texts.slice(-8).join('|').slice(0, 150));
    await page.screenshot({ path: `/tmp/r8/shots/${language}-${screen.replaceAll(/\W/g, '-')}.png` });
    const keys = keysIn(texts);
    if (keys.length) found[screen] = keys;
  };

  await page.goto(shell.url);
  const stored = { system: JSON.stringify(config), language };
  await page.evaluate((entries) => Object.assign(localStorage, entries), stored);
  await page.reload();
  await read('agreement');
  await page.locator('#vantrelId-eula-accept').tap();
  await read('login');
  const [account] = home.services.accounts;
  await page.fill('input[name=mail]', account!.mail);
  await page.fill('input[name=pswd]', account!.password);
  await page.locator('#login-btn, #vantrelId-loginPage-login').tap();
  await page.locator('#close').waitFor();
  await read('news');
  await page.locator('#close').tap();
  await page.locator('.dialog button').tap();
  await read('dashboard');

  for (const [name, argumentLists] of await page.evaluate(() => [...window.routes.keys()]).then((names) =>
    names.filter((name) => !AT_START.includes(name)).map((name) => [name, ARGUMENTS[name] ?? [[]]] as const),
  )) {
    for (const list of argumentLists) {
      await page.evaluate(([route, args]) => void window.routes.get(route)?.(...args), [name, list] as const);
      await read(`${name} ${list}`);
      await goBack(page);
    }
  }
  await context.close();
  await shell.close();
  expect(found).toEqual({});
});
