/*
 * Drives the add-device page as a user would: it opens the page over a root page, taps rows, types
 * into the search and reads the resulting DOM. Time is faked, so nothing moves on until a helper
 * advances it. The gateway's answer comes from `info`, and two catalog screens are replaced by
 * small views that write to `log` how they end. Both are reset before each test, together with the
 * document.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import type { Done, GatewayObject } from '../../core/gateway';
import { type ViewClass, views } from '../../core/registry';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { emptyHome, press, storedDevice } from '../testing';
import '../index';
import { openAddDevice } from './page';

/**
 * Order matters: destroy() runs the hook first and then ends the scope, which gives 'destroyed',
 * 'ended'.
 */
const log: string[] = [];
class Learn extends View {
  constructor(
    _room: number,
    readonly item: { text: string },
  ) {
    super();
    this.scope.onEnd(() => log.push('ended'));
  }
  render(container: HTMLElement): void {
    container.append(`${this.constructor.name} teaches ${this.item.text}`);
  }
  override onDestroy = (): void => void log.push('destroyed');
}
/**
 * The class names count: they are the keys under which the mocked load finds the screens, and
 * render prints them, so a test can tell which screen was opened.
 */
class MAddKnGaposaDeviceView extends Learn {}
class MAddDyDeviceView extends Learn {}
class Below extends View {
  render(): void {}
}

/**
 * The gateway's reply to any request; null makes it answer with an error. It is read when the
 * request is made, so a test has to set it before it opens the page.
 */
let info: object | null;
/**
 * The async variant also lets promises settle between timers, which the page's chain of awaits
 * needs.
 */
const passed = (milliseconds = 300) => vi.advanceTimersByTimeAsync(milliseconds);

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  // Taken before the spy is set: a fallback to views.load would call the mock again without end.
  const { load } = views;
  const screens: Record<string, ViewClass> = { MAddKnGaposaDeviceView, MAddDyDeviceView };
  vi.spyOn(views, 'load').mockImplementation(async (name) => screens[name] ?? load(name));
  vi.useFakeTimers();
  // Emptied in place, since the views push into this same array.
  log.length = 0;
  info = {};
  vi.spyOn(MGateway, 'getUXA').mockReturnValue({
    _executeRequest: (_target: string, _params: unknown, _options: unknown, done: Done) =>
      info ? done(null, info) : done({ code: 'FFFFFF', msg: '', message: '' }),
  } as unknown as GatewayObject);
  document.body.replaceChildren();
  MUI.init();
  new MViewPage({ id: 'below', view: new Below(), asRoot: true });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * With a single gateway no question comes up, so the default 300 ms are enough although the dialog
 * would take 500.
 */
async function opened(hwv: string, category?: string): Promise<void> {
  emptyHome({ hwv });
  openAddDevice(3, category);
  await passed();
}
/**
 * Steps that were left stay in the document but are inert, so their items have to be kept out.
 * Tabs are taken from anywhere, unless something hidden holds them.
 */
const rows = (): HTMLElement[] =>
  [...document.querySelectorAll<HTMLElement>('.step:not([inert]) .list-item, .tab')].filter(
    (row) => !row.closest('[hidden]'),
  );
const texts = (): string[] => rows().flatMap((row) => (row.matches('.tab') ? [] : [row.textContent ?? '']));
async function tapOn(name: string): Promise<void> {
  press(rows().find(({ textContent }) => textContent === name) ?? expect.fail(`no "${name}" in ${texts()}`));
  await passed();
}
/**
 * Setting the value by script fires no event, so the input event is sent by hand.
 */
async function search(term: string): Promise<void> {
  const field = document.querySelector<HTMLInputElement>('input[name=device-search]')!;
  field.value = term;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  await passed();
}
const page = (): string => document.querySelector('#add-device main')?.textContent ?? '';
const wayOut = () => document.querySelector('#add-device header .icon-btn')?.getAttribute('aria-label');
/**
 * A missing element gives true as well; false means that it is there and hidden.
 */
const isShown = (selector: string): boolean => !document.querySelector<HTMLElement>(selector)?.hidden;

describe('the list of QR codes', () => {
  // C3 keeps Homematic IP alone, EA lacks only opus, E2 lacks only Homematic IP, and C1 has all
  // three.
  it.each([
    ['C3', ['Homematic IP']],
    ['EA', ['eltako', 'Homematic IP']],
    ['E2', ['eltako', 'opus']],
    ['C1', ['eltako', 'opus', 'Homematic IP']],
  ])('of a gateway %s is %j', async (hwv, manufacturers) => {
    await opened(hwv);
    await tapOn('QR Code');
    expect(texts()).toEqual(manufacturers);
  });
});

describe('the search', () => {
  // Lower case, a trailing space and an unfinished word must all still find the product.
  it.each([
    ['C1', 'gaposa 434 ', 'Gaposa 434MHz', 'MAddKnGaposaDeviceView'],
    ['C1', 'nobily pr', 'Nobily PR Motor', 'MAddDyDeviceView'],
  ])('%s: "%s" finds "%s"', async (hwv, term, name, screen) => {
    await opened(hwv);
    await search(term);
    await tapOn(name);
    expect(page()).toContain(`${screen} teaches ${name}`);
  });

  it('says when nothing is found, and gives the browsed lists back as they were left', async () => {
    await opened('C1');
    const categories = texts();
    await search('no such thing');
    expect([texts(), page()]).toEqual([[], expect.stringContaining('No elements found')]);
    await search('');
    expect(texts()).toEqual(categories);
    await search('gaposa');
    // Changing tabs ends the search: the field is empty afterwards and the full list is back.
    for (const tab of ['QR Code', 'Device type']) await tapOn(tab);
    expect([texts(), document.querySelector<HTMLInputElement>('input[name=device-search]')?.value]).toEqual([
      categories,
      '',
    ]);
  });
});

