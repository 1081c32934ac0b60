/** The life of an IT device on the simulated gateway: taught in, named, switched, renamed and deleted. */
import { describe, expect, it, vi } from 'vitest';
import { field, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import type { DeviceRecord } from '../../core/records';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';

const road = useHome();
/**
 * Looks among the simulated gateway's own devices, not in the app's records, so a test can tell
 * what really arrived there.
 */
const radioDevice = (address?: string) =>
  road.home.gateways.home.devices.find(({ about }) => about.address === address);

/**
 * Keeps what follows `icons/`, so a source that ends in `icons/switch/on.png` gives
 * `switch/on.png`. A row without a picture gives undefined.
 */
const pictureOf = (row: HTMLElement) => row.querySelector('.device-row-icon')?.getAttribute('src')?.split('icons/')[1];

/**
 * The row is rendered into an element outside the document. Tests that need it inside append it
 * themselves.
 */
function shown(device: DeviceRecord): HTMLElement {
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  return list;
}

describe('an IT device', { timeout: 30_000 }, () => {
  it('is taught in, named, switched, renamed and deleted', async () => {
    const device = await taughtIn('Switch', 'Intertechno', 'CONTINUE');
    expect(device).toMatchObject({
      name: 'Intertechno Switch',
      room: 2,
      info: { type: 'IT', data: 'switch', gateway: 1 },
    });
    expect(radioDevice(device.info.address)).toBeDefined();

    field('name')!.value = 'Reading lamp';
    await tapOn('Save');
    // Waits until only the page below is left before the stored name is read, as saving goes on
    // after the tap.
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    expect(SystemData.getDevice(device.index)?.name).toBe('Reading lamp');

    const row = shown(device);
    press(row.querySelector('[role=switch]'));
    await settled(() => expect(radioDevice(device.info.address)?.states.switchState).toBe('on'));
    await settled(() => expect(pictureOf(row)).toBe('switch/on.png'));

    const settings = await MDeviceSettingsViewFactory.getView(device);
    new MViewPage({ id: 'device-settings', view: settings });
    await settled(() => expect(field('name')?.value).toBe('Reading lamp'));
    await tapOn('Delete');
    await tapOn('Yes');
    await settled(() => expect(SystemData.getDevice(device.index)).toBeUndefined());
    // The device has to be gone on both sides: from the app's data and from the gateway's list.
    expect(radioDevice(device.info.address)).toBeUndefined();
  });

  it('is dimmed, moved and listened to', async () => {
    const deviceNamed = (name: string) => SystemData.getDevices((device) => device.name === name)[0]!;
    const light = deviceNamed('Ceiling light');
    const dimmer = shown(light);
    // The last text button dims to 0, and the first one further down switches the lamp on again.
    press(dimmer.querySelector('.text-btn:last-child'));
    await settled(() => expect(radioDevice(light.info.address)?.states.dimmerState).toBe(0));
    await settled(() => expect(pictureOf(dimmer)).toBe('dimmer/off.png'));
    press(dimmer.querySelector('.text-btn'));
    // One second is less than the 2000 milliseconds after which the row reads a dimmed lamp, so
    // the picture is not meant to wait for that reading.
    await vi.waitFor(() => expect(pictureOf(dimmer)).toBe('dimmer/on.png'), 1000);

    const shutter = await taughtIn('Blind', 'Intertechno', 'CONTINUE');
    press(shown(shutter).querySelector('.img-btn'));
    await settled(() => expect(radioDevice(shutter.info.address)?.states.state).toBe('on'));

    const door = deviceNamed('Garden door');
    const sensor = radioDevice(door.info.address)!;
    const row = shown(door);
    sensor.set({ doorState: 'open' });
    // `set` changes only the simulated sensor. The row hears of it through this report.
    road.home.gateways.home.report(sensor);
    await settled(() => expect(pictureOf(row)).toBe('door/open.png'));
  });

  it('is dimmed without a jump of its slider, though it is switched on first', async () => {
    const light = SystemData.getDevices((device) => device.name === 'Ceiling light')[0]!;
    const row = shown(light);
    document.body.append(row);
    const told: string[] = [];
    // Notes each text that the row shows on the way. A jump to full level may last only a moment,
    // and a look at the end would miss it.
    const changes = new MutationObserver(() => told.push(row.textContent ?? ''));
    changes.observe(row, { subtree: true, childList: true, characterData: true });
    const lamp = radioDevice(light.info.address)!;
    const slider = row.querySelector('[role=slider]')!;
    // Pressing and releasing the key make one whole step of the slider; the level is sent once it
    // is let go.
    for (const type of ['keydown', 'keyup'])
      slider.dispatchEvent(new KeyboardEvent(type, { key: 'ArrowRight', bubbles: true }));
    const level = Number(slider.ariaValueNow);
    await settled(() => expect(lamp.states.dimmerState).toBe(level));
    // Gives late messages time to arrive, so that a jump caused by them is still noted.
    await pause(100);
    expect([slider.ariaValueNow, told.filter((text) => text.includes('100 %'))]).toEqual([String(level), []]);
    changes.disconnect();
  });

  // The numbers are the lamp's level at the first and at the second reading. A 100 at the first
  // may be the leftover of switching on and is not drawn; a 100 at the second comes after the
  // settling time and counts.
  it.each([
    ['stays where it was let go while its gateway hears late of that', 100, 99, '99'],
    ['shows in the end that somebody else has turned it up', 99, 100, '100'],
  ])('is dimmed, and its slider %s', async (_what, first, then, shownAtLast) => {
    const light = SystemData.getDevices((device) => device.name === 'Ceiling light')[0]!;
    const lamp = radioDevice(light.info.address)!;
    const { home: gateway } = road.home.gateways;
    const row = shown(light);
    document.body.append(row);
    const slider = row.querySelector('[role=slider]')!;
    lamp.set({ dimmerState: 100 });
    gateway.report(lamp);
    await settled(() => expect(slider.ariaValueNow).toBe('100'));
    // With reports silenced, the row can learn of a new level only by its own two readings.
    vi.spyOn(gateway, 'report').mockReturnValue();
    for (const type of ['keydown', 'keyup'])
      slider.dispatchEvent(new KeyboardEvent(type, { key: 'ArrowLeft', bubbles: true }));
    await settled(() => expect(lamp.states.dimmerState).toBe(99));
    lamp.set({ dimmerState: first });
    // The readings come about 2000 and 4000 milliseconds after dimming, so 3000 lies between them:
    // the first has passed, and the second will find the next level.
    await pause(3000);
    expect(slider.ariaValueNow).toBe('99');
    lamp.set({ dimmerState: then });
    // Brings the wait to about 5000 milliseconds, past the second reading.
    await pause(2000);
    await settled(() => expect(slider.ariaValueNow).toBe(shownAtLast));
  });

  it('is taught in without its remote control, at an address that nobody has', async () => {
    // 57070 is the number of possible values, 0xeffe + 1 - 0x1111. The first draw aims at
    // `1A2B008.0`, which has to be passed over as taken. The second gives 0x1111 + 57069, which is
    // 0xeffe, the highest value there is.
    vi.spyOn(Math, 'random')
      .mockReturnValueOnce((0x1a2b - 0x1111) / 57070)
      .mockReturnValueOnce(0.99999);
    const asked = vi.spyOn(road.home.gateways.home, 'answer');
    const device = await taughtIn('Light', 'Intertechno', 'Dimmer', 'Next');
    expect(device).toMatchObject({ name: 'Intertechno Dimmer', info: { data: 'dimmer', address: 'EFFE008.0' } });
    // Requests without a body stay as they are, since parsing them would throw.
    const bodies = asked.mock.calls.map(([{ body }]) => body && JSON.parse(String(body)));
    // The address `EFFE008.0` loses its dot and becomes `EFFE0080`. The telegram keeps its first
    // six digits and ends in 90, while `AddSensor` gets all eight.
    expect(bodies).toContainEqual({ XC_FNC: 'SendSC', type: 'IT', data: 'EFFE0090', mode: 'learn' });
    expect(bodies).toContainEqual({ XC_FNC: 'AddSensor', type: 'IT', adr: 'EFFE0080' });
  });

  it('is not stored when the gateway refuses it or knows nothing new', async () => {
    const known = SystemData.getDevices().length;
    openScreen('add-device', 2);
    await tapOn('Door');
    await tapOn('Intertechno');
    const { home: gateway } = road.home.gateways;
    // Bound before the spy is set, or the replacement would call itself without end.
    const answer = gateway.answer.bind(gateway);
    vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
      // Only the request for learned devices fails; all others are answered as usual, so the
      // failure belongs to this one step.
      if (String(request.body).includes('LearnSC')) throw new Error('connection refused');
      return answer(request);
    });
    await tapOn('CONTINUE');
    await settled(() => expect(notice()).toContain('No teach-in devices'));
    // The number of devices is the same as before, so nothing half taught in was left behind.
    expect(SystemData.getDevices()).toHaveLength(known);
  });
});
