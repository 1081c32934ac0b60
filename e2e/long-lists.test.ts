/** Long lists are drawn in portions, and what the user sees stays where it is. */
import type { Browser, Locator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { launch } from './browser';
import { type App, openApp } from './large-home';

/**
 * Also the number in the last lamp's name. `openApp` deals the lamps out to six rooms, which makes
 * 50 in each.
 */
const DEVICES = 300;

let browser: Browser;
/**
 * Both tests share this one page, which is never reloaded. So each ends with two steps back to the
 * dashboard, and the styles added by the first still apply in the second.
 */
let app: App;
beforeAll(async () => {
  browser = await launch();
  app = await openApp(browser, DEVICES);
  return async () => {
    await app.close();
    await browser.close();
  };
}, 60_000);

/**
 * Skips pages that are inert, whose rows and buttons would match as well.
 */
const top = (page: Page, selector: string): Locator => page.locator(`.page:not([inert]) ${selector}`);

/** Where the row of that name is; without a name, the first one that is seen. */
const place = (page: Page, name?: string): Promise<{ name: string; y: number }> =>
  top(page, '.device-list').evaluate((list, wanted) => {
    // Without a name, the first row counts whose top isn't cut off by the list's edge. Only rows
    // in the document can be found; if none fits, the name is empty.
    const edge = list.getBoundingClientRect().top;
    const rows = [...list.querySelectorAll('.device-row')].map((row) => ({
      name: row.querySelector('.device-row-title')?.textContent ?? '',
      y: Math.round(row.getBoundingClientRect().top),
    }));
    return rows.find((row) => (wanted ? row.name === wanted : row.y >= edge)) ?? { name: '', y: 0 };
  }, name);
const scroll = (page: Page, by: number): Promise<void> =>
  top(page, '.device-list').evaluate(
    (list, pixels) =>
      new Promise((resolve) => {
        // The browser stops at either end, so a huge number simply leads to the last row.
        list.scrollTop += pixels;
        // Until the rows around have been drawn.
        setTimeout(resolve, 300);
      }),
    by,
  );

test('the end can be reached at once, and nothing jumps on the way back', async () => {
  const { page } = app;
  // As in browsers that don't hold on to what is seen by themselves.
  await page.evaluate(() => {
    const { supports } = CSS;
    // Changes just the answer to scripts that ask for this property by name; the style below turns
    // the behaviour itself off.
    CSS.supports = (...args: string[]) => args[0] !== 'overflow-anchor' && supports.apply(CSS, args as [string]);
  });
  // Rows of different heights, which nobody can foresee.
  const uneven = '.portion:nth-child(even) > .device-row { min-height: 130px }';
  await page.addStyleTag({ content: `.device-list { overflow-anchor: none } ${uneven}` });
  await top(page, '.tile').nth(1).tap();
  await page.locator('#devicetype-list .tile').first().tap();
  await top(page, '.device-row').first().waitFor();
  await page.locator('.settling').waitFor({ state: 'detached' });
  expect(await top(page, '.device-row').count()).toBeLessThan(100);

  await scroll(page, 1_000_000);
  await top(page, '.device-row').getByText(`Lamp ${DEVICES}`).waitFor();
  for (let step = 0; step < 12; step++) {
    const { name, y } = await place(page);
    await scroll(page, -400);
    // Scrolling up by 400 moves a row down by 400: one at 200 must now be at 600. Had rows drawn
    // above it turned out 30 taller than allowed for, it would be at 630.
    expect(await place(page, name)).toEqual({ name, y: y + 400 });
  }
  for (const _ of [1, 2]) await top(page, '.nav.left .icon-btn').tap();
});

test('the user comes back to the same row', async () => {
  const { page } = app;
  await top(page, '.tile').first().tap();
  await page.locator('#room-list .tile').first().tap();
  await top(page, '.device-row').first().waitFor();
  await scroll(page, 3000);
  const before = await place(page);
  await top(page, '.nav.right .icon-btn').tap();
  await page.locator('#room-edit').waitFor();
  await page.locator('.settling').waitFor({ state: 'detached' });
  await top(page, '.nav.left .icon-btn').tap();
  // Until the edit page is gone, the list may not be the top page yet.
  await page.locator('#room-edit').waitFor({ state: 'detached' });
  expect(await place(page)).toEqual(before);
  for (const _ of [1, 2]) await top(page, '.nav.left .icon-btn').tap();
});
