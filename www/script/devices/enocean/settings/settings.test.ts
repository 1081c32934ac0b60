/** What EnOcean devices can be set to, on the simulated gateway. */
import { expect, it, vi } from 'vitest';
import { newDevice } from '../../../../../simulator/gateway/device';
import { button, field, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import { views } from '../../../core/registry';
import { View } from '../../../core/view';
import { MPageHandler } from '../../../ui/pages';
import { MViewPage } from '../../../ui/viewpage';
import { MDeviceSettingsViewFactory } from '../../settings/factory';
import { press } from '../../testing';
import '../../index';
import { clearingHint } from './clearing';

/**
 * Opens the settings of a device that both the simulated gateway and the app know, works the form
 * by taps as a user would, and then looks at three things: the page, the commands that reached the
 * gateway, and what the gateway holds afterwards. The helper opened puts the device in both places
 * under the sid 77, by which radioDevice finds it again. Tests that read commands have to spy on
 * carryOut before they act. Most effects come late, so they are awaited with settled.
 */
const road = useHome();
const gateway = () => road.home.gateways.home;

/** A device that the gateway has, with its settings open. */
async function opened(fields: Partial<DeviceInfo>, states = {}): Promise<void> {
  // Gateway and app get the same description, so address and sid agree on both sides; a test's own
  // fields win over these defaults.
  const about = { type: 'ENOCEAN', address: '0512AB34', sid: '77', vendor: 'eltako', ...fields };
  const held = newDevice(about);
  held.set(states);
  // The gateway holds the device, states included, before the app's record and the view are made.
  gateway().devices.push(held);
  const device = SystemData.addDevice({
    name: 'Blind',
    room: 1,
    info: { sys: 'uxa', gateway: 1, ...about },
  }) as DeviceRecord;
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(device) });
}
const radioDevice = () => gateway().devices.find(({ about }) => about.sid === '77');
/**
 * Label and value come out without a gap, as in "Radio level0%".
 */
const infos = (): string[] => [...document.querySelectorAll('.device-info')].map((line) => line.textContent ?? '');
/**
 * Works only while carryOut is spied on. Calls without a cmd in their data drop out; a cmd with a
 * value reads "setWakeup 1 h", one without is trimmed to "up".
 */
const commands = (): string[] => {
  const { calls } = vi.mocked(gateway().carryOut).mock;
  return calls.flatMap(([, , values]) => {
    const { cmd, value } = Object((values as { data?: object } | null)?.data) as { cmd?: string; value?: unknown };
    return cmd ? [`${cmd} ${value ?? ''}`.trim()] : [];
  });
};
/**
 * Sets the value without firing an input event, and throws if the field is not on the page.
 */
const enter = (name: string, value: string): void => {
  field(name)!.value = value;
};

it('tell how well a device is heard, and of whose make it is', async () => {
  // A level of 0 is a reading like others and has to show as 0%, not vanish as if it were unknown.
  await opened({ data: 'eltako_tf_contact', deviceText: 'FTKB' }, { rssiPercentage: 0, voltage: 2.9 });
  await settled(() => expect(infos()).toEqual(['Radio level0%', 'Battery2.9 V', 'Address0512AB34', 'Device typeFTKB']));
  MPageHandler.back();
  // The channel ":1" belongs to the address but is left out of the EnOcean ID that is shown.
  await opened({ data: 'opus_bridge_switch2k', vendor: 'opus', address: '05123456:1' });
  await settled(() => expect(infos()).toEqual(['Device informationEnOcean ID: 05123456']));
});

it('say that a heater is on until it tells its mode', async () => {
  await opened({ data: 'eltako_fhk', _hasOperationMode: true });
  await settled(() => expect(field('operation-mode-select')?.value).toBe('on'));
});

it.each([
  ['[name=onForTime]', { data: 'eltako_tf_switch', br: '62' }, 'Activate learn mode'],
  ['.device-info', { data: 'eltako_button4' }, 'Links'],
])('have "%s" of %j above "%s"', async (above, fields, below) => {
  await opened(fields);
  // The result describes the button as seen from the first element. Comparing with the bare flag
  // also rules out that one contains the other, which would set a further bit.
  const order = document.querySelector(above)!.compareDocumentPosition(button(below)!);
  expect(order).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
});

it('give a shutter its run time once the user has agreed, and let it drive up', { timeout: 30_000 }, async () => {
  vi.spyOn(gateway(), 'carryOut');
  await opened({ data: 'eltako_tf_blind', _target: 'shutter' }, { rt: 90, pos: 50 });
  await tapOn('Set runtime');
  await settled(() => expect(field('run-time')?.value).toBe('90'));
  press(document.querySelector('.device-buttons .img-btn'));
  // Checked right after the press, without waiting: driving the shutter must not lock the page.
  expect(document.querySelector('.inactive-overlay')).toBeNull();
  await settled(() => expect(commands()).toEqual(['up']));
  // One above the upper limit of 200, so the form has to refuse it.
  enter('run-time', '201');
  await tapOn('Save');
  await settled(() => expect(notice()).toContain('between 1 and 200'));

  // A decimal comma is accepted. The question still comes before anything is sent, so after
  // "Cancel" the list of commands is unchanged.
  enter('run-time', '12,5');
  await tapOn('Save', 'Cancel');
  expect(commands()).toEqual(['up']);

  // With the device gone from the gateway, saving fails after the user has agreed. No sync may
  // follow then, and the entered time has to stay in the field for another try.
  gateway().devices.splice(gateway().devices.indexOf(radioDevice()!), 1);
  await tapOn('Save', 'OK');
  await settled(() => expect(notice()).toContain('could not be reached'));
  expect(commands()).not.toContain('sync');
  expect(field('run-time')?.value).toBe('12,5');
});

