/*
 * Checks the settings list in a simulated page: which entries and gateways are offered beside a
 * certain first gateway, how the reset is named, and when the reminder of backups appears. The
 * tests press real elements and read the texts in the document. The routes for setting up and
 * adding a gateway are replaced by mocks, so that a choice shows in their arguments. Storage,
 * texts and interface are set up anew before each test.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import { storage } from '../../core/storage';
import { HUBS } from '../../devices/gateways/hub-types';
import { emptyHome, press, storedDevice } from '../../devices/testing';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { addRoutes } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { chooseGatewayToAdd } from './add-gateway';
import { MSettingsListView } from './list';

const texts = (selector: string): string[] =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent ?? '');
/**
 * The text must match exactly, line breaks included.
 */
const choose = (selector: string, name: string): void =>
  press([...document.querySelectorAll(selector)].find(({ textContent }) => textContent === name));
const setup = vi.fn();
const alpha = vi.fn();

beforeAll(() => {
  addRoutes({ setup, 'add-alpha': alpha });
});
beforeEach(async () => {
  localStorage.clear();
  await loadTexts('en');
  MUI.init();
});
const openList = (): void => void new MViewPage({ id: 'settings', view: new MSettingsListView(), asRoot: true });

it.each([
  ['CA', 'pro2', ['FRITZ!Box', 'JUNG HOME'], ['Gateway backup']],
  ['EA', 'pro', ['JungHome'], []],
])('offers with a first gateway %s what works with it', (hwv, model, only, tiles) => {
  // The first gateway has to be there before the list opens, because the conditions of the entries
  // are worked out while it is drawn.
  emptyHome({ hwv });
  openList();
  expect(texts('.tile').filter((text) => text === 'Gateway backup')).toEqual(tiles);
  chooseGatewayToAdd();
  const offered = texts('.dialog .list-item');
  // Only the names that differ between the two homes are compared; the rest of the list may grow
  // without breaking this.
  expect(offered.filter((name) => /fritz|jung/i.test(name))).toEqual(only);
  const pictures = [...document.querySelectorAll('.dialog .list-item img')].map((image) => image.getAttribute('src'));
  // The first item of a hub is its picture. A hub counts as hidden if no picture in the dialog
  // ends with that name.
  const hidden = Object.values(HUBS).filter(([picture]) => !pictures.some((path) => path?.endsWith(picture)));
  if (hwv === 'CA') expect(hidden).toEqual([]);
  choose('.dialog .list-item', 'Rehau NEA Smart');
  expect(alpha).toHaveBeenLastCalledWith('Rehau NEA Smart');
  // Starts the interface again, so that the second choice has a fresh dialog.
  MUI.init();
  chooseGatewayToAdd();
  choose('.dialog .list-item', 'Vantrel Uxa Gateway');
  expect(setup).toHaveBeenLastCalledWith(model);
});

it.each([
  ['phone', 'de', 'Werks-\neinstellungen'],
  ['tablet', 'de', 'Werkseinstellungen'],
  ['phone', 'en', 'Factory reset'],
] as const)('names the reset so that it fits on a %s in "%s"', async (device, language, name) => {
  // The language is stored first, since loadTexts is called without one here.
  storage.setItem('language', language);
  await loadTexts();
  MUI.device = device;
  openList();
  // The reset is the last entry of the list; fillers behind it are left out.
  expect(texts('.tile:not(.filler)').at(-1)).toBe(name);
});

it('reminds of backups from ten devices on, until the user has confirmed it', () => {
  emptyHome();
  const reminders = (): number => {
    MUI.init();
    openList();
    return document.querySelectorAll('.dialog-reminder').length;
  };
  for (let count = 0; count < 9; count++) storedDevice({});
  expect(reminders()).toBe(0);
  storedDevice({});
  expect(SystemData.getDevices()).toHaveLength(10);
  // Opening the list twice reminds twice: having seen the dialog isn't enough, only "OK" ends it.
  expect([reminders(), reminders()]).toEqual([1, 1]);
  choose('.dialog .btn', 'OK');
  expect(reminders()).toBe(0);
});
