/** Zigbee lamps: those that answer are taught in at once, and each shows what it can do. */
import { expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { settled, tapOn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { Done } from '../../core/gateway';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press, storedDevice } from '../testing';
import '../index';
import { MZigbeeLightDetailView } from './screens';

useHome();

const lamp = (device: string) => ({ type: 'ZIGBEE', gateway: 1, endpoints: [{ id: 1, device }] });

it.each([
  ['one new lamp opens its settings', ['00158D01', 'AA000001'], 1],
  ['several go back', ['AA000001', 'AA000002'], 2],
])('%s', { timeout: 30_000 }, async (_case, addresses, count) => {
  SystemData.save(homeConfig(['workshop']));
  const known = SystemData.getDevices().length;
  const lamps = addresses.map((address) => ({ address, endpoints: [{ id: 1, device: '0101' }] }));
  const system = Systems.ZIGBEE as { learn(gateway: unknown, parameters: unknown, done: Done<object>): void };
  vi.spyOn(system, 'learn').mockImplementation((_gateway, _parameters, done) => done(null, lamps));
  openScreen('add-device', 2);
  await tapOn('Light', 'Zigbee Lampen (USB-Stick)', 'CONTINUE');
  await settled(() => expect(SystemData.getDevices()).toHaveLength(known + count));
  const { info } = SystemData.getDevices().at(-1)!;
  expect(info).toMatchObject({ type: 'ZIGBEE', gateway: gatewayIndex('workshop'), address: addresses.at(-1) });
  if (count === 1) await settled(() => expect(document.querySelector('.device-settings')).not.toBeNull());
  else await settled(() => expect(MPageHandler.list()).toEqual(['below']));
});

it.each([
  ['0100', [1, 0, 0, 0]],
  ['0101', [1, 1, 0, 0]],
  ['0220', [1, 1, 0, 1]],
  ['0210', [1, 1, 1, 1]],
])('a lamp of kind %s has a switch, a dial, a wheel and a bar as it needs them', (kind, counts) => {
  const root = document.createElement('div');
  new MZigbeeLightDetailView(storedDevice(lamp(kind))).render(root);
  const parts = ['[role=switch]', '.circle-slider', '.color-wheel', '.color-slider'];
  expect(parts.map((part) => root.querySelectorAll(part).length)).toEqual(counts);
});

it('comes back with a quarter of its light when it was dimmed down to nothing', () => {
  const device = storedDevice(lamp('0101'));
  CommandHandler.setState(`${device.index}:onoff`, 'off');
  CommandHandler.setState(`${device.index}:level`, 0);
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const root = document.createElement('div');
  new MZigbeeLightDetailView(device).render(root);
  press(root.querySelector('[role=switch]'));
  expect(sent.mock.calls.map(([, command]) => command)).toEqual([{ value: 'on' }]);
  expect(root.querySelector('.device-light-level')?.textContent).toBe('25 %');
});

it('is on as soon as its dial is turned up', () => {
  const device = storedDevice(lamp('0101'));
  CommandHandler.setStates(device, { onoff: 'off', level: 40 });
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const root = document.createElement('div');
  new MZigbeeLightDetailView(device).render(root);
  const dial = root.querySelector('.circle-slider[role=slider], .circle-slider [role=slider]');
  for (const type of ['keydown', 'keyup']) dial?.dispatchEvent(new KeyboardEvent(type, { key: 'End', bubbles: true }));
  expect(sent.mock.calls.map(([, command]) => command)).toEqual([{ value: 'dimTo', ext: 100 }]);
  expect(root.querySelector('[role=switch]')?.ariaChecked).toBe('true');
  expect(root.querySelector('.device-light-level')?.textContent).toBe('100 %');
});

it('is shown off in its row as soon as it is dimmed to nothing', () => {
  const device = storedDevice(lamp('0101'));
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const row = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(row);
  const slider = row.querySelector('[role=slider]');
  const picture = () => row.querySelector('.device-row-icon')?.getAttribute('src');
  expect(picture()).toContain('light/on.png');
  for (const type of ['keydown', 'keyup'])
    slider?.dispatchEvent(new KeyboardEvent(type, { key: 'Home', bubbles: true }));
  expect(picture()).toContain('light/off.png');
  expect(sent.mock.calls.map(([, command]) => command)).toEqual([{ value: 'dimTo', ext: 0 }]);
});
