/** A real browser with a real finger, for the tests of what only a browser can show. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, type BrowserContextOptions, chromium, type Locator, type Page } from 'playwright-core';
import { createServer } from 'vite';
import type { Home } from '../simulator/home';
import { findChromium } from '../tools/chromium.mjs';

export const SIZES = {
  phone: { width: 390, height: 844 },
  small: { width: 360, height: 640 },
  tablet: { width: 1180, height: 820 },
} as const;
export type Size = keyof typeof SIZES;

export async function launch(): Promise<Browser> {
  const executablePath = findChromium();
  if (!executablePath) throw new Error('no Chromium found on PATH');
  // Answered by the launcher, a signal would leave the test's process running for good. The browser ends with it anyway.
  const signals = { handleSIGINT: false, handleSIGTERM: false, handleSIGHUP: false };
  return chromium.launch({ executablePath, args: ['--no-sandbox'], ...signals });
}

/** An empty page on a touch screen, and the errors that it will throw. */
export async function openPage(
  browser: Browser,
  size: Size = 'phone',
  options: BrowserContextOptions = {},
): Promise<{ page: Page; errors: string[] }> {
  const context = await browser.newContext({ viewport: SIZES[size], hasTouch: true, isMobile: true, ...options });
  const page = await context.newPage();
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(String(error.stack)));
  return { page, errors };
}

/** On the app's login screen, as one of the simulated account service's users. */
export async function signIn(page: Page, home: Home): Promise<void> {
  const [account] = home.services.accounts;
  await page.fill('input[name=mail]', account!.mail);
  await page.fill('input[name=pswd]', account!.password);
  await page.locator('#login-btn, #vantrelId-loginPage-login').tap();
}

/** The app's sources, served on a free port. Nothing reloads while a test runs. */
export async function serve(): Promise<{ url: string; close(): Promise<void> }> {
  const cacheDir = mkdtempSync(join(tmpdir(), 'vite-'));
  const server = await createServer({
    root: fileURLToPath(new URL('../www/app', import.meta.url)),
    configFile: fileURLToPath(new URL('../vite.config.ts', import.meta.url)),
    envDir: false,
    cacheDir,
    logLevel: 'error',
    optimizeDeps: { include: ['dompurify', 'hls.js', 'js-md5'], noDiscovery: true },
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
  });
  await server.listen();
  return {
    url: server.resolvedUrls?.local[0] ?? '',
    close: async () => {
      await server.close();
      rmSync(cacheDir, { recursive: true, force: true });
    },
  };
}

export interface Point {
  x: number;
  y: number;
}

/** One finger on the glass: `down`, any number of `move`, `up`. Coordinates are those of the page. */
export class Finger {
  constructor(private readonly page: Page) {}
  private client?: Promise<{ send(name: string, args: object): Promise<unknown> }>;

  private async send(type: string, ...touchPoints: Point[]): Promise<void> {
    this.client ??= this.page.context().newCDPSession(this.page) as unknown as typeof this.client;
    await (await this.client)?.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  down = (point: Point): Promise<void> => this.send('touchStart', point);
  move = (point: Point): Promise<void> => this.send('touchMove', point);
  up = (): Promise<void> => this.send('touchEnd');

  async tap(point: Point): Promise<void> {
    await this.down(point);
    await this.up();
  }
  /** Moves in a few steps, as a finger does, and stays down. */
  async drag(from: Point, to: Point, steps = 4): Promise<void> {
    await this.down(from);
    for (let step = 1; step <= steps; step++) {
      const part = step / steps;
      await this.move({ x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part });
    }
  }
}

/** The middle of an element, or a place in it given in parts of its size, once the screen takes a finger. */
export async function pointIn(page: Page, selector: string, x = 0.5, y = 0.5): Promise<Point> {
  await page.locator('.settling').waitFor({ state: 'detached' });
  const box = await page.locator(selector).first().boundingBox();
  if (!box) throw new Error(`${selector} is not on the screen`);
  return { x: box.x + box.width * x, y: box.y + box.height * y };
}

/** Brings an element to the middle of the screen. A finger that comes at once would only stop the list, so it waits. */
export async function bring(element: Locator): Promise<void> {
  await element.evaluate((found) => found.scrollIntoView({ block: 'center' }));
  await element.page().waitForTimeout(200);
}

/** A quick finger leaves a list running, and the next touch would only stop it. */
export const standstill = (list: Locator): Promise<void> =>
  list.evaluate(async (element) => {
    let [place, since] = [element.scrollTop, performance.now()];
    while (performance.now() - since < 200) {
      await new Promise(requestAnimationFrame);
      if (element.scrollTop !== place) [place, since] = [element.scrollTop, performance.now()];
    }
  });

export interface Gallery {
  page: Page;
  finger: Finger;
  /** Errors that the page threw or logged so far. */
  errors: string[];
  /** Opens one example, or all of a group by the group's name. */
  open(example: string, theme?: 'light' | 'dark' | 'ovu'): Promise<void>;
}

/** The development gallery on a screen of the given size. */
export async function openGallery(browser: Browser, url: string, size: Size = 'phone'): Promise<Gallery> {
  const { page, errors } = await openPage(browser, size);
  page.on('response', (response) => response.status() >= 500 && errors.push(`${response.status()} ${response.url()}`));
  const open = async (example: string, theme = 'light'): Promise<void> => {
    const query = new URLSearchParams({ example, theme });
    await page.goto(`${url}gallery.html?${query}`);
    await page.waitForSelector('#main[data-ready]', { timeout: 15_000 }).catch((error) => {
      throw new Error(`"${example}" didn't open`, { cause: errors.length ? errors : error });
    });
  };
  return { page, finger: new Finger(page), errors, open };
}
