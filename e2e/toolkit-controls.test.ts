/*
 * Moves the toolkit's controls with a finger or a mouse, then compares where their parts lie on
 * the screen and what they have reported. One gallery is opened for the whole run and shared, so
 * every test begins by opening its own example. `at` turns a selector into a point, the finger
 * goes there, and `reports` reads the control's answers from the page. A drag leaves the finger
 * down, so positions can be measured in the middle of a gesture, and `up` has to end it.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { type Gallery, pointIn } from './browser';
import { useGallery } from './gallery';

const openGallery = useGallery();
let gallery: Gallery;

beforeAll(async () => {
  gallery = await openGallery();
});

/** What the control on the screen has told so far. */
const reports = async (): Promise<unknown[][]> =>
  JSON.parse(`[${(await gallery.page.locator('.gallery-reports').innerText()).trim().replaceAll('] [', '],[')}]`);
/**
 * `x` and `y` are fractions of the element: `at('.track', 1)` lies at its right end, `at('.shade',
 * 0, 1)` on its lower edge.
 */
const at = (selector: string, x?: number, y?: number) => pointIn(gallery.page, selector, x, y);

describe('controls under a finger', () => {
  it('a slider follows the finger off its bar and doesn’t scroll the page', async () => {
    await gallery.open('controls');
    const thumb = await at('.thumb');
    const end = await at('.track', 1);
    await gallery.finger.drag(thumb, { x: thumb.x + 30, y: thumb.y + 10 });
    // Both points lie 10 pixels beyond the end of the track and far below it, so the value has to
    // stop at 100.
    for (const down of [100, 300]) await gallery.finger.move({ x: end.x + 10, y: thumb.y + down });
    await gallery.finger.up();
    const told = (await gallery.page.locator('.gallery-reports').first().innerText()).trim().split(' ');
    expect(told.at(-1)).toBe('[100]');
    // Two moves and the release all end at 100, yet it may be told just twice, not for each event.
    expect(told.filter((value) => value === '[100]')).toHaveLength(2);
    expect(await gallery.page.locator('.gallery').evaluate((page) => page.scrollTop)).toBe(0);
    expect(gallery.errors).toEqual([]);
  });

  it.each(['shade awning', 'shade roller', 'shade blind'])('%s: the edge stays under the finger', async (name) => {
    await gallery.open(name);
    const from = await at('.handle');
    // A quarter of the way down the area, hence the 25 below. The 60 pixels sideways must make no
    // difference.
    const to = { x: from.x + 60, y: (await at('.shading-area', 0, 0.25)).y };
    await gallery.finger.drag(from, to);
    // Measured while the finger is still down; 0 digits allow a difference of less than half a
    // pixel.
    expect((await at('.handle')).y).toBeCloseTo(to.y, 0);
    expect((await at('.shade', 0, 1)).y).toBeCloseTo(to.y, 0);
    await gallery.finger.up();
    expect((await reports()).at(-1)).toEqual([25, true]);
  });

  it.each([
    ['curtain ltr', 0.75],
    ['curtain rtl', 0.25],
  ])('%s: the edge stays under the finger', async (name, x) => {
    await gallery.open(name);
    const to = await at('.shading-area', x);
    await gallery.finger.drag(await at('.handle'), to);
    // The moving edge is the right one for `ltr` and the left one for `rtl`, so 0.75 and 0.25 are
    // mirror images.
    expect((await at('.shade', name.endsWith('ltr') ? 1 : 0)).x).toBeCloseTo(to.x, 0);
    await gallery.finger.up();
    expect(await reports()).toHaveLength(1);
  });

  it('two rails that meet can be parted again', async () => {
    await gallery.open('two rails');
    const [upper, lower] = [await at('.upper .grip'), await at('.lower .grip')];
    // The finger goes 50 pixels past the lower rail, but the upper one has to stop there: both
    // report 20.
    await gallery.finger.drag(upper, { ...upper, y: lower.y + 50 });
    await gallery.finger.up();
    expect((await reports()).at(-1)).toEqual([{ top: 20, bottom: 20, released: true }]);
    const met = await at('.upper .grip');
    // Both grips now lie at one place. A finger going up from there must get the upper rail, which
    // returns to 80 while the lower stays at 20.
    await gallery.finger.drag(met, { ...met, y: upper.y });
    await gallery.finger.up();
    expect((await reports()).at(-1)).toEqual([{ top: 80, bottom: 20, released: true }]);
  });

  it('a colour wheel in a dial takes its own touches and leaves it the others', async () => {
    await gallery.open('dial with colour wheel');
    const top = await at('.color-wheel', 0.5, 0.01);
    // The drag ends 100 pixels above the wheel, and the wheel must still hold the touch and tell
    // the colour of its upper rim.
    await gallery.finger.drag(await at('.color-wheel'), { ...top, y: top.y - 100 });
    await gallery.finger.up();
    expect((await reports()).at(-1)).toEqual(['00FFFF']);
    await gallery.finger.tap(await at('.dial', 0.5, 0.06));
    expect((await reports()).at(-1)).toEqual([50]);
  });

  it('the tilt of slats is set beside their position', async () => {
    await gallery.open('blind full');
    await gallery.finger.tap(await at('.lamella-button'));
    await gallery.finger.tap(await at('.lamella-slider .track', 0.5, 0.15));
    // The page shows `[60] [100]`, which `reports` turns into one list of two reports.
    expect(await reports()).toEqual([[60], [100]]);
  });

  it('a mouse drags like a finger', async () => {
    await gallery.open('slider');
    const { mouse } = gallery.page;
    const [from, to] = [await at('.thumb'), await at('.track', 0.8)];
    await mouse.move(from.x, from.y);
    await mouse.down();
    await mouse.move(to.x, to.y + 200, { steps: 5 });
    await mouse.up();
    const told = await reports();
    expect(told.length).toBeGreaterThan(3);
    // The release tells the last value of the drag once more.
    expect(told.at(-1)).toEqual(told.at(-2));
  });
});
