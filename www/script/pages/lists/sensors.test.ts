/*
 * Runs the sensor overview as a real page over a made-up home and compares the pictures of its
 * tiles. Each test stores devices with their states, opens the page and reads the tiles from the
 * page on top. Later changes go in through CommandHandler or MEvents, as they would from a
 * gateway, and the tests wait for the redraw because the view draws in an animation frame. The
 * reading of states is replaced, so what the tiles show comes from the states that each test sets.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import '../../devices';
import { emptyHome, press, storedDevice } from '../../devices/testing';
import { MCloudHandler } from '../../services/cloud';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { MSensorOverviewView } from './sensors';

beforeAll(() => loadTexts());
beforeEach(() => {
  // The home is shared by all tests in this file, so it is emptied before each of them.
  emptyHome();
  MUI.init();
  // An empty answer stands for a reading in which no device failed. The last test answers with
  // devices to make some fail.
  vi.spyOn(CommandHandler, 'getStatesForDevices').mockResolvedValue([]);
});

/**
 * Cuts the picture's address down to its kind and state: one that ends in "icons/door/closed.png"
 * becomes "door/closed", and "icons/battery.png" becomes "battery".
 */
const tiles = (): string[] =>
  [...MPageHandler.current()!.view.querySelectorAll<HTMLImageElement>('.tile img')].map((image) =>
    image.src.replace(/^.*icons\/|\.png$/g, ''),
  );
function tell(fields: Partial<DeviceInfo>, states: Record<string, string | boolean>, name = 'Sensor'): DeviceRecord {
  const device = storedDevice(fields, name);
  CommandHandler.setStates(device, states);
  return device;
}
const open = (): MViewPage => new MViewPage({ id: 'sensors', view: new MSensorOverviewView(), asRoot: true });

it('shows the kinds that the home has, and which of them are alarmed', () => {
  tell({ data: 'window' }, { state: 'tilted' });
  tell({ data: 'door' }, { state: 'tilted' });
  tell({ data: 'motion' }, { state: 'ok' });
  tell({ data: 'smoke', sys: 'cloudservice' }, { state: 'smoke' });
  tell({ type: 'ENOCEAN', data: 'afriso_water_con' }, {});
  tell({ mod: 'hautau', type: 'drive' }, { state: 'open' });
  tell({ mod: 'hautau', type: 'temperature' }, {});
  tell({ data: 'dimmer' }, { lowbat: true }, 'Lamp');
  tell({ data: 'switch' }, { error: 'sabotage' });
  open();
  // Both the window and the door are tilted, but that counts as rest for doors alone. The open
  // drive adds no tile of its own.
  const kinds = ['window/open', 'door/closed', 'motion/ok', 'smoke/smoke', 'water/ok', 'temp/ok'];
  expect(tiles()).toEqual([...kinds, 'battery', 'warning']);
});

it('has no tile for windows when only a drive could open them', () => {
  tell({ mod: 'hautau', type: 'drive', _target: 'window' }, { state: 'open' });
  open();
  expect(document.querySelector('.empty-list-view')?.textContent).toContain(MUI.text('no_devices'));
});

it('follows the sensors, and lists the devices behind a tile', async () => {
  const door = tell({ data: 'door' }, { state: 'closed' });
  tell({ data: 'dimmer' }, { lowbat: true }, 'Lamp');
  open();
  expect(tiles()).toEqual(['door/closed', 'battery']);
  CommandHandler.setState(`${door.index}:state`, 'open');
  await vi.waitFor(() => expect(tiles()).toEqual(['door/open', 'battery']));
  // The second tile is the battery one. Its list is made at the press and holds the lamp, not the
  // door.
  press(document.querySelectorAll('.tile')[1]);
  const rows = [...MPageHandler.current()!.view.querySelectorAll('.device-row-title')];
  expect(rows.map((row) => row.textContent)).toEqual(['Lamp']);
});

it('watches sensors that join, and tells none to be at rest that isn’t known to be', async () => {
  tell({ data: 'smoke' }, {});
  open();
  expect(tiles()).toEqual(['undefined']);
  const second = tell({ data: 'smoke' }, { state: 'ok' });
  const lamp = tell({ data: 'switch' }, {}, 'Lamp');
  // This event is enough for the lamp too: the view then goes through all stored devices again,
  // not just the one named.
  MEvents.trigger(MEvents.DEVICE_ADDED, second.index);
  CommandHandler.setState(`${lamp.index}:lowbat`, true);
  await vi.waitFor(() => expect(tiles()).toEqual(['undefined', 'battery']));
  // One sensor that isn't at rest outweighs the first one, which still has told nothing.
  CommandHandler.setState(`${second.index}:state`, 'smoke');
  await vi.waitFor(() => expect(tiles()).toEqual(['smoke/smoke', 'battery']));
});

it('asks clouds too, and shows no old state when it can’t be read', async () => {
  const door = tell({ data: 'door' }, { state: 'closed' });
  const smoke = tell({ data: 'smoke', sys: 'cloudservice', module: 'nest', connection: 'c', id: 's' }, { state: 'ok' });
  // The answer is sorted by connection and then by id, so "c" and "s" have to match the smoke
  // sensor above.
  vi.spyOn(MCloudHandler.prototype, 'getModuleStates').mockImplementation((_module, done) =>
    done(null, { c: { s: { states: { state: 'emergency' } } } }),
  );
  // The devices in the answer are those that couldn't be read. Here that is the door, whose stored
  // "closed" must then no longer be shown.
  vi.mocked(CommandHandler.getStatesForDevices).mockImplementation(async (devices) =>
    devices.filter((one) => one !== smoke),
  );
  const warned = vi.spyOn(MNoty, 'warning');
  open();
  await vi.waitFor(() => expect(tiles()).toEqual(['undefined', 'smoke/smoke']));
  expect(warned).toHaveBeenCalledExactlyOnceWith(text('t_error_getting_states'));
  // An open door is shown even after a failed reading, since a report that isn't at rest goes
  // before the unknown picture.
  CommandHandler.setState(`${door.index}:state`, 'open');
  await vi.waitFor(() => expect(tiles()).toEqual(['door/open', 'smoke/smoke']));
});