describe('browsing', () => {
  it('answers one tap on a list until the user comes back to it', async () => {
    await opened('C1');
    const row = rows().find(({ textContent }) => textContent === 'Blind')!;
    // Both taps come before any timer or promise can run, so only fireCallbackOnce can stop the
    // second; if it counted, there would be one step more.
    for (const _ of [1, 2]) press(row);
    await passed();
    expect(document.querySelectorAll('.step')).toHaveLength(3);
    expect(isShown('.tab-view')).toBe(false);
    expect(wayOut()).toBe('Close');
    press(document.querySelector('.back-btn-main'));
    await passed();
    expect(isShown('.tab-view')).toBe(true);
    expect(wayOut()).toBe('Back');
    await tapOn('Blind');
    expect(texts()).toContain('Somfy RTS');
  });

  it('begins with the cameras where one was asked for', async () => {
    await opened('C1', 'cam');
    expect(texts()).toContain('Doorbird');
  });

  it('says what was chosen on each step, also those that a learn screen adds', async () => {
    await opened('C1', 'cam');
    const caption = () => document.querySelector('.add-device-caption')!.textContent;
    await tapOn('Dahua');
    // This is a real learn screen, loaded on demand; the failing callback makes waitFor try again
    // until the button is there.
    const next = await vi.waitFor(() => document.querySelector('#next-btn') ?? expect.fail('no way on'));
    expect(caption()).toBe('Dahua');
    press(next);
    await passed();
    // The learn screen added this step itself, so Road has no caption for it and falls back to the
    // last one pushed.
    expect(caption()).toBe('Dahua');
    // The first way back leaves the added step, the second the learn screen.
    for (const _ of [1, 2]) {
      press(document.querySelector('.back-btn-main'));
      await passed();
    }
    expect(caption()).not.toBe('Dahua');
  });

  it('offers code devices on a gateway without a catalog', async () => {
    await opened('E1');
    expect(texts()).toEqual(['Other device (IR/RF)']);
  });

  it('keeps the list where a product has no screen yet', async () => {
    await opened('E1');
    // Set after the page has opened, so that the one undefined goes to the tapped item: learnView
    // then gives null and the list stays.
    vi.spyOn(views, 'load').mockResolvedValueOnce(undefined);
    await tapOn('Other device (IR/RF)');
    expect(document.querySelector('.noty')?.textContent).toBe('not implemented yet');
    expect(texts()).toHaveLength(1);
  });
});

describe('the gateway', () => {
  it.each([
    [null, 'Failed to retrieve'],
    [{ locked: true }, 'Gateway is locked'],
  ])('that answers %j teaches nothing in', async (answer, reason) => {
    info = answer;
    await opened('C1');
    expect(page()).toContain(reason);
    expect(document.querySelector('.tab-view')).toBeNull();
  });

  it('is asked for where there are several, as long as the page is open', async () => {
    await opened('C1');
    MPageHandler.back();
    SystemData.addGateway('Attic', { sys: 'uxa', hwv: 'C3' });
    await passed();
    openAddDevice(3);
    // One millisecond short of DIALOG_DELAY.
    await passed(499);
    expect(document.querySelector('.dialog')).toBeNull();
    await passed(1);
    expect(document.querySelector('.dialog')?.textContent).toContain('Attic');
    // A touch beside the dialog picks no gateway, and the page closes.
    const overlay = document.querySelector('.inactive-overlay')!;
    for (const type of ['touchstart', 'touchend']) overlay.dispatchEvent(new Event(type, { bubbles: true }));
    await passed();
    expect(MPageHandler.list()).toEqual(['below']);

    openAddDevice(3);
    await passed(100);
    // The page above covers the question. It is put off at 500 and 1000 ms, and the check at 1500
    // finds the screen on top again, within the 500 ms allowed after going back.
    new MViewPage({ id: 'above', view: new Below() });
    await passed(1000);
    expect(document.querySelector('.dialog')).toBeNull();
    MPageHandler.back();
    await passed(500);
    expect(document.querySelector('.dialog')).not.toBeNull();
    MPageHandler.back();
    await passed();

    // Leaving after 100 ms ends the scope that owns the timer, so the question never appears.
    openAddDevice(3);
    await passed(100);
    MPageHandler.back();
    await passed(1000);
    expect(document.querySelector('.dialog')).toBeNull();
  });
});

describe('a learn screen', () => {
  // Runs after the outer beforeEach, so the log is already empty when the learn screen is made.
  beforeEach(async () => {
    await opened('C1');
    await search('gaposa 434');
    await tapOn('Gaposa 434MHz');
  });

  it('that was found by the search is told when the user leaves', async () => {
    MPageHandler.back();
    await passed();
    expect(log).toEqual(['destroyed', 'ended']);
  });

  it('ends quietly after a success, and the new device’s settings follow', async () => {
    MEvents.trigger(MEvents.DEVICE_ADDED, storedDevice({ type: 'KN', data: 'blind' }, 'New blind').index);
    await vi.waitFor(() =>
      expect(document.querySelector<HTMLInputElement>('input[name=name]')?.value).toBe('New blind'),
    );
    await passed();
    // The hook stays silent because the user did not break anything off; only the scope ends.
    expect(log).toEqual(['ended']);
    expect(isShown('.back-btn-main')).toBe(false);
    expect(document.querySelector<HTMLElement>('#add-device header .nav.left')?.style.visibility).toBe('hidden');
  });

  it('that stored several devices closes the page', async () => {
    // Without a device index there are no single settings to show.
    MEvents.trigger(MEvents.DEVICE_ADDED);
    await passed();
    expect(MPageHandler.list()).toEqual(['below']);
  });
});
