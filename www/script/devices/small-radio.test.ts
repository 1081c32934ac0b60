/** The small radio families on the simulated home: what each teach-in stores, and what their rows show and send. */
import { describe, expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../simulator/gateway/trouble';
import { field, loseAnswer, notice, settled, tapOn, taughtIn, useHome } from '../../../simulator/test-road';
import { CommandHandler } from '../../modules/commandhandler';
import { fx3Command } from '../../modules/gateway/systems/fx3';
import { SystemData } from '../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, StateMap } from '../core/records';
import { views } from '../core/registry';
import { MPageHandler } from '../ui/pages';
import { openScreen } from '../ui/routes';
import { MViewPage } from '../ui/viewpage';
import { MDeviceListItemViewFactory } from './rows/factory';
import { MDeviceSettingsViewFactory } from './settings/factory';
import { press, storedDevice } from './testing';
import './index';

const road = useHome();

// These tests walk through several screens and wait for the simulated gateway, hence the longer
// time limit.
describe('a teach-in', { timeout: 30_000 }, () => {
  it.each<[road: string, name: string, info: Partial<DeviceInfo>]>([
    ['Window > Conrad > CONTINUE', 'Conrad Window sensor', { type: 'CR', data: 'contact', _target: 'window' }],
    ['Blind > Siral > CONTINUE', 'Siral Shutter', { type: 'SL', data: 'shutter' }],
    ['Switch > PCA > CONTINUE', 'PCA Switch', { type: 'PE', data: 'switch' }],
    ['Switch > Brennenstuhl > CONTINUE', 'Switch', { type: 'B4', data: 'switch' }],
    ['Switch > FS20 > CONTINUE', 'FS20 Switch', { type: 'FS20', data: 'switch' }],
    ['Window > Internorm > Learn', 'Internorm Window sensor', { type: 'IW', data: 'DKR' }],
    [
      'Blind > Internorm > Search > Internorm Blind 11C0A4',
      'Internorm Blind',
      { type: 'IN', address: '03', id: '11C0A40365' },
    ],
    ['Light > RS2W > CONTINUE', 'RS2W Light', { type: 'R2', data: 'dimmer', _target: 'dimmer' }],
    ['Door > RS2W > CONTINUE', 'RS2W Door sensor', { type: 'R2', data: 'contact', _target: 'door' }],
    [
      'Light > Brix Quenlit 3 > Next',
      'Brix Quenlit 3 Light',
      { type: 'F3', data: 'switch', _target: 'light', typeID: 'F30' },
    ],
    ['Light > Brix Quenlit 3 (2 CH) > 1 > 2 > Next', 'Brix Quenlit 3 (2 CH) Light', { data: 'switch', typeID: 'F31' }],
    ['Blind > Brix Quenlit 3 > Shutter > Awning > Next', 'Awning', { type: 'F3', data: 'blind', _target: 'awning' }],
    ['Switch > FS20 > With remote control > Without remote control > CONTINUE', 'FS20 Switch', { type: 'FS20' }],
    ['Window > Gealan > CONTINUE', 'Windowsensor', { type: 'MIP', data: 'window' }],
    ['Blind > Warema EWFS > CONTINUE', 'Warema EWFS Blind', { type: 'WA', data: 'shutter' }],
  ])('%s', async (choices, name, info) => {
    // The first column is both the test's title and the road: split at the arrows, its parts are
    // what taughtIn gets to choose, in that order.
    const device = await taughtIn(...choices.split(' > '));
    // Compares just the fields named in the table, so a row may leave out those it has no interest
    // in. The room and the gateway are the same for all rows.
    expect(device).toMatchObject({ name, room: 2, info: { gateway: 1, ...info } });
    const { address, type } = device.info;
    // The app's record alone would not prove the teach-in: the gateway must hold an entry with the
    // same type and address.
    expect(road.home.gateways.home.devices.some(({ about }) => about.type === type && about.address === address)).toBe(
      true,
    );
  });

  const entriesOf = (type: string) => road.home.gateways.home.devices.filter(({ about }) => about.type === type);
  // Deletes by way of the settings screen and its question, as a user does, and waits until the
  // app no longer knows the device. What the gateway still holds is for the caller to check.
  async function deleted(device: DeviceRecord): Promise<void> {
    const view = await MDeviceSettingsViewFactory.getView(device);
    new MViewPage({ id: `settings-${device.index}`, view });
    await tapOn('Delete', 'Yes');
    await settled(() => expect(SystemData.getDevice(device.index)).toBeUndefined());
  }

  it('of an FX3 switch learns two keys, stores them together, and forgets both', async () => {
    const entries = entriesOf('FX3');
    const known = SystemData.getDevices().length;
    openScreen('add-device', 2);
    await tapOn('Switch', 'Schalk Fx3', 'Learn');
    // The screen asking for "Off" shows that the first key has been learnt. The count below must
    // not have grown yet, since half a switch is no device.
    await settled(() => expect(document.body.textContent).toContain('"Off"'));
    expect(SystemData.getDevices()).toHaveLength(known);
    // Makes the learning of the second key fail once. The next tap on Learn goes through without
    // starting again from the first key.
    prepareTrouble(road.home.gateways.home, 'no device answers');
    await tapOn('Learn');
    await settled(() => expect(notice()).toContain('Error while learning!'));
    await tapOn('Learn');
    await settled(() => expect(field('name')?.value).toBe('Schalk Fx3 Switch'));
    const { info } = SystemData.getDevices().at(-1)!;
    const { codes } = info.functions as { codes: { key: string; address: string }[] };
    expect(codes.map(({ key }) => key)).toEqual(['on', 'off']);
    // The device takes the address of its last key, off, while the codes keep an address for each
    // key.
    expect(info.address).toBe(codes[1]!.address);
    // The callback gets the error, if there is one, so undefined means that the gateway has
    // carried out the command for a key it learnt.
    const error = await new Promise((done) =>
      CommandHandler.execute(SystemData.getDevices().at(-1)!.index, { value: fx3Command(info, 'on')! }, false, done),
    );
    expect(error).toBeUndefined();
    await deleted(SystemData.getDevices().at(-1)!);
    // The entries must equal those from before the teach-in, so neither of the two keys may be
    // left over.
    await settled(() => expect(entriesOf('FX3')).toEqual(entries));
  });

  it('of an FX3 switch leaves nothing at the gateway when the user stops between its keys', async () => {
    const entries = entriesOf('FX3');
    openScreen('add-device', 2);
    await tapOn('Switch', 'Schalk Fx3', 'Learn');
    // Going back before this text appears would leave before the first key is stored, and the test
    // would prove nothing.
    await settled(() => expect(document.body.textContent).toContain('"Off"'));
    MPageHandler.back();
    await settled(() => expect(entriesOf('FX3')).toEqual(entries));
  });

  it('of a WR actuator stores a device for each channel, and the last one takes the actuator with it', async () => {
    const known = SystemData.getDevices().length;
    await taughtIn('Switch', 'WIR Elektronik', 'eA400', 'CONTINUE');
    const devices = SystemData.getDevices().slice(known);
    // The channel is what follows the first six characters of the address, so the four devices
    // differ in 01 to 04.
    expect(devices.map(({ info }) => info.address?.slice(6))).toEqual(['01', '02', '03', '04']);
    expect(devices[3]!.name).toBe('eA400 Switch Channel 4');
    for (const device of devices) {
      // One entry was there before and the actuator brings four. All five must still be there
      // before each deletion, even when just the fourth device is left; then the last deletion
      // takes the four away together, from 5 to 1.
      expect(entriesOf('WR')).toHaveLength(5);
      await deleted(device);
    }
    expect(entriesOf('WR')).toHaveLength(1);
  });

  it('of an F3 actuator may be done again for a second room, and the gateway keeps it until both are deleted', async () => {
    const [lamp] = SystemData.getDevices(({ info }) => info.type === 'F3');
    // The copy has the same info, address included, so two devices in the app stand for a single
    // entry at the gateway. Deleting the first must therefore leave that entry alone.
    const again = SystemData.addDevice(
      { name: 'Again', room: 1, info: { ...lamp!.info } },
      false,
      true,
    ) as DeviceRecord;
    await deleted(lamp!);
    expect(entriesOf('F3')).toHaveLength(1);
    await deleted(again);
    expect(entriesOf('F3')).toHaveLength(0);
  });

  it('of a blind keeps clear of the addresses that other phones have given at the gateway', async () => {
    // With no IN device left in the app, its own list can't tell which addresses are taken.
    // Getting 03 all the same shows that the gateway's entries count.
    SystemData.deleteDevices(({ info }) => info.type === 'IN');
    const { info } = await taughtIn('Blind', 'Internorm', 'Search', 'Internorm Blind 11C0A4');
    expect(info.address).toBe('03');
  });

  it('of a blind whose answer got lost is tried at the same address again', async () => {
    // The gateway does its part, but the app doesn't hear of it and reports an error.
    loseAnswer(road.home, 'inLogin');
    openScreen('add-device', 2);
    await tapOn('Blind', 'Internorm', 'Search', 'Internorm Blind 11C0A4');
    await settled(() => expect(notice()).toContain('Error while learning'));
    await tapOn('Internorm Blind 11C0A4');
    await settled(() => expect(field('name')).not.toBeNull());
    // A second try at a new address would leave two entries for the same blind; one entry shows
    // that the address was used again.
    expect(entriesOf('IN').filter(({ about }) => about.native === '11C0A4')).toHaveLength(1);
  });

  it('of an NY receiver without its remote control stores nothing when the gateway fails', async () => {
    const known = SystemData.getDevices().length;
    const item = { value: 'ny', text: 'Nobily', subtype: 'light', target: null };
    // The screen is loaded by its name from the registry and built by hand, because this test
    // starts at the teach-in itself and not at the choices before it.
    const NyScreen = (await views.load('MAddNyDeviceView'))!;
    new MViewPage({ id: 'teach-in', view: new NyScreen(2, item, SystemData.getGateways()[0]) });
    prepareTrouble(road.home.gateways.home, 'no device answers');
    await tapOn('Next');
    await settled(() => expect(notice()).toContain('No teach-in devices'));
    // The failed try must leave no device behind. The second tap on Next uses the same screen and
    // adds exactly one.
    expect(SystemData.getDevices()).toHaveLength(known);
    await tapOn('Next');
    await settled(() => expect(SystemData.getDevices()).toHaveLength(known + 1));
    const { name, info } = SystemData.getDevices().at(-1)!;
    expect([name, info.type, info.data]).toEqual(['Nobily Light', 'NY', 'light']);
    // No address was entered by anyone here, so the test checks its form, eight hexadecimal
    // digits, and not a fixed value.
    expect(info.address).toMatch(/^[\dA-F]{8}$/);
  });
});

describe('a row', () => {
  // Sets the states before the row is rendered, so its first picture already shows them. The name
  // must be that of a stored device; if several share it, the first is taken.
  function shown(name: string, states: StateMap = {}): { row: HTMLElement; device: DeviceRecord } {
    const device = SystemData.getDevices((each) => each.name === name)[0]!;
    CommandHandler.setStates(device, states);
    const row = document.createElement('div');
    MDeviceListItemViewFactory.getView(device)!.render(row);
    return { row, device };
  }
  // Cuts off what stands before the icons folder, so the expectations don't depend on where the
  // app is served from.
  const pictureOf = (row: HTMLElement) =>
    row.querySelector('.device-row-icon')?.getAttribute('src')?.split('icons/')[1];

  // The window stays open throughout: the handle's word alone changes the picture, without another
  // report from the window.
  it('of a MIP sensor shows an open window tilted as soon as the handle says so', () => {
    const { row, device } = shown('Bathroom window');
    expect(pictureOf(row)).toBe('window/undefined.png');
    CommandHandler.setStates(device, { window: 'open' });
    expect(pictureOf(row)).toBe('window/open.png');
    CommandHandler.setStates(device, { handle: 'tilted' });
    expect(pictureOf(row)).toBe('window/tilted.png');
  });

  it('of an FX3 light sends its level to the code of its last key, and shows it once it has arrived', () => {
    // The list ends with null, so the last key is the last entry that isn't null. Its address F3A1
    // and layer 02 begin the value that is expected below.
    const codes = [{ key: 'dimmer', address: 'F3A1', layer: '02', code: 'dimmer' }];
    const lamp = storedDevice({ type: 'FX3', data: 'light', functions: { codes: [...codes, null] } }, 'Dimmed lamp');
    // The command goes nowhere and gets no answer by itself, so the test decides when it has
    // arrived.
    const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
    const { row } = shown(lamp.name);
    press(row.querySelectorAll('.img-btn')[0]);
    expect(sent).toHaveBeenCalledWith(lamp.index, { value: 'F3A102@%d', ext: 100 }, false, expect.anything(), true);
    expect(pictureOf(row)).toBe('dimmer/off.png');
    // Calls the callback that the row handed over as the fourth argument, without an error. Until
    // then the picture must stay at off.
    sent.mock.calls[0]![3]!();
    expect(pictureOf(row)).toBe('dimmer/on.png');
    CommandHandler.refreshSubscribers([lamp]);
    expect(row.textContent).toContain('100 %');
  });

  it('of an FS20 dimmer is full once its group has switched it on', () => {
    const lamp = storedDevice({ type: 'FS20', data: 'dimmer' }, 'Garden lamp');
    const { row } = shown(lamp.name, { state: 'off' });
    // Only the word on arrives, without a level, and the row has to make 100 % of it.
    CommandHandler.setStates(lamp, { state: 'on' });
    expect(row.textContent).toContain('100 %');
  });

  it('of a fan goes back to its mode when the gateway doesn’t take another', async () => {
    const { row, device } = shown('Window fan', { mode: 'level1' });
    const mode = () => CommandHandler.getCurrentState(`${device.index}:mode`);
    // With its host gone the gateway can't be reached, so the command fails for certain.
    road.home.removeHost(road.home.gateways.home.ip);
    press(row.querySelectorAll('.img-btn')[2]);
    // The new mode shows at once, before the gateway could answer. Once the failure is known,
    // level1 must come back, together with a notice to the user.
    expect(mode()).toBe('level3');
    await settled(() => expect(mode()).toBe('level1'));
    expect(notice()).toContain('has not been executed');
  });
});
