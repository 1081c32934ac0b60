/*
 * Runs the room pages as a user would: opens a screen by name, presses buttons, and compares the
 * stored rooms and the stack of open pages with what should be there. Each test starts with an
 * empty home, a blank start page and the phone layout; the tablet test switches before it opens
 * anything. Time is simulated, so `open` and `choose` move the clock on themselves, and a test has
 * to await them before it looks at the page.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import { emptyHome, press, storedDevice } from '../../devices/testing';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import type { ArgumentsOf, ScreenName } from '../../ui/screen-names';
import '../routes-lists';
import './pages';
import { openBlank } from '../testing';

beforeAll(() => loadTexts());
beforeEach(() => {
  vi.useFakeTimers();
  emptyHome();
  MUI.init();
  MUI.device = 'phone';
  openBlank();
});
afterEach(() => vi.useRealTimers());

const top = (): HTMLElement => MPageHandler.current()!.view;
/**
 * Longer than the 500 ms in which the editor ignores another save; with less, the second press in
 * the first test would do nothing.
 */
const settled = (): Promise<unknown> => vi.advanceTimersByTimeAsync(600);
const open = async <N extends ScreenName>(name: N, ...args: ArgumentsOf<N>): Promise<void> => {
  openScreen(name, ...args);
  // Screens may load their code on demand. That has to be finished before the clock moves, or
  // timers started by the new page would not have run yet.
  await vi.dynamicImportSettled();
  await settled();
};
async function choose(target: Element | null | undefined): Promise<void> {
  press(target);
  await vi.dynamicImportSettled();
  await settled();
}
const enter = (name: string, value: string): void => {
  top().querySelector<HTMLInputElement>(`input[name="${name}"]`)!.value = value;
};
/**
 * Takes the last match in the document, as pages below the top one may hold the same text.
 */
const withText = (selector: string, text: string): Element | undefined =>
  [...document.querySelectorAll(selector)].filter((element) => element.textContent === text).at(-1);
const notices = (): string[] => [...document.querySelectorAll('.noty li')].map((line) => line.textContent ?? '');

describe('the editor', () => {
  it('tells all problems at once and stores nothing', async () => {
    await open('room-create');
    // Breaks three rules: 41 characters are one too many, there is a dot, and no kind is chosen.
    enter('name', `${'x'.repeat(40)}.`);
    await choose(top().querySelector('#btn-save'));
    expect(notices()).toHaveLength(3);
    enter('name', '  ');
    await choose(top().querySelector('#btn-save'));
    expect(notices()[0]).toBe(MUI.text('validation_error_name_required'));
    expect(SystemData.getRooms()).toEqual([]);
  });

  it('stores the trimmed name, and leaves a room its own name', async () => {
    await open('room-create');
    // With its spaces the name has exactly the 40 characters allowed; 38 are stored.
    enter('name', ` ${'x'.repeat(38)} `);
    enter('type', 'office');
    await choose(top().querySelector('#btn-save'));
    const [room] = SystemData.getRooms();
    expect([room?.name, room?.type, MPageHandler.list()]).toEqual(['x'.repeat(38), 'office', ['start']]);
    await open('room-edit', room!.index);
    enter('type', 'garden');
    await choose(top().querySelector('#btn-save'));
    // Comparing the whole record shows that a new kind leaves name and index untouched, and that
    // the room's own name isn't taken for a duplicate.
    expect(SystemData.getRooms()).toEqual([{ ...room, type: 'garden' }]);
  });

  // From the list of rooms a tap leads to the room's devices, and the pencil in their header to
  // the editor. The order list opens the editor directly and needs no pencil.
  it.each([
    ['the list of rooms', 'room-list', 'Attic', '.nav.right .icon-btn'],
    ['their order', 'room-settings', 'Attic', ''],
  ] as const)('returns to %s when the room is deleted, once it is empty', async (_case, screen, name, pencil) => {
    const room = SystemData.addRoom({ name, type: 'other' });
    const device = storedDevice({}, 'Lamp', room.index);
    await open(screen);
    // The text has to match as a whole; where a row holds more than the name, the first row is
    // taken, and there is just one room.
    await choose(withText('.tile, .item', name) ?? top().querySelector('.item'));
    if (pencil) await choose(top().querySelector(pencil));
    expect(MPageHandler.current()?.name).toBe('room-edit');
    await choose(top().querySelector('#btn-dele'));
    expect(document.querySelector('.noty')?.textContent).toBe(MUI.text('t_error_remove_all_dev'));
    SystemData.deleteDevices(({ index }) => index === device.index);
    await choose(top().querySelector('#btn-dele'));
    await choose(document.querySelector('.dialog footer .blue'));
    // From the list of rooms two pages have to close, the editor and the room's devices; from the
    // order list just the editor.
    expect([MPageHandler.list(), SystemData.getRooms()]).toEqual([['start', screen], []]);
    expect(top().textContent).toContain(MUI.text('no_rooms'));
  });
});

it('offers a new room beside the others on tablets, with none of them marked', async () => {
  MUI.device = 'tablet';
  SystemData.addRoom({ name: 'Attic', type: 'other' });
  await open('room-list');
  const marked = () => top().querySelector('.menu-item.active')?.textContent;
  expect(marked()).toBe('Attic');
  await choose(top().querySelector('.nav.right .icon-btn:last-child'));
  expect([marked(), top().querySelector('.stage h2')?.textContent]).toEqual([undefined, MUI.text('room_add')]);
  // The first button is the pencil: it leaves the new room and returns to editing Attic.
  await choose(top().querySelector('.nav.right .icon-btn'));
  expect([marked(), top().querySelector<HTMLInputElement>('input[name=name]')?.value]).toEqual(['Attic', 'Attic']);
});

it('keeps the order that the arrows made', async () => {
  const rooms = ['A', 'B', 'C'].map((name) => SystemData.addRoom({ name, type: 'other' }));
  await open('room-settings');
  // The last arrow in the third row moves C up by one place, which makes the order A, C, B.
  await choose(top().querySelectorAll('.item')[2]?.querySelector('.drag-icon:last-child'));
  await choose(top().querySelector('#save'));
  // Listed by room, not by place: A has 0, B has 2 and C has 1.
  expect(rooms.map(({ index }) => SystemData.getRooms((room) => room.index === index)[0]?.order)).toEqual([0, 2, 1]);
  expect(MPageHandler.list()).toEqual(['start']);
});
