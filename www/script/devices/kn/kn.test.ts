/** A motor of 434 MHz, which the gateway drives by what its remote control sends. */
import { expect, it, vi } from 'vitest';
import { field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press, storedDevice } from '../testing';
import '../index';

const road = useHome();
const asked = (name: string) =>
  vi
    .mocked(road.home.gateways.home.answer)
    .mock.calls.map(([{ body }]) => body && JSON.parse(String(body)))
    .filter((values) => values?.XC_FNC === name);

it('is stored with a code for each key, and a key that wasn’t heard is asked for again', {
  timeout: 30_000,
}, async () => {
  const { home } = road.home.gateways;
  const answer = home.answer.bind(home);
  let isDeaf = true;
  vi.spyOn(home, 'answer').mockImplementation(async (request) => {
    if (!isDeaf || !String(request.body).includes('"Learn"')) return answer(request);
    isDeaf = false;
    return { status: 200, headers: {}, body: Buffer.from('{"XC_SUC":{}}') } as never;
  });
  openScreen('add-device', 2);
  await tapOn('Blind', 'Gaposa 434MHz', 'Next');
  await settled(() => expect(notice()).toContain('No code was received'));
  for (const key of ['Up', 'Down', 'Stop']) {
    await settled(() => expect(document.querySelector('.learn-text strong')?.textContent).toBe(key));
    await tapOn('Next');
  }
  await settled(() => expect(field('name')?.value).toBe('Shutter'));
  field('name')!.value = '  ';
  await tapOn('Save');
  await settled(() => expect(SystemData.getDevices().at(-1)?.info.type).toBe('CODE'));
  const { name, info } = SystemData.getDevices().at(-1)!;
  expect(name).toBe('Shutter');
  expect(info).toMatchObject({ address: 'IR:01', _target: 'shutter', gateway: 1 });
  expect((info.ircodes as { codes: { key: string }[] }).codes.map(({ key }) => key)).toEqual(['up', 'stop', 'down']);
  expect(asked('Learn')[0]).toMatchObject({ freq: '43315' });
  await settled(() => expect(document.querySelector('.device-settings')).not.toBeNull());
});

it('replays the codes of older records by their own output', async () => {
  vi.spyOn(road.home.gateways.home, 'answer');
  const commands = { up: 'A1', stop: 'A2', down: 'A3' };
  const device = storedDevice({ type: 'KN', gateway: 1, freq: '434', address: 'RF:12', commands });
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  const buttons = list.querySelectorAll('.img-btn');
  expect(buttons).toHaveLength(3);
  press(buttons[0]);
  await settled(() => expect(asked('Send2')).toEqual([expect.objectContaining({ code: 'A1', rf: '12', ir: '00' })]));
});
