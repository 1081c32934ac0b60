/** A JUNG HOME hub on the simulated home: found, joined by its button, and given up by the user. */
import { expect, it, vi } from 'vitest';
import { button, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import '../index';
import { press as tap } from '../testing';
import { MJungHomeAddDeviceView } from './hub';

let press: (token: string) => void;
vi.mock('../../../modules/lan/junghome', async (original) => {
  const module = await original<typeof import('../../../modules/lan/junghome')>();
  return {
    ...module,
    discoverWithTimeout: (_time: number, done: (error: null, found: object[]) => void) =>
      done(null, [{ ip: '10.23.42.43', name: 'JUNG HOME Gateway' }]),
    resolveGateway: (...address: Parameters<typeof module.resolveGateway>) => ({
      ...module.resolveGateway(...address),
      getToken: () =>
        new Promise<string>((resolve) => {
          press = resolve;
        }),
    }),
  };
});

useHome();
const hubs = () => SystemData.getGateways(({ info }) => info.type === 'junghome', true);

it('is joined by its button, and not after the user has given up', { timeout: 30_000 }, async () => {
  openScreen('add-junghome');
  await tapOn('Search', 'JUNG HOME Gateway');
  await settled(() => expect(document.body.textContent).toContain('Now press the button'));
  tap(await settled(() => button('Close') ?? expect.fail('no way out')));
  press('late-token');
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(hubs()).toEqual([]);
  expect(notice()).toBe('');

  await settled(() => expect(button('Close')).toBeUndefined());
  await tapOn('Search', 'JUNG HOME Gateway');
  await settled(() => expect(document.body.textContent).toContain('Now press the button'));
  press('token');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  expect(hubs()).toMatchObject([{ name: 'JUNG HOME Gateway', info: { pwd: 'token', address: '10.23.42.43' } }]);
  expect(localStorage.getItem('system')).not.toContain('token');

  openScreen('add-junghome');
  await tapOn('Search');
  await settled(() => expect(notice()).toContain('No gateway has been detected'));
  // The last dialog fades out, which takes longer than all the rest.
  await settled(() => expect(document.querySelector('.dialog')).toBeNull());
});

async function listed(category: string): Promise<void> {
  const info = { sys: 'uxa', type: 'junghome', address: '10.23.42.43', pwd: 'jung-token', id: '77', gateway: 1 };
  if (!hubs().length) SystemData.addGateway('JUNG HOME Gateway', info);
  const item = { text: 'JUNG HOME', value: 'junghome', target: null, category };
  new MViewPage({ id: 'import', view: new MJungHomeAddDeviceView(1, item) });
  await settled(() => expect(document.querySelector('#import .import-list')).not.toBeNull());
}

it('lists what is stored too, and stores it once', { timeout: 30_000 }, async () => {
  await listed('heater');
  const name = document.querySelector('#import .list-item')!.textContent!;
  const added = vi.fn();
  MEvents.on(MEvents.DEVICE_ADDED, added);
  await tapOn(name, 'Save');
  await settled(() => expect(added).toHaveBeenCalledTimes(1));
  MPageHandler.back();
  await settled(() => expect(document.querySelector('#import')).toBeNull());
  await listed('heater');
  await tapOn(name, 'Save');
  await settled(() => expect(added).toHaveBeenCalledTimes(2));
  expect(SystemData.getDevices(({ info }) => info.mod === 'junghome')).toHaveLength(1);
});

it('lists nothing when it has no device of the wanted kind', async () => {
  await listed('door');
  expect(document.querySelectorAll('#import .list-item')).toHaveLength(0);
  expect(notice()).toBe('');
});
