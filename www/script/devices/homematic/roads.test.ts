/** Homematic devices on the simulated gateway: taught in with one channel or several, set up, calibrated and linked. */
import { describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { takeInHand } from '../../../../simulator/families/homematic';
import { prepareTrouble } from '../../../../simulator/gateway/trouble';
import { button, field, loseAnswer, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { XC } from '../../core/host';
import type { DeviceRecord } from '../../core/records';
import { MGatewayDevicesSyncHandler } from '../../services/sync';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';

const road = useHome();
const gateway = () => road.home.gateways.home;
/**
 * New records are taken from the end of the list, so this holds only right after a teach-in. Don't
 * ask for 0: slice(-0) starts at the front and would give every device.
 */
const newest = (count: number): DeviceRecord[] => SystemData.getDevices().slice(-count);

/** Up to the device's key, which names its kind in the simulated home. */
async function typeKey(category: string, sgtin: string): Promise<void> {
  openScreen('add-device', 2);
  await tapOn(category, 'HomeMatic IP', 'Next', 'Type in Key & SGTIN');
  // The two fields must be on the page before they are filled, since the lines below assign to
  // them without a check.
  await settled(() => expect(field('sgtin')).not.toBeNull());
  // The blanks around the key are deliberate: the tests expect a plain A1B2 in the request and in
  // the form after a return.
  field('key')!.value = ' A1B2 ';
  field('sgtin')!.value = sgtin;
}
/**
 * Opens the settings without going through the device list. Waiting for the device's own name in
 * the field makes sure that later lookups by field name find this page.
 */
async function settingsOf(device: DeviceRecord): Promise<void> {
  new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(device) });
  await settled(() => expect(field('name')?.value).toBe(device.name));
}

