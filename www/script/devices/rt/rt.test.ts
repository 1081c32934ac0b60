/** RT receivers never answer: only a user who saw the device react has it stored, and otherwise it forgets the address. */
import { expect, it, vi } from 'vitest';
import { happeningsOf } from '../../../../simulator/control/happenings';
import { button, field, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import type { CatalogItem } from '../catalogs/items';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { storedDevice } from '../testing';
import '../index';
import { explain } from './products';

const road = useHome();
/**
 * A function, so that each check reads the receivers as they are at that moment.
 */
const receivers = () => road.home.gateways.home.devices.filter(({ about }) => about.type === 'RT');

it('is stored after a "yes" only', { timeout: 30_000 }, async () => {
  // The counts before the start are the measure, so the test does not depend on how many devices
  // the simulated home begins with.
  const [devices, taught] = [SystemData.getDevices().length, receivers().length];
  openScreen('add-device', 2);
  await tapOn('Blind', 'Somfy RTS', 'Learn', 'no', 'Retry');
  expect([SystemData.getDevices().length, receivers().length]).toEqual([devices, taught]);

  // The device's back key works where the arrows are hidden.
  await tapOn('Learn');
  // While the question is open the receiver has already learned the address, hence one more than
  // before. Going back gives neither "yes" nor "no", and the address must be deleted all the same.
  await settled(() => expect(button('yes')).toBeDefined());
  expect(receivers()).toHaveLength(taught + 1);
  expect(happeningsOf(road.home)[0]?.what).toMatch(/^New receiver: moved/);
  MPageHandler.back();
  await settled(() => expect(receivers()).toHaveLength(taught));
  expect(SystemData.getDevices()).toHaveLength(devices);

  // The screen just left has to be gone from the page list before the second attempt starts.
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  const device = await taughtIn('Blind', 'Somfy RTS', 'Learn', 'yes');
  expect(device).toMatchObject({ name: 'Somfy RTS Shutter', info: { type: 'RT', data: 'shutter', vendor: 'somfy' } });
  // The stored record must carry an address that a receiver really knows, or its commands would
  // reach nothing.
  expect(receivers().map(({ about }) => about.address)).toContain(device.info.address);
});

// The first text is found among Erfal's models once " RTS" is added to their names, so it is
// called a blind although its kind is "jalousie". The other two are not found there: the kind
// "switch" names the second, and the vendor picks the wording of the third.
it.each([
  ['Maxi Line Plus RTS', 'erfal', 'jalousie', /^Put the Blind into/, /shortly move$/],
  ['Somfy RTS', 'somfy', 'switch', /^Put the Switch into/, /turning on and off briefly/],
  ['Light', 'mhz', 'light', /^Put the device into/, /dimming up and down/],
])('%s is named as what it is', (text, vendor, kind, instruction, hint) => {
  const told = explain({ text, vendor } as CatalogItem, kind);
  expect(told.instruction.toString()).toMatch(instruction);
  expect(told.hint.toString()).toMatch(hint);
});

it('has settings for its maker’s products', async () => {
  const kinds = async (info: object): Promise<string[]> => {
    const root = document.createElement('div');
    const view = await MDeviceSettingsViewFactory.getView(storedDevice({ type: 'RT', data: 'shutter', ...info }));
    // The spy has to be set before render, which is when the list is asked for. An empty result
    // means that the list was empty or never requested.
    const select = vi.spyOn(view as unknown as { _getTargetList(): { value: string }[] }, '_getTargetList');
    view.render(root);
    expect(root.querySelector<HTMLInputElement>('input[name=name]')?.value).toBe('Lamp');
    return select.mock.results.flatMap(({ value }) => value.map((choice: { value: string }) => choice.value));
  };
  expect(await kinds({ vendor: 'jab', _model: 'pr57te' })).toEqual(['double_roller']);
  // No entry names "ae10", so it gets the choices for other models; "pr57te" above has an entry
  // with a single product.
  expect(await kinds({ vendor: 'jab', _model: 'ae10' })).toEqual(['pleated', 'roller']);
  expect(await kinds({ vendor: 'erfal', _target: 'curtain' })).toEqual([]);
  expect(await kinds({ vendor: 'mhz', _target: 'awning' })).toContain('awning');
  expect(await kinds({ vendor: 'mhz', data: 'light', _target: 'light' })).toEqual([]);
  expect(field('name')).toBeNull();
});
