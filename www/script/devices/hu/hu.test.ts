/** An HU blind: taught in as what the user chose, driven from its row and, on a phone, from its detail screen. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import type { CatalogItem } from '../catalogs/items';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press } from '../testing';
import '../index';
import { MAddHuDeviceView } from './screens';

let home: Home;
let host: TestHost;
// Each test starts with a simulated home and a configuration without devices. taughtIn() relies on
// that: it waits until there is exactly one.
beforeEach(async () => {
  await loadTexts('en');
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save({ ...homeConfig(['home']), devices: [] });
  MUI.init();
});
// Also gives CommandHandler its real execute back, which the first test replaces.
afterEach(() => {
  host.close();
  vi.restoreAllMocks();
});

/**
 * Goes the user's way: opens the screen for room 2, presses the search button and waits until the
 * new device has been saved. Call it once per test, as a second device would never match the
 * expected length of one.
 */
async function taughtIn(kind: string): Promise<DeviceRecord> {
  // Only the fields that matter here, hence the cast. The kind goes in as the subtype.
  const item = { value: 'hu', text: 'Hermann Uhr', vendor: 'enjoy', subtype: kind } as unknown as CatalogItem;
  const screen = new MAddHuDeviceView(2, item, SystemData.getGateways()[0]!);
  const root = document.createElement('div');
  screen.render(root);
  press(root.querySelector('#search-btn'));
  await vi.waitFor(() => expect(SystemData.getDevices()).toHaveLength(1));
  return SystemData.getDevices()[0]!;
}

it('is taught in as a blind, and has steps where there is room for them', async () => {
  const device = await taughtIn('blind');
  expect(device).toMatchObject({ name: 'Blind', room: 2, info: { type: 'HU', data: 'blind', gateway: 1 } });
  // Replaced only after the teaching in, so that the mock records nothing but the buttons pressed
  // below and no command is carried out.
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  // Presses the buttons in the order in which they stand and returns the values sent. The calls
  // are cleared first, so each list belongs to one view, and the comparisons below check the order
  // of the buttons too.
  const pressAll = (root: HTMLElement): string[] => {
    sent.mockClear();
    for (const button of root.querySelectorAll('.img-btn')) press(button);
    return sent.mock.calls.map(([, { value }]) => value);
  };
  const row = (kind: 'phone' | 'tablet'): HTMLElement => {
    // Set before the view is made and drawn, because the row chooses its buttons by the device.
    MUI.device = kind;
    const list = document.createElement('div');
    MDeviceListItemViewFactory.getView(device)!.render(list);
    return list;
  };
  // The tablet's row has the steps in front. The phone's row goes without them, and its detail
  // screen has them at the end.
  expect(pressAll(row('tablet'))).toEqual(['StepUp', 'stepDown', 'moveUp', 'stop', 'moveDown']);
  expect(pressAll(row('phone'))).toEqual(['moveUp', 'stop', 'moveDown']);
  const detail = document.createElement('div');
  // The screens are loaded only when needed, so this view has to be awaited, unlike the row.
  // MUI.device is still "phone" from the row before.
  (await MDeviceDetailViewFactory.getView(device))!.render(detail);
  expect(pressAll(detail)).toEqual(['moveUp', 'stop', 'moveDown', 'StepUp', 'stepDown']);
});

// "shading" is no type that the screen offers, so the record must get "shutter", and the name has
// to follow it.
it('is a shutter unless the user says otherwise', async () => {
  expect(await taughtIn('shading')).toMatchObject({ name: 'Shutter', info: { data: 'shutter' } });
});
