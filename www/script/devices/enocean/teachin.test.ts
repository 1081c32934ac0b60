/** EnOcean devices are taught in on the simulated home, and run into what can go wrong. */
import { describe, expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../../simulator/gateway/trouble';
import { field, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { XC } from '../../core/host';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '../index';

/**
 * Taps through the teach-in pages against a simulated gateway and compares the app's records with
 * the gateway's entries afterwards. prepareTrouble has to be called before the taps that start the
 * teach-in, as it decides how the gateway answers. Much of it turns on a device that the gateway
 * knows already: its old entry is deleted, the teach-in begins again, and the app's record is
 * renewed in place instead of doubled. For QR codes, holdUp stands in for the scanner of the host.
 */
const road = useHome();
/**
 * Empty once the page is closed, so a check for a text fails instead of throwing.
 */
const page = (): string => document.querySelector('#add-device main')?.textContent ?? '';
/**
 * The name field appears when the teach-in has succeeded and the new device can be set up.
 */
const isSetUp = (): Promise<void> => settled(() => expect(field('name')).not.toBeNull());
const SENSOR = ['Water', 'Afriso', 'WaterSensor eco', 'CONTINUE'];

describe('an EnOcean device', { timeout: 30_000 }, () => {
  it('is taught in, and once more after its old entry was deleted', async () => {
    const { name, info, index } = await taughtIn(...SENSOR);
    expect([name, info]).toMatchObject([
      'afriso Water detector',
      { type: 'ENOCEAN', data: 'afriso_water_eco', sid: expect.any(String), gateway: 1 },
    ]);
    const count = SystemData.getDevices().length;
    MPageHandler.back();
    await settled(() => expect(document.querySelector('#add-device')).toBeNull());

    // Saved under the old index, this replaces the record. The sid "gone" matches no entry, so the
    // last check passes only if the new sid was written.
    SystemData.saveDevice({ name: 'Cellar', index, info: { ...info, sid: 'gone' } });
    const gateway = road.home.gateways.home;
    // Spied on only now, so that the requests of the first teach-in are not counted.
    const carryOut = vi.spyOn(gateway, 'carryOut');
    prepareTrouble(gateway, 'the device is known');
    openScreen('add-device', 2);
    await tapOn(...SENSOR);
    await settled(() => expect(page()).toContain('must first be deleted'));
    // "Yes" has the old entry deleted; "CONTINUE" starts the teach-in again from the step that
    // tells what to do.
    await tapOn('Yes', 'CONTINUE');
    await isSetUp();
    const asked = carryOut.mock.calls.flatMap(([, , values]) => values?.XC_FNC ?? []);
    // The first LearnSC is refused because the device is known, delSensor removes its entry, and
    // the second succeeds. Requests for states are left out, as they do not belong to this order.
    expect(asked.filter((name) => name !== 'getStates')).toEqual(['LearnSC', 'delSensor', 'LearnSC']);
    expect(SystemData.getDevices()).toHaveLength(count);
    expect(SystemData.getDevice(index)).toMatchObject({
      name: 'Cellar',
      info: { sid: gateway.devices.at(-1)?.about.sid },
    });
  });

  it('that is taught in again as another model is that from then on, under its name and in its room', async () => {
    const device = await taughtIn('Window', 'Eimsig', 'FGSE,FSE,USE (A5-14-09)', 'CONTINUE');
    MPageHandler.back();
    await settled(() => expect(document.querySelector('#add-device')).toBeNull());
    // Name and room differ from what the teach-in gave, so the end shows whether they survive.
    SystemData.saveDevice({ ...device, name: 'Attic', room: 1 });
    const { length } = SystemData.getDevices();

    // The user holds the same one.
    const { devices } = road.home.gateways.home;
    const known = devices.find(({ about }) => about.address === device.info.address)!;
    // The gateway's entry changes its profile while the app still has the old one. As the data
    // differ, storeNew takes over the fields of KIND too, not only those of RENEWED.
    known.about.data = 'a5-14-0a';
    prepareTrouble(road.home.gateways.home, 'the device is known');
    openScreen('add-device', 2);
    await tapOn('Window', 'Eimsig', 'FGSE (A5-14-0A)', 'CONTINUE', 'Yes', 'CONTINUE');
    await isSetUp();
    expect(SystemData.getDevices()).toHaveLength(length);
    expect(SystemData.getDevice(device.index)).toMatchObject({ name: 'Attic', room: 1, info: { data: 'a5-14-0a' } });
  });

  it('whose profile the catalog writes in capitals shows what it measures', async () => {
    const { info, index } = await taughtIn('CO2', 'Eltako', 'FCO2TF', 'CONTINUE', 'Continue');
    // Stored in small letters whatever the catalog writes; the reading below has to arrive under
    // this profile.
    expect(info.data).toBe('a5-09-04');
    const { home } = road.home.gateways;
    const sensor = home.devices.find(({ about }) => about.address === info.address)!;
    sensor.set({ co2: 812 });
    // Setting the state changes only the simulated device; the report brings it to the app, which
    // keeps it under index and state name.
    home.report(sensor);
    await settled(() => expect(CommandHandler.getCurrentState(`${index}:co2`)).toBe(812));
  });

  it.each([
    ['no device answers', 'Error while learning'],
    ['the device’s memory is full', 'completely occupied'],
    ['another teach-in runs', 'still running'],
    ['the gateway is full', 'Max. amount'],
  ])('is not stored when %s', async (trouble, told) => {
    const count = SystemData.getDevices().length;
    prepareTrouble(road.home.gateways.home, trouble);
    openScreen('add-device', 2);
    await tapOn(...SENSOR);
    await settled(() => expect(notice()).toContain(told));
    expect(SystemData.getDevices()).toHaveLength(count);
    // The trouble strikes once: the same page can be used for another try, and that one succeeds.
    await tapOn('CONTINUE');
    await isSetUp();
  });

  it('that is known is left alone when the user says no', async () => {
    prepareTrouble(road.home.gateways.home, 'the device is known');
    openScreen('add-device', 2);
    await tapOn(...SENSOR, 'No');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    // Leaving by "No" ends the teach-in with a LearnFailure inside, which must not show up as an
    // error notice.
    expect(notice()).toBe('');
  });
});

/** The code that the scanner will see. */
function holdUp(code: string): void {
  // The original is bound before the spy takes its place; calling XC.callHost from within the mock
  // would call the mock again without end.
  const callHost = XC.callHost.bind(XC);
  vi.spyOn(XC, 'callHost').mockImplementation((target, name, args, done) => {
    if (target !== 'barcodescanner') return callHost(target, name, args, done);
    // Asked whether there is a scanner, it answers true; other calls to the scanner get the code.
    done?.({ value: name === 'supportScanner' || code });
  });
}

it('needs a code only once, and says what to do before another try', { timeout: 30_000 }, async () => {
  holdUp('00042F#05123456');
  prepareTrouble(road.home.gateways.home, 'the device is known');
  openScreen('add-device', 2);
  await tapOn('QR Code', 'eltako', 'Scan QR Code', 'Yes');
  // The label is known from the first reading, so firstStep shows the waiting text and asks for no
  // second scan.
  await settled(() => expect(page()).toContain('put the device into teach-in mode'));
  await tapOn('CONTINUE');
  await settled(() => expect(page()).toContain('Learning successful'));
  await tapOn('Continue');
  await isSetUp();
  expect(SystemData.getDevices().at(-1)?.info).toMatchObject({
    data: 'eltako_tf_switch',
    address: '05123456',
    br: '62',
  });
});

it('takes an Opus actuator over by its QR code, a device for each channel', { timeout: 30_000 }, async () => {
  const key = '0123456789ABCDEF0123456789ABCDEF';
  // The address asked for below is the end of the first part, 05123456, and the code is what
  // follows 14Z.
  holdUp(`30S000005123456+1P004000000006+10Z1+14Z${key}`);
  const asked = vi.spyOn(road.home.gateways.home, 'carryOut');
  await taughtIn('QR Code', 'opus', 'Scan QR Code');
  // Looks for this request among all the calls, since others may come before or after it.
  expect(asked.mock.calls.map(([, , values]) => values)).toContainEqual({
    XC_FNC: 'remoteCommissioningENOCEAN',
    type: 'ENOCEAN',
    data: 'opus_bridge_switch2k',
    vendor: 'opus',
    adr: '05123456',
    code: key,
  });
  const names = SystemData.getDevices()
    .slice(-2)
    .map(({ name }) => name);
  expect(names).toEqual(['opus Switch Channel 1', 'opus Switch Channel 2']);
  // Both channels are stored, but only the last one, channel 2, is offered for naming.
  expect(field('name')?.value).toBe(names[1]);
});
