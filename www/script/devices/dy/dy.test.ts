/** Motors of DY, NY and DY2: what is stored of them, and a shutter that is asked where it is. */
import { expect, it, vi } from 'vitest';
import { settled, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { CatalogItem } from '../catalogs/items';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press } from '../testing';
import '../index';
import { MAddDy2DeviceView, MAddDyDeviceView, MDy2ShadingDetailView } from './screens';

/**
 * One home serves the whole file, so devices that a test stores can be met by the next.
 */
const road = useHome();

// The row reads the motor 0, 5 and 15 seconds after a command, which goes beyond the five seconds
// a test has by default.
it('a DY2 shutter shows where it is', { timeout: 20_000 }, async () => {
  const device = await taughtIn('Blind', 'Kaiser Nienhaus Mercato', 'Next');
  expect(device).toMatchObject({ name: 'Shutter', info: { type: 'DY2', data: 'shutter' } });
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  const picture = () => list.querySelector('.device-row-icon')?.getAttribute('src');
  // The last button of the row sends the shutter to 100, which the row, the detail screen and the
  // simulated motor then have to agree on.
  press([...list.querySelectorAll('.img-btn')].at(-1));
  await settled(() => expect(picture()).toContain('shutter/on.png'));
  const detail = document.createElement('div');
  (await MDeviceDetailViewFactory.getView(device))!.render(detail);
  await settled(() => expect(detail.querySelector('.shading-position')?.textContent).toContain('100'));
  expect(road.home.gateways.home.devices.at(-1)?.states.pos).toBe(100);
});

it('the slider of a DY2 shutter stays where it was released', async () => {
  // Nothing is taught in here: the test needs a DY2 motor that is stored already.
  const [device] = SystemData.getDevices(({ info }) => info.type === 'DY2');
  const screen = new MDy2ShadingDetailView(device!);
  screen.render(document.createElement('div'));
  // Every command succeeds at once, so that the wait for the read starts without a gateway.
  vi.spyOn(CommandHandler, 'execute').mockImplementation((_index, _command, _flag, done) => done?.(null));
  // Put in place after render, so reads asked for while drawing don't count.
  const asked = vi.spyOn(CommandHandler, 'getStatesForDevice').mockReturnValue();
  // Needed before the move, or its wait would run on the real clock.
  vi.useFakeTimers();
  (screen as unknown as { moveTo(position: number): void }).moveTo(40);
  // ARRIVAL waits 20 seconds: nothing may be read after 19, and exactly one read comes at 20. With
  // the reads of ON_THE_WAY, at 0, 5 and 15 seconds, the slider could jump back while the shutter
  // travels.
  await vi.advanceTimersByTimeAsync(19_000);
  expect(asked).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

// The number at the end counts the buttons of the row: up, stop and down, and a fourth for the
// favourite position where the entry has "pre". For NY the choice goes into _target, and data
// stays "shutter".
it.each([
  ['dy', { text: 'Brel M' }, 'blind', { type: 'DY', data: 'blind' }, 3],
  ['ny', { text: 'Nobily PRE Motor', pre: true }, 'blind', { type: 'NY', data: 'shutter', _target: 'blind' }, 4],
  ['dy2', { text: 'Mercato' }, 'shutter2', { type: 'DY2', data: 'shutter2' }, 3],
])('%s: %j as "%s"', async (value, entry, chosen, info, buttons) => {
  const Screen = value === 'dy2' ? MAddDy2DeviceView : MAddDyDeviceView;
  const item = { value, subtype: 'shading', target: null, ...entry } as CatalogItem;
  const screen = new Screen(2, item, SystemData.getGateways()[0]!);
  const root = document.createElement('div');
  screen.render(root);
  const form = screen as unknown as { _formBuilder: { setValue(name: string, value: string): void } };
  form._formBuilder.setValue('type-select', chosen);
  // Counted before the press, as the device may be stored at any time after it.
  const known = SystemData.getDevices().length;
  press(root.querySelector('#search-btn'));
  await settled(() => expect(SystemData.getDevices()).toHaveLength(known + 1));
  const device = SystemData.getDevices().at(-1)!;
  expect(device.info).toMatchObject(info);
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  expect(list.querySelectorAll('.img-btn')).toHaveLength(buttons);
});
