/** The life of an IT device on the simulated gateway: taught in, named, switched, renamed and deleted. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { MUpdateHandler } from '../../services/updates';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';

let home: Home;
let host: TestHost;

class Below extends View {
  render(): void {}
}

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig(['home']));
  document.body.replaceChildren();
  MUI.init();
  new MViewPage({ id: 'below', view: new Below(), asRoot: true });
  MUpdateHandler.openSocket();
});
afterEach(() => {
  new MViewPage({ id: 'end', view: new Below(), asRoot: true });
  MUpdateHandler.stopSocket();
  host.close();
  vi.restoreAllMocks();
});

/** Screens are loaded, and the gateway takes its time. */
const settled = <T>(check: () => T | Promise<T>): Promise<T> => vi.waitFor(check, 10_000);

/** What can be tapped on the top page or in a dialog, by its text. */
const button = (name: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('[role=button], button')].findLast(
    (element) => element.textContent?.trim().toLowerCase() === name.toLowerCase() && !element.closest('[inert]'),
  );
const tapOn = async (name: string): Promise<void> => {
  const found = await settled(() => button(name) ?? expect.fail(`no "${name}"`));
  press(found);
  found.blur();
};
const notice = (): string => document.querySelector('.noty')?.textContent ?? '';
const nameField = (): HTMLInputElement | null => document.querySelector('input[name=name]');
const radioDevice = (address?: string) => home.gateways.home.devices.find(({ about }) => about.address === address);

const pictureOf = (row: HTMLElement) => row.querySelector('.device-row-icon')?.getAttribute('src')?.split('icons/')[1];

function shown(device: DeviceRecord): HTMLElement {
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  return list;
}

async function taughtIn(...choices: string[]): Promise<DeviceRecord> {
  const known = SystemData.getDevices().length;
  openScreen('add-device', 2);
  for (const choice of choices) await tapOn(choice);
  await settled(() => expect(nameField()).not.toBeNull());
  const devices = SystemData.getDevices();
  expect(devices).toHaveLength(known + 1);
  return devices.at(-1)!;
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

    nameField()!.value = 'Reading lamp';
    await tapOn('Save');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    expect(SystemData.getDevice(device.index)?.name).toBe('Reading lamp');

    const row = shown(device);
    press(row.querySelector('[role=switch]'));
    await settled(() => expect(radioDevice(device.info.address)?.states.switchState).toBe('on'));
    await settled(() => expect(pictureOf(row)).toBe('switch/on.png'));

    const settings = await MDeviceSettingsViewFactory.getView(device);
    new MViewPage({ id: 'device-settings', view: settings });
    await settled(() => expect(nameField()?.value).toBe('Reading lamp'));
    await tapOn('Delete');
    await tapOn('Yes');
    await settled(() => expect(SystemData.getDevice(device.index)).toBeUndefined());
    expect(radioDevice(device.info.address)).toBeUndefined();
  });

  it('is dimmed, moved and listened to', async () => {
    const deviceNamed = (name: string) => SystemData.getDevices((device) => device.name === name)[0]!;
    const light = deviceNamed('Ceiling light');
    const dimmer = shown(light);
    press(dimmer.querySelector('.text-btn:last-child'));
    await settled(() => expect(radioDevice(light.info.address)?.states.dimmerState).toBe(0));
    await settled(() => expect(pictureOf(dimmer)).toBe('dimmer/off.png'));

    const shutter = await taughtIn('Blind', 'Intertechno', 'CONTINUE');
    press(shown(shutter).querySelector('.img-btn'));
    await settled(() => expect(radioDevice(shutter.info.address)?.states.state).toBe('on'));

    const door = deviceNamed('Garden door');
    const sensor = radioDevice(door.info.address)!;
    const row = shown(door);
    sensor.set({ doorState: 'open' });
    home.gateways.home.report(sensor);
    await settled(() => expect(pictureOf(row)).toBe('door/open.png'));
  });

  it('is taught in without its remote control, at an address that nobody has', async () => {
    vi.spyOn(Math, 'random')
      .mockReturnValueOnce((0x1a2b - 0x1111) / 57070)
      .mockReturnValueOnce(0.99999);
    const asked = vi.spyOn(home.gateways.home, 'answer');
    const device = await taughtIn('Light', 'Intertechno', 'Dimmer', 'Next');
    expect(device).toMatchObject({ name: 'Intertechno Dimmer', info: { data: 'dimmer', address: 'EFFE008.0' } });
    const bodies = asked.mock.calls.map(([{ body }]) => body && JSON.parse(String(body)));
    expect(bodies).toContainEqual({ XC_FNC: 'SendSC', type: 'IT', data: 'EFFE0090', mode: 'learn' });
    expect(bodies).toContainEqual({ XC_FNC: 'AddSensor', type: 'IT', adr: 'EFFE0080' });
  });

  it('is not stored when the gateway refuses it or knows nothing new', async () => {
    const known = SystemData.getDevices().length;
    openScreen('add-device', 2);
    await tapOn('Door');
    await tapOn('Intertechno');
    const { home: gateway } = home.gateways;
    const answer = gateway.answer.bind(gateway);
    vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
      if (String(request.body).includes('LearnSC')) throw new Error('gone');
      return answer(request);
    });
    await tapOn('CONTINUE');
    await settled(() => expect(notice()).toContain('No teach-in devices'));
    expect(SystemData.getDevices()).toHaveLength(known);
  });
});