// Each test here gets 30 seconds, as it waits for several pages and answers in a row.
describe('a teach-in', { timeout: 30_000 }, () => {
  it('stores each channel of a classic device', async () => {
    const known = SystemData.getDevices().length;
    // The spy lets requests through to the simulated gateway and only records them. It has to be
    // in place before the teach-in starts, or the learn request would be missed.
    const asked = vi.spyOn(gateway(), 'answer');
    openScreen('add-device', 2);
    await tapOn('Switch', 'HomeMatic', 'CONTINUE');
    await settled(() => expect(SystemData.getDevices()).toHaveLength(known + 2));
    // Requests without a body stay undefined here instead of failing in JSON.parse, which is why
    // the search below uses optional access.
    const bodies = asked.mock.calls.map(([{ body }]) => body && JSON.parse(String(body)));
    expect(bodies.find((body) => body?.XC_FNC === 'LearnSC')).toEqual({ XC_FNC: 'LearnSC', type: 'HM' });
    const names = newest(2).map(({ name, info }) => [name, info.data, info._target]);
    expect(names).toEqual([
      ['HomeMatic Switch 1', 'switch', 'switch'],
      ['HomeMatic Switch 2', 'switch', 'switch'],
    ]);
    // Only the page beneath is left, so the teach-in has closed itself without asking for a name.
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  });

  it('gives each channel a record of its own, and the last of them takes the device off the gateway', async () => {
    openScreen('add-device', 2);
    const known = SystemData.getDevices().length;
    await tapOn('Switch', 'HomeMatic', 'CONTINUE');
    await settled(() => expect(SystemData.getDevices()).toHaveLength(known + 2));
    const channels = newest(2);
    const { snr } = channels[0]!.info;
    // Both channels share one serial number, so this counts what the gateway still holds of the
    // whole device.
    const left = () => gateway().devices.filter(({ about }) => about.address.includes(String(snr))).length;
    // The number is what the gateway must still hold after that record is deleted: 2 after the
    // first channel, as the other still needs the device, and 0 after the last.
    for (const [device, count] of [
      [channels[0]!, 2],
      [channels[1]!, 0],
    ] as const) {
      // The page before must be gone first: the teach-in in the first round, the settings of the
      // deleted channel in the second.
      await settled(() => expect(MPageHandler.list()).toEqual(['below']));
      await settingsOf(device);
      await tapOn('Delete', 'Yes');
      await settled(() => expect(SystemData.getDevice(device.index)).toBeUndefined());
      // Read without waiting: by the time the record is gone, the gateway must already have let go
      // of the device.
      expect(left()).toBe(count);
    }
  });

  it('sends the key in no address, and stays for another try', async () => {
    const asked = vi.spyOn(gateway(), 'answer');
    // The trouble hits the first attempt only; the second Next below has to succeed.
    prepareTrouble(gateway(), 'no device answers');
    await typeKey('Window', 'ip_window 1');
    await tapOn('Next');
    await settled(() => expect(notice()).toContain('Error while learning'));
    await tapOn('Back', 'Type in Key & SGTIN');
    // Both entries survive the way back, the key now without its blanks.
    await settled(() => expect([field('key')?.value, field('sgtin')?.value]).toEqual(['A1B2', 'ip_window 1']));
    await tapOn('Next');
    await settled(() => expect(field('move')).not.toBeNull());
    // The message of the failed attempt must not linger over the new device's page.
    await settled(() => expect(notice()).toBe(''));
    expect(newest(1)[0]).toMatchObject({ name: 'HomeMatic IP Window sensor', info: { data: 'ip_window', sys: 'uxa' } });
    const learned = asked.mock.calls.map(([request]) => request).filter(({ body }) => body?.includes('HmIP'));
    expect(learned.map(({ body }) => JSON.parse(String(body)))).toContainEqual({
      XC_FNC: 'LearnSC',
      type: 'HmIP',
      key: 'A1B2',
      sgtin: 'ip_window 1',
    });
    // The filter picks offenders, meaning learn requests that are not POST or that carry the key
    // in the query, so an empty list is the good result.
    expect(learned.filter(({ method, query }) => method !== 'POST' || String(query).includes('A1B2'))).toEqual([]);
  });

  it('takes a scanned code unchanged, once more after a failure, and offers to keep it', async () => {
    // Bound before the spy replaces the method. Calling XC.callHost inside the mock would end up
    // in the mock again, without end.
    const callHost = XC.callHost.bind(XC);
    vi.spyOn(XC, 'callHost').mockImplementation((target, name, parameters, done) => {
      if (target !== 'barcodescanner') return callHost(target, name, parameters, done);
      // Answers true when asked whether there is a scanner, and the code for any other call to it.
      done?.({ value: name === 'supportScanner' || ' EQ01:7 ' });
    });
    const asked = vi.spyOn(gateway(), 'answer');
    prepareTrouble(gateway(), 'no device answers');
    openScreen('add-device', 2);
    await tapOn('QR Code', 'Homematic IP', 'Next', 'Scan QR Code', 'Teach with scanned QR code');
    await settled(() => expect(document.querySelector('.dialog')?.textContent).toContain('qr code archive'));
    // Requests without a body are read as an empty object, and those without a qrkey add nothing
    // to the list.
    const codes = asked.mock.calls.flatMap(([{ body }]) => JSON.parse(String(body || '{}')).qrkey ?? []);
    // Two entries from a single tap: the first attempt failed and was repeated by itself. The
    // blanks prove that a scanned code is not trimmed as a typed key is.
    expect(codes).toEqual([' EQ01:7 ', ' EQ01:7 ']);
    expect(newest(1)[0]).toMatchObject({ name: 'Homematic IP Switch', info: { vendor: 'homematic ip' } });
  });

  it('says that a device is known, stores nothing, and stays where it is', async () => {
    await typeKey('Window', 'ip_window 1');
    await tapOn('Next');
    await settled(() => expect(field('move')).not.toBeNull());
    // Counted after the first teach-in, so that only the second one, with the same SGTIN, could
    // change the number.
    const known = SystemData.getDevices().length;
    MPageHandler.back();
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    await typeKey('Window', 'ip_window 1');
    await tapOn('Next');
    await settled(() => expect(notice()).toContain('already exists'));
    expect(SystemData.getDevices()).toHaveLength(known);
    // The form is still open with its key. Trimmed here because the field may hold the key as it
    // was typed.
    expect(field('key')?.value.trim()).toBe('A1B2');
  });

  it('names the channels of a device together, and closes', async () => {
    const named: unknown[] = [];
    // Collects the index of each edited record, to compare with the three channels below.
    const events = MEvents.on(MEvents.DEVICE_EDITED, (_event, index) => named.push(index));
    await typeKey('Heater', 'ip_floor_heater 1');
    await tapOn('Next');
    await settled(() => expect(field('name')).not.toBeNull());
    field('name')!.value = ' Floor ';
    await tapOn('Save');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    // Taken off before the comparisons, so that a failing one leaves no listener behind for the
    // next test.
    events.off();
    // One entered name serves all channels: " Floor " loses its blanks and gets the channel's
    // number added.
    expect(newest(3).map(({ name }) => name)).toEqual(['Floor Channel 1', 'Floor Channel 2', 'Floor Channel 3']);
    // One event for each channel, in the order of the records and without repeats.
    expect(named).toEqual(newest(3).map(({ index }) => index));
  });

  it('keeps the channels of a device that the user leaves without a name', async () => {
    await typeKey('Heater', 'ip_floor_heater 1');
    await tapOn('Next');
    await settled(() => expect(field('name')).not.toBeNull());
    // Leaving by the back button must neither remove the records nor change the names they were
    // stored with.
    MPageHandler.back();
    await settled(() =>
      expect(newest(3).map(({ name }) => name)).toEqual([1, 2, 3].map((n) => `HomeMatic IP Heating Channel ${n}`)),
    );
  });
});

