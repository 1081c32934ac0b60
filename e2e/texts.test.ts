/** Every screen speaks the user's language: no key of the language tables is seen on any of them. */
import type { Browser, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { createHome } from '../simulator/home';
import { readTables, tableOf } from '../tools/texts';
import { launch, SIZES } from './browser';

let browser: Browser;
beforeAll(async () => {
  browser = await launch();
  return () => browser.close();
});

/** What the routes that can't do without are opened with. */
const ARGUMENTS: Record<string, unknown[]> = { 'add-device': [1], 'room-edit': [1], 'device-settings': [1] };

type Routes = Map<string, (...args: unknown[]) => unknown>;
declare global {
  interface Window {
    routes: Routes;
  }
}
/** The app keeps its routes to itself: they are caught when the first screen is added. */
function catchRoutes(): void {
  const { set } = Map.prototype;
  Map.prototype.set = function (key, value) {
    if (key === 'room-list') window.routes = this as Routes;
    return set.call(this, key, value);
  };
}

/** All that is read or read out, piece by piece. */
function visibleTexts(): string[] {
  const texts: string[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (node instanceof Element) {
      for (const name of ['alt', 'aria-label', 'placeholder', 'title']) texts.push(node.getAttribute(name) ?? '');
    } else if (node.parentElement?.checkVisibility()) {
      texts.push(node.textContent ?? '');
    }
  }
  return texts.map((text) => text.trim()).filter(Boolean);
}

function rawKeys(texts: string[], language: string): string[] {
  const table = tableOf(readTables(), language);
  const worded = new Set(Object.values(table).map((text) => text.trim()));
  return texts.filter(
    (text) => /(^|\s)[a-z][a-z\d]*(_[a-zA-Z\d]+)+($|[\s:.])/.test(text) || (Object.hasOwn(table, text) && !worded.has(text)),
  );
}

test.each(['en', 'de'])('no screen shows a key in "%s"', async (language) => {
  const home = createHome({ isFurnished: true, patience: 100 });
  const shell = await startShell({ home, app: '/tmp/r8/dist' });
  const context = await browser.newContext({ viewport: SIZES.phone, hasTouch: true, isMobile: true });
  const page: Page = await context.newPage();
  page.setDefaultTimeout(15_000);
  await page.addInitScript(catchRoutes);
  const found: Record<string, string[]> = {};
  const read = async (name: string): Promise<void> => {
    await page.waitForTimeout(700);
    await page.waitForFunction(() => !document.querySelector('.overlay-info'));
    const texts = await page.evaluate(visibleTexts);
    console.log(name, texts.length, texts.join('|').slice(0, 150));
    await page.screenshot({ path: `/tmp/r8/shots/${language}-${name.replaceAll(/\W/g, '-')}.png` });
    const keys = rawKeys(texts, language);
    if (keys.length) found[name] = keys;
  };

  await page.goto(shell.url);
  await page.evaluate(
    ([system, chosen]) => {
      localStorage.setItem('system', system!);
      localStorage.setItem('language', chosen!);
    },
    [JSON.stringify(homeConfig()), language],
  );
  await page.reload();
  await read('eula');
  await page.locator('#vantrelId-eula-accept').tap();
  await read('login');
  const [account] = home.services.accounts;
  await page.fill('input[name=mail]', account!.mail);
  await page.fill('input[name=pswd]', account!.password);
  await page.locator('#login-btn').tap();
  await read('whatsnew');
  await page.locator('#close').tap();
  await read('hint');
  await page.locator('.dialog button').last().tap();
  await read('dashboard');

  const names = await page.evaluate(() => [...window.routes.keys()]);
  console.log(names.join(' '));
  for (const name of names) {
    await page.evaluate(([route, args]) => void window.routes.get(route as string)?.(...(args as unknown[])), [
      name,
      ARGUMENTS[name] ?? [],
    ] as const);
    await read(name);
    await page.keyboard.press('Escape');
    await page.waitForTimeout(400);
  }
  await context.close();
  await shell.close();
  expect(found).toEqual({});
});