it('take a time for the slats in whole milliseconds', { timeout: 30_000 }, async () => {
  await opened({ data: 'eltako_blind', _target: 'blind' });
  await tapOn('Lamella position');
  await settled(() => expect(field('lamella-step-up-time')?.value).toBe('1000'));
  enter('lamella-step-up-time', '99');
  await tapOn('Save');
  await settled(() => expect(notice()).toContain('valid numbers'));
  // Read as numbers and cut to whole ones: "1e3" becomes 1000, and "150.7" becomes 150, where
  // rounding would give 151.
  enter('lamella-step-up-time', '1e3');
  enter('lamella-step-down-time', '150.7');
  await tapOn('Save');
  await settled(() => expect(MPageHandler.list()).toEqual(['below', 'device-settings']));
  // The gateway keeps the times under the type and address of the device, not under its sid.
  expect(gateway().settings['ENOCEAN 0512AB34']).toEqual({ lamella: { stepUp: 1000, stepDown: 150 } });
});

it('wake a valve in another rhythm, and open an actuator for other remote controls', { timeout: 30_000 }, async () => {
  vi.spyOn(gateway(), 'carryOut');
  await opened({ data: 'a5-20-04' }, { wakeup_cycle: '10 min' });
  await settled(() => expect(field('select-wakeup-cycle')?.value).toBe('10 min'));
  enter('select-wakeup-cycle', '1 h');
  // The empty name is refused, yet the new rhythm still reaches the valve: the two are saved
  // independently.
  enter('name', '');
  await tapOn('Save');
  await settled(() => expect(radioDevice()?.states.wakeup_cycle).toBe('1 h'));
  await settled(() => expect(notice()).toBe('Name required.'));
  MPageHandler.back();
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));

  // The next device is opened under the same sid, so the app's record of the valve has to go
  // first.
  SystemData.deleteDevices(({ info }) => info.sid === '77');
  await opened({ data: 'eltako_tf_dimmer' }, { ramp_time: 5 });
  await tapOn('Activate learn mode');
  await settled(() => expect(notice()).toContain('Learn mode successfully activated'));
  // The spy has run since the start, so the list covers both devices, and opening the dimmer's
  // settings sent no command of its own.
  expect(commands()).toEqual(['setWakeup 1 h', 'teachInActivate']);
  expect(button('Set runtime')).toBeUndefined();
});

it('take the links of a button away with it, unless it stands in another room too', { timeout: 30_000 }, async () => {
  // The screens of links belong to an upper layer.
  views.register({ MEltakoButton1LinkView: View as never });
  const link = (id: string, at?: string) => ({ type: 'link', link: { device: { device: { id, gateway: at } } } });
  const { rle } = gateway().records;
  // Entry 7 points to the button, 8 to another device, and 9 to the same id but at gateway 2. Only
  // 7 may go with the button.
  rle.set('7', link('77')).set('8', link('78')).set('9', link('77', '2'));
  const remove = async (): Promise<void> => {
    await tapOn('Delete', 'Yes');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  };
  await opened({ data: 'eltako_button1' });
  const device = SystemData.getDevices(({ info }) => info.sid === '77')[0]!;
  // A second record of the same button, in room 2. While one of the two is left, the links are
  // still needed.
  const twin = SystemData.addDevice({ ...structuredClone(device), room: 2 }, true, true) as DeviceRecord;
  await remove();
  expect([...rle.keys()]).toEqual(['7', '8', '9']);
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(twin) });
  await remove();
  // With the last record gone, 7 is removed; 9 stays because its id counts only together with its
  // gateway.
  expect([...rle.keys()]).toEqual(['8', '9']);
  expect(radioDevice()).toBeUndefined();
});

it('tell what has to be done at the device before it is deleted, and clear nothing before the user has agreed', async () => {
  vi.spyOn(gateway(), 'carryOut');
  await opened({ data: 'eltako_blind', deviceText: 'FSB14', br: '14' });
  await tapOn('Delete', 'OK', 'No');
  // Waits for the dialog to close, so that the check below does not run before the answer has been
  // handled.
  await settled(() => expect(document.querySelector('.dialog')).toBeNull());
  expect(commands()).toEqual([]);
  await tapOn('Delete', 'OK', 'Yes');
  await settled(() => expect(radioDevice()).toBeUndefined());
  expect(commands()).toEqual(['delete']);
});

// The same model can need different words: an FMS61 with channel 1 in its address is told of RT2
// alone, one without a channel of RT1/2.
it.each([
  ['FSR14-2x / FSR14SSR', '0512AB34', '(1 or 2)'],
  ['FSR14-4x / F4SR14-LED', '0512AB34', '(1 to 4)'],
  ['FMS61 from 08/13', '0512AB34:1', 'RT2.'],
  ['FMS61 from 08/13', '0512AB34', 'RT1/2.'],
  ['FSHA-230V from 49/19', '0512AB34', 'LRN/CLR'],
  ['FSR71-2x', '0512AB34', 'set the actor to CLR first'],
])('tell of %s how it forgets the gateway', (deviceText, address, told) => {
  const info = { sys: 'uxa', type: 'ENOCEAN', deviceText, address };
  expect(clearingHint(info).toString()).toContain(told);
});
