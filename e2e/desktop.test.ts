/** What happens to an app on a computer: the computer sleeps, and its disk is full. */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startShell } from '../shell/shell';
import { homeConfig } from '../simulator/config';
import { createHome, type Home } from '../simulator/home';
import { launch, openPage, signIn } from './browser';

/**
 * Starts a furnished home, its shell and a browser for one test, and closes them when that test
 * ends. Pass `documents` to choose the folder that the shell stores in.
 */
async function start(documents?: string): Promise<{ page: Page; home: Home }> {
  const home = createHome({ isFurnished: true });
  const shell = await startShell({ home, documents });
  const browser = await launch();
  onTestFinished(async () => {
    await browser.close();
    await shell.close();
  });
  const { page } = await openPage(browser);
  page.setDefaultTimeout(15_000);
  // Before `goto`, so that the app's timers run on this clock from the start and `fastForward` can
  // move them.
  await page.clock.install();
  await page.goto(shell.url);
  return { page, home };
}

test('after the computer has slept, rows show what has happened meanwhile', async () => {
  const { page, home } = await start();
  const tap = (text: string): Promise<void> => page.getByText(text, { exact: true }).last().tap();
  // Storage belongs to the page's origin, so it can be filled only after the first `goto`; the
  // reload lets the app start with it.
  await page.evaluate(
    (system) => localStorage.setItem('system', system),
    JSON.stringify(homeConfig(['home', 'upstairs', 'workshop'])),
  );
  await page.reload();
  await tap('Accept');
  await signIn(page, home);
  for (const text of ['Close', 'Rooms', 'Living room']) await tap(text);
  const lamp = home.gateways.home.devices[0]!;
  const isOn = (on: boolean) =>
    expect.poll(() => page.getByRole('switch').first().getAttribute('aria-checked')).toBe(String(on));
  // The row must show the old state first, or the later check could pass without any update.
  await isOn(false);
  lamp.set({ switchState: 'on' });
  // Ten minutes pass in one jump, and a timer that came due several times fires just once, as
  // after a real sleep.
  await page.clock.fastForward(600_000);
  await isOn(true);
});

test('the user learns that changes cannot be saved', async () => {
  const documents = await mkdtemp(join(tmpdir(), 'desktop-test-'));
  // Vitest runs these hooks in reverse order, so the shell closes before its folder goes.
  onTestFinished(() => rm(documents, { recursive: true }));
  const { page } = await start(documents);
  const file = join(documents, 'private', 'storage.json');
  // `mkdir` couldn't make a folder on a path where a file still stands.
  await rm(file, { force: true });
  // A file can't take the place of a folder: writing fails as on a full disk.
  await mkdir(join(file, 'x'), { recursive: true });
  await page.evaluate(() => localStorage.setItem('theme', 'dark'));
  await page.getByText("Changes can't be saved at the moment").waitFor();
  await rm(file, { recursive: true });
});
