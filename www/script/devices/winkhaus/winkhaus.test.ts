/** A door lock on the simulated home: found, asked with its password, handed to the gateway, opened and moved. */
import { expect, it, vi } from 'vitest';
import { addToLan } from '../../../../simulator/lan';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json, type WebRequest } from '../../../../simulator/web';
import { askLock } from '../../../modules/lan/winkhaus';
import { SystemData } from '../../../modules/systemdata';
import { asAnything } from '../../core/readers';
import type { DeviceRecord } from '../../core/records';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';

const FOUND = [
  { ip: '10.23.42.46', id: 'WH_02_00A1B2C3' },
  { ip: '10.23.42.49', id: 'WH_01_00D4E5F6' },
  { ip: 'host.example/x?', id: 'WH_02_FORGED' },
];
vi.mock('../../../modules/lan/winkhaus', async (original) => ({
  ...(await original<object>()),
  discoverWithTimeout: (_time: number, done: (error: null, found: object[]) => void) => done(null, FOUND),
}));

const road = useHome();
const locks = (): DeviceRecord[] => SystemData.getDevices(({ info }) => String(info.uuid).startsWith('WH_02_00A1'));

/** What the gateway is asked for, by function name. */
function watched(): Record<string, unknown>[] {
  const asked: Record<string, unknown>[] = [];
  const { home: gateway } = road.home.gateways;
  const answer = gateway.answer.bind(gateway);
  vi.spyOn(gateway, 'answer').mockImplementation((request) => {
    if (request.body) asked.push(JSON.parse(request.body));
    return answer(request);
  });
  return asked;
}

it('is added with its password, which only the gateway keeps', { timeout: 30_000 }, async () => {
  const asked = watched();
  openScreen('add-device', 1);
  await tapOn('Doorlock', 'Winkhaus Doorcontrol');
  await settled(() => expect(document.body.textContent).toContain('WH_01_00D4E5F6'));
  expect(document.body.textContent).not.toContain('FORGED');
  await tapOn('WH_02_00A1B2C3');
  field('password')!.value = 'wrong';
  await tapOn('Add');
  await settled(() => expect(notice()).toContain('Wrong user/password'));
  press(document.querySelector('.back-btn-main'));
  await tapOn('WH_02_00A1B2C3');
  field('password')!.value = 'winkhaus';
  await tapOn('Add');
  await settled(() => expect([MPageHandler.list(), notice()]).toEqual([['below'], '']));
  expect(locks()).toMatchObject([{ name: 'Back door', room: 1, info: { subtype: 'bm', address: '10.23.42.46' } }]);
  const { id } = locks()[0]!.info;
  await settled(() => expect(asked).toContainEqual({ XC_FNC: 'setPassword', id, password: 'winkhaus' }));
  expect(localStorage.getItem('system')).not.toMatch(/password|pwd|admin/);

  new MViewPage({ id: 'device-settings', view: (await MDeviceSettingsViewFactory.getView(locks()[0]!))! });
  await settled(() => expect(field('ip')).not.toBeNull());
  field('ip')!.value = '10.23.42.77';
  const { dev } = road.home.gateways.home.records;
  Object.assign(dev.get(String(id)) as object, { user: undefined });
  await tapOn('Save');
  await settled(() => expect(locks()[0]?.info.address).toBe('10.23.42.77'));
  expect(dev.get(String(id))).toMatchObject({ address: '10.23.42.77', user: 'admin' });
  expect(asked.filter(({ XC_FNC }) => XC_FNC === 'setPassword')).toHaveLength(1);
});

it.each([
  ['gone, though the answer got lost', false],
  ['still there', true],
])('says after its deletion what the gateway has of it: %s', async (_what, isKept) => {
  const { dev } = road.home.gateways.home.records;
  const told = { mod: 'winkhaus', type: 'doorlock', uuid: 'WH_02_00A1B2C3', address: '10.23.42.46' };
  dev.set('5', told);
  const lock = SystemData.addDevice({ name: 'Back door', info: { sys: 'uxa', gateway: 1, id: '5', ...told } });
  new MViewPage({ id: 'device-settings', view: (await MDeviceSettingsViewFactory.getView(lock as DeviceRecord))! });
  loseAnswer(road.home, '/data/dev/');
  if (isKept) vi.spyOn(dev, 'delete').mockReturnValue(false);
  await tapOn('Delete', 'Yes');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([locks(), notice().includes('may still have')]).toEqual([[], isKept]);
});

it('gets its login in UTF-8, and says why it refuses', async () => {
  const logins: string[] = [];
  const web = ({ headers }: WebRequest) => {
    logins.push(headers.authorization ?? '');
    return json({ XC_ERR: { text: 'api unavailable' } });
  };
  addToLan(road.home, 'winkhaus', { name: 'Lock', ip: '10.23.42.90', port: 443, web });
  await expect(askLock('10.23.42.90', '/api/v1/getUserInfo', asAnything, 'ä', 'ö')).rejects.toMatchObject({
    reason: 'api unavailable',
  });
  expect(logins).toEqual([`Basic ${Buffer.from('ä:ö', 'utf8').toString('base64')}`]);
});
