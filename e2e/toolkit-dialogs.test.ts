/** Dialogs, help and the agreement under a real finger. */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Gallery, pointIn, SIZES } from './browser';
import { useGallery } from './gallery';

/**
 * Unlike a gallery shared by a whole file, this one is opened anew for each test, so no open
 * dialog or earlier answer is carried over.
 */
const openGallery = useGallery();
let gallery: Gallery;

beforeEach(async () => {
  gallery = await openGallery();
});
afterEach(async () => {
  // Checked after every test, so an error in the page fails a test whose own expectations were
  // met.
  expect(gallery.errors).toEqual([]);
  await gallery.page.context().close();
});

/**
 * Touches a point on the screen, not an element: whatever lies on top there gets the touch, as
 * with a real finger.
 */
const tap = async (selector: string): Promise<void> => gallery.finger.tap(await pointIn(gallery.page, selector));
/**
 * Looks once and doesn't wait, so the page must have reached the wanted state before.
 */
const count = (selector: string): Promise<number> => gallery.page.locator(selector).count();
const said = (): Promise<string | null> => gallery.page.locator('.said').textContent();
/**
 * Waits until no dialog is left at all; the empty `then` merely drops the result to fit the type.
 */
const closed = (): Promise<void> => gallery.page.waitForSelector('.dialog', { state: 'detached' }).then(() => {});

async function open(example: string): Promise<void> {
  await gallery.open(example);
  // Each example that is opened this way shows a button first, and that button brings up the
  // dialog.
  await tap('.btn');
  await gallery.page.waitForSelector('.dialog');
}

it('finds an entry, shows the whole list again and answers once', async () => {
  await open('dialog-select');
  // Capitals from the middle of a word: the search has to find "Kitchen" regardless of case and
  // position.
  await gallery.page.fill('.dialog input', 'CHEN');
  await expect.poll(() => gallery.page.locator('.dialog .list-item:visible').allTextContents()).toEqual(['Kitchen']);
  await tap('.dialog .clear');
  await gallery.page.getByText('Garage').waitFor();
  await tap('.dialog .list-item:nth-child(3)');
  await closed();
  // The third entry has the index 2, counted from zero. The comparison is exact, so a second
  // answer behind the semicolon would fail it.
  expect(await said()).toBe('2;');
  expect(await count('#main > .inactive-overlay')).toBe(0);
});

it('leaves the focus in the field that asks for a text', async () => {
  await gallery.open('dialog-input');
  await gallery.page.locator('.btn').tap();
  // Gives the dialog time to finish opening. A focus that is taken away late would be noticed,
  // since the keys go to whatever has the focus then.
  await gallery.page.waitForTimeout(500);
  await gallery.page.keyboard.type('Hall');
  expect(await gallery.page.inputValue('.dialog input')).toContain('Hall');
});

it('scrolls a long list without choosing from it', async () => {
  await open('dialog-select');
  const from = await pointIn(gallery.page, '.dialog .list-item:nth-child(6)');
  await gallery.finger.drag(from, { x: from.x, y: from.y - 150 }, 10);
  await gallery.finger.up();
  expect(await gallery.page.locator('.dialog .list-items').evaluate((list) => list.scrollTop)).toBeGreaterThan(0);
  // The finger went down on an entry and came up again, but a drag must not count as a choice.
  expect(await said()).toBe('');
});

it('opens a long list at its chosen entry', async () => {
  await open('dialog-select-long');
  const chosen = gallery.page.locator('.dialog .list-item.checked');
  await expect.poll(() => chosen.textContent()).toBe('Channel 201');
  // Both boxes are taken together and compared below: the whole row must lie inside the list, not
  // just a part of it.
  const [list, row] = await Promise.all([
    gallery.page.locator('.dialog .list-items').boundingBox(),
    chosen.boundingBox(),
  ]);
  expect(row!.y).toBeGreaterThan(list!.y);
  expect(row!.y + row!.height).toBeLessThan(list!.y + list!.height);
});

it('deletes once, and the request that follows covers the app', async () => {
  await open('dialog-confirm');
  // This touch must leave the dialog open, for its button is needed next.
  await tap('#main > .inactive-overlay');
  // The point is measured once, so the second touch lands on the same spot even if the button is
  // already on its way out.
  const button = await pointIn(gallery.page, '.dialog .btn.blue');
  await gallery.finger.tap(button);
  await gallery.finger.tap(button);
  await closed();
  // The dialog has gone, but the request is still running and keeps the app covered. The overlay's
  // end marks the end of the request.
  expect(await count('#main > .overlay-info .spin')).toBe(1);
  await gallery.page.waitForSelector('.inactive-overlay', { state: 'detached' });
  expect(await said()).toBe('"deleted";');
});

