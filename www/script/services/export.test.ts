import { afterEach, beforeEach, expect, it } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { createHome, type Home } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { SystemData } from '../../modules/systemdata';
import { MUI } from '../ui/mui';
import { MCloudExportHandler } from './export';

let home: Home;
let host: TestHost;

beforeEach(() => {
  localStorage.clear();
  MUI.init();
  home = createHome({ patience: 0, isFurnished: true });
  host = installTestHost(home);
  SystemData.init();
  SystemData.save(homeConfig());
});
afterEach(() => host.close());

const exported = (password = 'home') =>
  new Promise<string | undefined>((resolve) =>
    MCloudExportHandler.start({
      username: 'home@example.com',
      password,
      callback: (error) => resolve(error?.message),
    }),
  );

it('uploads devices and scenes without secrets, with a link to each scene of the primary', async () => {
  const [primary] = SystemData.getGateways();
  const info = { ...primary!.info, _primary: true, _token: 'a/b', password: 'secret' };
  SystemData.saveGateway({ ...primary!, info });
  home.gateways.home.password = 'secret';
  home.gateways.home.records.act.set('4', []);
  SystemData.updateAction({ id: '4', gateway: primary!.index, name: 'Good night' });
  await Promise.resolve();
  localStorage.clear();

  expect(await exported()).toBeUndefined();
  const upload = home.services.accounts[0]!.exports.get('config') as Record<string, object>;
  expect(JSON.stringify(upload.devices)).toContain('Floor lamp');
  expect(JSON.stringify(upload.devices)).not.toContain('secret');
  expect(upload.links).toEqual({
    'Good night': {
      name: 'Good night',
      type: 'scene',
      commands: { on: { url: 'https://remote.cloud.sim/rapi/a%2Fb/api/action?id=4' } },
    },
  });

  home.removeHost(home.gateways.home.ip);
  expect(await exported()).toBeUndefined();
  expect(home.services.accounts[0]!.exports.get('config')).toMatchObject({ links: null });
});

it.each(['server', '_token'])('links no scenes of a primary that has no %s', async (missing) => {
  const [first, second] = SystemData.getGateways();
  SystemData.saveGateway({ ...first!, info: { ...first!.info, _primary: undefined, password: 'secret' } });
  const info = { ...second!.info, _primary: true, _secondary: undefined, _token: 'a', [missing]: undefined };
  SystemData.saveGateway({ ...second!, info });
  home.gateways.home.password = 'secret';
  home.gateways.upstairs.records.act.set('4', []);
  SystemData.updateAction({ id: '4', gateway: second!.index, name: 'Good night' });
  expect(await exported()).toBeUndefined();
  expect(home.services.accounts[0]!.exports.get('config')).toMatchObject({ links: null });
});

it('tells what is missing', async () => {
  expect(await exported('')).toBe('password not setted');
  const [first] = SystemData.getGateways();
  // The gateway isn't at the cloud.
  SystemData.saveGateway({ ...first!, info: { ...first!.info, password: 'secret', _cloudAccessActive: false } });
  expect(await exported()).toBe('gateway cloud server is deactivated');
  SystemData.saveGateway({ ...first!, info: { ...first!.info, sid: '' } });
  expect(await exported()).toBe('gateway has no sid');
});
