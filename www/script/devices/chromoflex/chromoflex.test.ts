/** Chromoflex controllers: taught in by their group, and coloured by as many channels as they have. */
import { beforeEach, expect, it, vi } from 'vitest';
import { newDevice } from '../../../../simulator/gateway/device';
import { field, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceInfo } from '../../core/records';
import { openScreen } from '../../ui/routes';
import { storedDevice } from '../testing';
import '../index';
import { MCfDetailView } from './detail';

const road = useHome();
/**
 * Holds a pair of value and ext for each command that the mock in strip() takes. It is emptied
 * before each test because the colour test compares the whole list.
 */
const sent: unknown[][] = [];
beforeEach(() => {
  sent.length = 0;
});

/** Whose wheel can be turned without a finger. */
class Strip extends MCfDetailView {
  /**
   * colourTo is protected, so a subclass is needed to call it from a test.
   */
  pickColour = (digits: string): void => this.colourTo(digits);
}
/**
 * The states are set before the view is built, under the device's index and the state's name. The
 * mock keeps commands from being carried out and notes them in `sent`. Nothing is drawn until a
 * test calls render.
 */
function strip(fields: Partial<DeviceInfo>, states: Record<string, string | number> = {}): Strip {
  const device = storedDevice({ gateway: 1, ...fields });
  for (const [name, value] of Object.entries(states)) CommandHandler.setState(`${device.index}:${name}`, value);
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, { value, ext }) => void sent.push([value, ext]));
  return new Strip(device);
}

// The ER shutter already holds 000010, yet the Chromoflex gets that same address: a device of
// another system doesn't block it.
it('is taught in by its group, which other systems may have too', { timeout: 30_000 }, async () => {
  storedDevice({ type: 'ER', data: 'shutter', address: '000010', gateway: 1 });
  const device = await taughtIn('Light', 'Barthelme', 'Chromoflex Pro', 'CONTINUE');
  expect(device).toMatchObject({
    name: 'Chromoflex PRO',
    info: { type: 'CF4', address: '000010', data: '4', _target: 'wheel' },
  });
  // The dialog has to be gone before it is opened again, or the next taps could land in the old
  // one.
  await tapOn('Save');
  await settled(() => expect(document.querySelector('#add-device')).toBeNull());

  // The device just saved is a CF4, and a Chromoflex 3 is still refused: the two kinds share one
  // range of groups.
  openScreen('add-device', 2);
  await tapOn('Light', 'Barthelme', 'Chromoflex 3', 'CONTINUE');
  await settled(() => expect(notice()).toContain('already exists'));
  // Watched only from here on, so that the requests of the first, successful round don't count. A
  // single space must be treated as no value, and AddSensor must not reach the gateway.
  const asked = vi.spyOn(road.home.gateways.home, 'answer');
  field('address')!.value = ' ';
  await tapOn('CONTINUE');
  await settled(() => expect(notice()).toContain('Value required'));
  expect(asked.mock.calls.some(([{ body }]) => String(body).includes('AddSensor'))).toBe(false);
});

// The device is put straight into the gateway's list and not stored in the app, so being known to
// the gateway alone must not lead to a refusal.
it('is added when the gateway has it already', { timeout: 30_000 }, async () => {
  road.home.gateways.home.devices.push(newDevice({ type: 'CF4', address: '000010', sid: '99' }));
  expect(await taughtIn('Light', 'Barthelme', 'Chromoflex Pro', 'CONTINUE')).toMatchObject({ info: { type: 'CF4' } });
});

// A CF3 gets six digits and a CF4 eight, even with only three channels, where the last pair is 00.
// With four channels the last pair depends on the colour: FFEBEB gets FF and EAFFFF gets 00, so it
// can't be a fixed ending.
it.each([
  ['CF3', '3', 'FFFFFF', 'FFFFFF'],
  ['CF4', '3', 'FFFFFF', 'FFFFFF00'],
  ['CF4', '4', 'FFEBEB', 'FFEBEBFF'],
  ['CF4', '4', 'EAFFFF', 'EAFFFF00'],
])('a %s with %s channels is sent %s as %s', (type, data, picked, digits) => {
  strip({ type, data, _target: 'wheel' }).pickColour(picked);
  expect(sent).toEqual([['rgb', digits]]);
});

// The colour FF004080 gives FF, 00, 40 and 80, that is 255, 0, 64 and 128 of 256, shown as 100, 0,
// 25 and 50. The two-channel strip has no states set, so both of its bars stand at 0.
it.each([
  ['2', 2, ['0', '0']],
  ['4', 4, ['100', '0', '25', '50']],
])('with %s channels and no wheel it has %i bars', (data, count, values) => {
  const root = document.createElement('div');
  strip({ type: 'CF4', data, _target: 'slider' }, data === '4' ? { color: 'FF004080' } : {}).render(root);
  const bars = [...root.querySelectorAll('.color-slider [role=slider]')];
  expect(bars).toHaveLength(count);
  // Where the DOM doesn't offer ariaValueNow as a property, the attribute is read instead.
  expect(bars.map((bar) => bar.ariaValueNow ?? bar.getAttribute('aria-valuenow'))).toEqual(values);
  expect(root.querySelector('.color-wheel')).toBeNull();
});