it('opens a choice over a dialog and comes back to it', async () => {
  await open('dialog-view');
  await tap('.dialog .field .select');
  await gallery.page.waitForSelector('.dialog.select');
  // The fourth entry gives the room "3" below, again counted from zero.
  await tap('.dialog.select .list-item:nth-child(4)');
  // The choice has to be gone before the next tap, or the button of the dialog beneath could still
  // be covered.
  await gallery.page.waitForSelector('.dialog.select', { state: 'detached' });
  await tap('.dialog .btn.blue');
  await closed();
  expect(await said()).toBe('{"name":"Evening","room":"3"};');
});

it('closes the help by the button that opened it', async () => {
  // The answer comes from the test, not from the network. The header is needed because the app
  // loads the help from another origin, and the browser would otherwise refuse to hand it over.
  await gallery.page.route('https://help.sim/**', (route) =>
    route.fulfill({ body: '<p>Press twice in TALVORIN OVU</p>', headers: { 'access-control-allow-origin': '*' } }),
  );
  await gallery.open('help');
  await tap('.infy-btn');
  await gallery.page.getByText('Press twice').waitFor();
  await tap('.infy-btn');
  await closed();
  expect(await count('.inactive-overlay')).toBe(0);
});

it('shows the shipped agreement when the web site cannot be reached, and answers before that', async () => {
  // The function given to a promise runs at once, so `fail` is replaced before anybody can call
  // it. The empty one is there for the type checker.
  let fail = (): void => {};
  const asked = new Promise<void>((resolve) => {
    fail = resolve;
  });
  await gallery.page.route('**/www.maker.sim/**', async (route) => {
    // The request hangs here until the test calls `fail`, which makes sure that the agreement is
    // accepted while the web site's answer is still open.
    await asked;
    await route.abort();
  });
  await gallery.open('eula');
  await tap('#vantrelId-eula-accept');
  expect(await said()).toBe('accepted');
  fail();
  // The heading can only come from the text that the app brings along, as the request has been
  // aborted.
  await gallery.page.locator('.eula-text h2').first().waitFor();
  expect(await count('.inactive-overlay')).toBe(0);
});

describe('on a small phone', () => {
  // The distance from the lower edge of the last match to that of the scrolling area. With the
  // area ending at 500, a field ending at 480 gives 20 and is in view; one ending at 530 gives -30
  // and is cut off.
  const gap = (selector: string): Promise<number> =>
    gallery.page.locator('.dialog').evaluate((dialog, wanted) => {
      const edge = dialog.querySelector('.list-items, .dialog-body')!.getBoundingClientRect().bottom;
      return edge - [...dialog.querySelectorAll(wanted)].at(-1)!.getBoundingClientRect().bottom;
    }, selector);

  // Runs after the outer `beforeEach`, which has opened the gallery by then, and before any dialog
  // is laid out.
  beforeEach(() => gallery.page.setViewportSize(SIZES.small));

  it('shows what an option opens below itself', async () => {
    await open('picker-range');
    await tap('.hysteresis-field .switch');
    await expect.poll(() => gap('.hysteresis-field .field')).toBeGreaterThanOrEqual(0);
  });

  it('shows what a choice opens below itself', async () => {
    // Replaces the size set above by a still lower window.
    await gallery.page.setViewportSize({ width: 360, height: 460 });
    await open('dialog-view');
    await tap('.dialog .field .select');
    // A tap on a list that is still moving might only stop it, so the list has to come to rest
    // first.
    await gallery.page.locator('.settling').waitFor({ state: 'detached' });
    await gallery.page.locator('.dialog.select .list-item', { hasText: 'Garden' }).tap();
    await gallery.page.waitForSelector('.dialog.select', { state: 'detached' });
    await expect.poll(() => gap('.field:has([name=bed])')).toBeGreaterThanOrEqual(0);
  });

  it('shows a field with the whole list that it opens', async () => {
    await open('picker-option');
    await tap('.dialog .select');
    const isWhole = (): Promise<boolean> =>
      gallery.page.locator('.dialog').evaluate((dialog) => {
        const parts = ['.dialog-body', '.select', '.dropdown:not([hidden])'];
        // The order matches that of `parts`. The top of the field and the bottom of its list must
        // both lie within the body, so neither may be scrolled out of sight for the other.
        const [body, field, list] = parts.map((part) => dialog.querySelector(part)!.getBoundingClientRect());
        return field!.top >= body!.top && list!.bottom <= body!.bottom;
      });
    await expect.poll(isWhole).toBe(true);
  });

  it('shows that a list goes on', async () => {
    await open('dialog-select-long');
    const cuts = await gallery.page.locator('.dialog .list-items').evaluate((list) => {
      const edge = list.getBoundingClientRect().bottom;
      const rows = [...list.querySelectorAll('.list-item')].map((row) => row.getBoundingClientRect());
      // Counts rows that the edge cuts visibly: more than 20 pixels show and more than 10 are
      // hidden. With the edge at 500, a row from 470 to 520 counts, one from 490 to 540 doesn't.
      return rows.filter(({ top, bottom }) => top + 20 < edge && bottom - 10 > edge).length;
    });
    // Rows lie below one another, so one at most can be cut; none would make the list look as if
    // it ended there.
    expect(cuts).toBe(1);
  });
});
