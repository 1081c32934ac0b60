/** A JUNG HOME hub on the simulated home: found, joined by its button, and given up by the user. */
import { expect, it, vi } from 'vitest';
import { button, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import '../index';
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
  await tapOn('Search', 'JUNG HOME Gateway', 'Cancel');
  press('late-token');
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(hubs()).toEqual([]);
  expect(notice()).toBe('');

  await settled(() => expect(button('Cancel')).toBeUndefined());
  await tapOn('Search', 'JUNG HOME Gateway');
  await settled(() => expect(button('Cancel')).toBeDefined());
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

it('lists nothing when it has no device of the wanted kind', async () => {
  const info = { sys: 'uxa', type: 'junghome', address: '10.23.42.43', pwd: 'jung-token', id: '77', gateway: 1 };
  SystemData.addGateway('JUNG HOME Gateway', info);
  const item = { text: 'JUNG HOME', value: 'junghome', target: null, category: 'door' };
  new MViewPage({ id: 'import', view: new MJungHomeAddDeviceView(1, item) });
  await settled(() => expect(document.querySelector('#import .import-list')).not.toBeNull());
  expect(document.querySelectorAll('#import .list-item')).toHaveLength(0);
  expect(notice()).toBe('');
});
