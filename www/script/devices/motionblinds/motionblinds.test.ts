/** Motion blinds: two motors that belong together, and rows that show where the cloth hangs. */
import { expect, it, vi } from 'vitest';
import { field, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, StateMap } from '../../core/records';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press, storedDevice } from '../testing';
import '../index';

const road = useHome();
const motors = () => road.home.gateways.home.devices.filter(({ about }) => about.type === 'CL');

it('with two rails is taught in motor by motor, and one alone is forgotten', { timeout: 30_000 }, async () => {
  // The simulated home may hold CL motors from the start, so the test compares with this count and
  // not with zero.
  const known = motors().length;
  openScreen('add-device', 2);
  await tapOn('Blind', 'Motion Blinds', 'Top-Down - Bottom-up', 'Next', 'Next');
  await settled(() => expect(document.querySelector('.learn-text')?.textContent).toMatch(/^Motor 2/));
  // The first motor is already at the gateway while the screen still asks for the second.
  expect(motors()).toHaveLength(known + 1);
  // Leaving during the step of motor 2 must make the `finally` in `request` of the learn screen
  // delete motor 1. The count falls back to `known`, which shows that no half blind stays behind.
  MPageHandler.back();
  await settled(() => expect(motors()).toHaveLength(known));
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));

  openScreen('add-device', 2);
  await tapOn('Blind', 'Motion Blinds', 'Top-Down - Bottom-up', 'Next', 'Next');
  await settled(() => expect(document.querySelector('.learn-text')?.textContent).toMatch(/^Motor 2/));
  await tapOn('Next');
  await settled(() => expect(field('name')?.value).toBe('Top-Down - Bottom-up'));
  MPageHandler.back();
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  // The blind is one device in the app though the gateway has two motors. The device stored last
  // must carry the address of a motor that the gateway knows.
  expect(motors().map(({ about }) => about.address)).toContain(SystemData.getDevices().at(-1)?.info.address);
});

it('reports on its way, and stays where it is stopped', { timeout: 20_000 }, async () => {
  const device = await taughtIn('Blind', 'Motion Blinds', 'Roller Blind', 'Next');
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  // A roller's row has `UP_STOP_DOWN`, so up and stop come first. A venetian on a tablet would
  // start with a step button instead.
  const [up, stop] = list.querySelectorAll('.img-btn');
  const position = () => Number(CommandHandler.getCurrentState(`${device.index}:position`));
  // Set only after the blind is taught in, so that teaching runs with the home's usual value.
  vi.spyOn(road.home, 'patience', 'get').mockReturnValue(1000);
  press(up);
  await settled(() => expect(position()).toBeGreaterThan(0));
  press(stop);
  // Real time passes here, as this test has no fake timers: a blind that ignored the stop would go
  // on moving during the wait.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(position()).toBeLessThan(100);
});

/**
 * Renders the row of a device stored with these states and gives just the file name of its icon,
 * without the folder. It is undefined if the row has no icon.
 */
function picture(info: Partial<DeviceInfo>, states: StateMap): string | undefined {
  const device = storedDevice({ type: 'CL', gateway: 1, ...info });
  CommandHandler.setStates(device, states);
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  return list.querySelector('.device-row-icon')?.getAttribute('src')?.split('/').at(-1);
}
// The cases follow the order of `HANGINGS`, where the first fit wins. 100 and 80 miss "off", as 80
// is below 95, and fit "top"; 100 and 50 fall through to "middle". 50 and 50 fit no line and get
// the fallback "middle-2".
it.each([
  [100, 100, 'off'],
  [100, 80, 'top'],
  [100, 10, 'on'],
  [100, 50, 'middle'],
  [30, 0, 'down'],
  [50, 50, 'middle-2'],
])('between the rails at %i and %i it looks "%s"', (top, bottom, name) => {
  expect(picture({ data: 'top_down_bottom_up', _target: 'tdbu' }, { top, bottom })).toBe(`${name}.png`);
});
// 29 and 30 stand on both sides of the change from "on" to "middle", so a shifted limit shows at
// once.
it.each([
  [29, 'on'],
  [30, 'middle'],
  [75, 'off'],
])('that is open to %i percent looks "%s"', (position, name) => {
  // `_target` is looked at before `data`, so "roller" alone makes this a cloth.
  expect(picture({ data: 'blind', _target: 'roller' }, { position })).toBe(`${name}.png`);
});