describe('settings', { timeout: 30_000 }, () => {
  async function taughtIp(category: string, sgtin: string): Promise<DeviceRecord> {
    await typeKey(category, sgtin);
    await tapOn('Next');
    await settled(() => expect(field('move')).not.toBeNull());
    // This has to be the stored record and not a copy, because later tests watch its info change
    // after a write.
    const [device] = newest(1);
    await tapOn('Save');
    // The page shown after the teach-in must be gone, or a later lookup by field name could still
    // find its fields.
    await settled(() => expect(document.querySelector('.device-settings')).toBeNull());
    return device!;
  }

  it('are those of one device, also when its gateway tells of it', async () => {
    await taughtIp('Window', 'ip_window 2');
    const known = SystemData.getDevices().length;
    // The gateway now reports the device that was just taught in. It has to be recognised by its
    // record and not added a second time.
    await new MGatewayDevicesSyncHandler().sync(1);
    expect(SystemData.getDevices()).toHaveLength(known);
  });

  it('write a mode at once, and take back what the device refuses', async () => {
    const device = await taughtIp('Window', 'ip_multi_input_bat 1');
    await settingsOf(device);
    const mode = () => field('input_mode')?.value;
    await tapOn('Shutter contact interface', 'Button');
    await settled(() => expect(device.info._target).toBe('button'));
    await settled(() => expect(mode()).toBe('button'));
    // From here on each request to the gateway fails, so the next choice cannot be written.
    vi.spyOn(gateway(), 'answer').mockRejectedValue(new Error('gone'));
    await tapOn('Button', 'Switch');
    await settled(() => expect(notice()).toContain('An error occurred'));
    // The list jumps back to the last mode that was accepted, and the record was never touched,
    // since it is stored only after a successful write.
    await settled(() => expect([mode(), device.info._target]).toEqual(['button', 'button']));
  });

  it('write run times, and follow a calibration to its end', async () => {
    const device = await taughtIp('Blind', 'ip_blind 1');
    await settingsOf(device);
    await settled(() => expect(field('time-bottom-top')?.value).toBe('23000'));
    await tapOn('Start calibration');
    await settled(() => expect(button('Stop calibration')?.hidden).toBe(false));
    // The text 'false' must not end the calibration; only the boolean two lines further down does.
    CommandHandler.setState(`${device.index}:calibration`, 'false');
    expect(button('Stop calibration')?.hidden).toBe(false);
    CommandHandler.setState(`${device.index}:calibration`, false);
    await settled(() => expect(notice()).toContain('Calibration completed'));
    // One more than the longest time allowed, so the form refuses it and the page stays open.
    field('time-bottom-top')!.value = '1000000';
    await tapOn('Save');
    await settled(() => expect(notice()).toContain('between 0 and 999999'));
    field('time-bottom-top')!.value = '25000';
    // A time of 0 is left out of what is written, so the expected runtime holds only up, and
    // lamella is empty as this device has no such times.
    field('time-top-bottom')!.value = '0';
    const asked = vi.spyOn(gateway(), 'answer');
    await tapOn('Save');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    const bodies = asked.mock.calls.map(([{ body }]) => body && JSON.parse(String(body)));
    expect(bodies.find((body) => body?.XC_FNC === 'setHMConfig')?.data).toEqual({
      runtime: { up: 25000 },
      lamella: {},
    });
  });

  it('write the run times among all that a device at a newer gateway keeps', async () => {
    SystemData.save(homeConfig(['workshop']));
    takeInHand(road.home, 'shading');
    // Taught in while the newer gateway is the only one; the record is then carried over into a
    // home with two.
    const device = await taughtIn('Blind', 'HomeMatic', 'CONTINUE');
    MPageHandler.back();
    await settled(() => expect(field('name')).toBeNull());
    // The home's first gateway is an older one.
    SystemData.save({ ...homeConfig(['home', 'workshop']), devices: [device] });
    await settingsOf(device);
    await settled(() => expect(field('time-top-bottom')?.value).toBe('21.5'));
    // A decimal comma is accepted and reaches the gateway as 12.5.
    field('time-top-bottom')!.value = '12,5';
    const asked = vi.spyOn(road.home.gateways.workshop, 'answer');
    await tapOn('Save');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    const bodies = asked.mock.calls.map(([{ body }]) => body && JSON.parse(String(body)));
    // The whole parameter set goes back, not just the changed time. What the form does not show,
    // here TRANSMIT_TRY_MAX, keeps its value and even its type.
    expect(bodies.find((body) => body?.XC_FNC === 'setHMConfig')?.data).toEqual({
      MASTER: {
        CHANGE_OVER_DELAY: '0.5',
        REFERENCE_RUNNING_TIME_BOTTOM_TOP: '23',
        REFERENCE_RUNNING_TIME_TOP_BOTTOM: '12.5',
        TRANSMIT_TRY_MAX: 6,
      },
    });
  });

  it('end the calibration of a shading actuator when the user taps beside the dialog', async () => {
    const device = await taughtIp('Blind', 'ip_shading 1');
    await settingsOf(device);
    const asked = vi.spyOn(gateway(), 'answer');
    await tapOn('Change top position');
    await settled(() => expect(document.querySelector('.dialog')).not.toBeNull());
    press(document.querySelector('.dialog .img-btn'));
    MPageHandler.back();
    // All bodies joined into one text, so that a single pattern can check their order.
    const told = (): string => asked.mock.calls.map(([{ body }]) => String(body)).join();
    // Waiting for the abort first makes the checks below meaningful: by then the dialog has told
    // the device everything about its end.
    await settled(() => expect(told()).toContain('calibrationAbort'));
    expect(told()).toMatch(/calibrationStart100.*calibrationStepUp/);
    expect(told()).not.toContain('calibrationFinish');
  });
});

it('a direct link counts as made when only the answer got lost', async () => {
  // This thermostat belongs to the simulated home from the start and needs no teach-in.
  const thermostat = SystemData.getDevices(({ info }) => info.data === 'ip_wallthermo')[0]!;
  await settingsOf(thermostat);
  await tapOn('HmIP Direct links');
  loseAnswer(road.home, 'AddLink');
  await tapOn('Radiator (Bedroom)');
  // The answer never arrives, yet the user must read that the link was made and see the radiator
  // ticked.
  await settled(() => expect(notice()).toBe(MUI.text('direct_link_add')));
  expect(document.querySelector('.list-item.checked')?.textContent).toBe('Radiator (Bedroom)');
});
