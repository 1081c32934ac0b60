/*
 * Runs the settings screen for favourites in a real page and compares what is listed with what the
 * records keep. Presses go through the DOM, and fake timers are moved on after each, so dialogs
 * and redraws have finished before the next step. The tests rely on two different moments of
 * saving: a mark is stored as soon as its dialog is confirmed, an order only with the save button.
 * For action scenes the gateway is replaced by spies that answer late, with or without an error.
 */
import { afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import { views } from '../../core/registry';
import { emptyHome, press, storedDevice } from '../../devices/testing';
import { MActionHandler } from '../../services/actions';
import { MGateway } from '../../services/gateway';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { openBlank } from '../testing';
import { MFavoriteSettingsView } from './favorites';

beforeAll(() => loadTexts());
beforeEach(() => {
  vi.useFakeTimers();
  emptyHome({ hwv: 'EA' });
  MUI.init();
  openBlank('settings');
});
afterEach(() => vi.useRealTimers());

/**
 * Presses one match and lets 600 ms of fake time pass, so that what the press has started is done
 * when the promise resolves. Without a place it takes the first match.
 */
const choose = async (selector: string, place = 0): Promise<void> => {
  press([...document.querySelectorAll(selector)].at(place));
  await vi.advanceTimersByTimeAsync(600);
};
const items = (): (string | null)[] => [...document.querySelectorAll('.item .text')].map((item) => item.textContent);

it('marks at once, and keeps the order only when it is saved', async () => {
  const room = SystemData.addRoom({ name: 'Attic', type: 'other' });
  // The room is there to show up in the text: the device is listed as 'Lamp (Attic)', while those
  // without a room show their bare name.
  const lamp = storedDevice({ _isFav: true, _favOrder: 0 }, 'Lamp', room.index);
  const fan = storedDevice({}, 'Fan');
  const plug = storedDevice({}, 'Plug');
  const add = async (): Promise<void> => {
    await choose('#add-device');
    await choose('.dialog .list-item');
    await choose('.dialog footer .blue');
  };
  new MViewPage({ id: 'favorites', view: new MFavoriteSettingsView() });
  await add();
  // The new favourite is marked in its record already, yet has no place there. In the list it
  // stands behind the one that has place 0.
  expect([items(), fan.info._isFav, fan.info._favOrder]).toEqual([['Lamp (Attic)', 'Fan'], true, undefined]);
  await choose('.item .drag-icon');
  await add();
  // The changed order survives the redraw after adding, although nothing of it is stored yet, and
  // the newcomer goes to the end.
  expect(items()).toEqual(['Fan', 'Lamp (Attic)', 'Plug']);
  await choose('#save');
  // Read in the order lamp, fan, plug: the list Fan, Lamp, Plug gives them the places 1, 0 and 2.
  expect([lamp, fan, plug].map(({ index }) => SystemData.getDevice(index)?.info._favOrder)).toEqual([1, 0, 2]);
  expect(MPageHandler.current()?.name).toBe('settings');
});

it.each([
  ['told by the gateway', null],
  ['of a gateway that is silent', 'silent'],
])('keeps the places of action scenes %s', async (_case, error) => {
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(views, 'has').mockReturnValue(true);
  const primary = SystemData.getGateways()[0]!;
  vi.spyOn(MGateway, 'hasPrimaryCandidates').mockReturnValue(true);
  vi.spyOn(MGateway, 'getPrimary').mockImplementation((done) => done(null, primary));
  // Answers after 100 ms, as a gateway would take its time. The key 4 is the id of the scene that
  // is stored below; the silent case passes an error and no entries.
  vi.spyOn(MActionHandler.prototype, 'getActions').mockImplementation((_gateway, done) =>
    setTimeout(() => done(error, error ? [] : [{ 4: [] }]), 100),
  );
  storedDevice({ _isFav: true, _favOrder: 0 }, 'Lamp');
  storedDevice({ _isFav: true, _favOrder: 2 }, 'Fan');
  SystemData.updateAction({ id: 4, gateway: primary.index, name: 'Evening', fav: true, _favOrder: 1 });
  new MViewPage({ id: 'favorites', view: new MFavoriteSettingsView() });
  await vi.advanceTimersByTimeAsync(1000);
  // The scene has place 1, between the devices at 0 and 2. Had the list been drawn without it,
  // saving would have given its place to Fan.
  expect(items()).toEqual(['Lamp', 'Evening', 'Fan']);
  await choose('#save');
  expect(SystemData.getActions()[0]!._favOrder).toBe(1);
});

it('asks before it removes one, and says when none is left', async () => {
  const lamp = storedDevice({ _isFav: true }, 'Lamp');
  new MViewPage({ id: 'favorites', view: new MFavoriteSettingsView() });
  await choose('.item');
  expect(document.querySelector('.dialog')?.textContent).toContain(MUI.text('confirm_remove_favorite'));
  await choose('.dialog footer .blue');
  // The mark is false only after the confirmation, and the list is drawn again without the device.
  expect([lamp.info._isFav, items()]).toEqual([false, []]);
  expect(document.querySelector('#favorites')?.textContent).toContain(MUI.text('no_favorites'));
});
