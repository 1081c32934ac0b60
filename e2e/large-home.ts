/** The app in a home of any size, signed in and on its dashboard. */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, CDPSession, Page } from 'playwright-core';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { SimulatedDevice } from '../simulator/gateway/device';
import { createHome, type Home } from '../simulator/home';
import { CFG } from '../www/script/core/config';
import { openPage } from './browser';

export interface App {
  page: Page;
  client: CDPSession;
  home: Home;
  lamps: SimulatedDevice[];
  close(): Promise<void>;
}

/** Every third lamp can be dimmed. */
const lampData = (index: number) => ({
  type: 'IT',
  data: index % 3 ? 'switch' : 'dimmer',
  address: `${(0x1a00000 + index).toString(16).toUpperCase()}.0`,
});

export async function openApp(browser: Browser, count: number): Promise<App> {
  const lamps = Array.from({ length: count }, (_, index) => lampData(index));
  const devices = lamps.map((lamp, index) => ({
    index: index + 1,
    name: `Lamp ${index + 1}`,
    room: (index % 6) + 1,
    order: index,
    info: { sys: 'uxa', gateway: 1, ...lamp },
  }));
  const documents = await mkdtemp(join(tmpdir(), 'bench-'));
  const stored = {
    system: JSON.stringify({ ...homeConfig(['home']), devices }),
    accountAuth: `Basic ${btoa('home@example.com:home')}`,
    eulaAccepted: 'true',
    whatsnew: CFG.version.replaceAll('.', ''),
  };
  await mkdir(join(documents, 'private'));
  await writeFile(join(documents, 'private', 'storage.json'), JSON.stringify({ ...stored, confirmedAlarmHint: '-1' }));
  const home = createHome({ isFurnished: true });
  const shell = await startShell({ documents, home });
  const { page } = await openPage(browser);
  await page.addInitScript(prepare);
  await page.goto(shell.url);
  await usableAfter(page);
  const client = await page.context().newCDPSession(page);
  // In time of the page's own thread: other programs on the computer don't count.
  await client.send('Performance.enable', { timeDomain: 'threadTicks' });
  return {
    page,
    client,
    home,
    lamps: lamps.map((lamp) => new SimulatedDevice({ ...lamp, sid: '' }, {}, () => ({}))),
    async close() {
      await page.context().close();
      await shell.close();
      await rm(documents, { recursive: true, force: true });
    },
  };
}

/** Runs in the page before the app: a note of when the dashboard can be used. */
function prepare(): void {
  // tsx notes the names of functions with a helper that pages don't have.
  Reflect.set(window, '__name', (value: unknown) => value);
  const watch = new MutationObserver(() => {
    if (!document.querySelector('#dashboard .tile')) return;
    watch.disconnect();
    requestAnimationFrame(() => setTimeout(() => Reflect.set(window, 'usable', performance.now())));
  });
  watch.observe(document, { childList: true, subtree: true });
}

export const usableAfter = async (page: Page): Promise<number> =>
  (await page.waitForFunction(() => Reflect.get(window, 'usable') as number)).jsonValue();
