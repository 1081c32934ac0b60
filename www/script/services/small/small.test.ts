import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MStore } from '../../core/store';
import { MGateway } from '../gateway';
import {
  type GroupMember,
  MAlertSoundsHandler,
  MCodeUxaDevHandler,
  MDeviceGroupHandler,
  MRfmHandler,
  MSonosUpdateHandler,
} from '.';

let home: Home;
let host: TestHost;
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => host.close());

const codes = (...list: [key: string, code: string][]) => ({ codes: list.map(([key, code]) => ({ key, code })) });
const add = (name: string, info: Partial<DeviceInfo>): DeviceRecord =>
  SystemData.addDevice({ name, room: 1, info: { sys: 'uxa', ...info } }) as DeviceRecord;

it.each([
  ['0d', false, true],
  ['13', false, false],
  ['01', true, true],
  ['05', true, false],
])('radio mode %s (433 MHz: %s): %s', async (mode, is433, expected) => {
  const gateway = MGateway.getUXA(SystemData.getGateways()[1])!;
  const fits = (): Promise<unknown> =>
    new Promise((resolve) => new MRfmHandler().checkRfmCompatibility(gateway, mode, resolve, is433));
  expect(await fits()).toBe(expected);
  home.removeHost(gateway._ip);
  expect(await fits()).toBeNull();
});

it('keeps a copy of learned codes on the primary, also those of a secondary', async () => {
  const handler = new MCodeUxaDevHandler();
  const ircodes = codes(['on', 'A1B2C381FF'], ['off', 'A1B2C310FF']);
  const device = add('Remote', { type: 'CODE', address: 'IR:01', gateway: gatewayIndex('upstairs'), ircodes });
  const saved = (name: 'addDevice' | 'updateDevice'): Promise<unknown[]> =>
    new Promise((resolve) => handler[name](device, (...answer) => resolve(answer)));
  expect(await saved('updateDevice')).toEqual([null, null]);
  const [, id] = await saved('addDevice');
  device.info.id = String(id);
  device.name = 'TV';
  await saved('updateDevice');
  expect(home.gateways.home.records.dev.get(String(id))).toEqual({
    name: 'TV',
    sys: 'CODE',
    type: 'custom',
    codes: { on: 'A1B2C381FF', off: 'A1B2C310FF' },
    address: 'IR:01',
    gid: gatewayIndex('upstairs'),
  });
  home.gateways.home.isLocked = true;
  expect(await saved('updateDevice')).toEqual([expect.objectContaining({ code: '01000C' }), null]);
  expect(handler._hasIrCode(codes(['on', 'A1B2C381FF'], ['off', 'A1B2C383FF']).codes)).toBe(false);
});

it('changes of a copy only what was changed here, also when its first answer got lost', async () => {
  const { dev } = home.gateways.home.records;
  const device = add('Remote', {
    type: 'CODE',
    address: 'IR:02',
    gateway: 1,
    ircodes: codes(['on', 'A1'], ['off', 'B1']),
  });
  const handler = new MCodeUxaDevHandler();
  dev.set('77', { name: 'Remote', sys: 'CODE', type: 'custom', codes: { on: 'A1', off: 'B1' }, address: 'IR:02' });
  await handler.save(device);
  expect(device.info.id).toBe('77');
  const before = structuredClone(device);
  device.info.ircodes = codes(['on', 'A1']);
  dev.set('77', { ...(dev.get('77') as object), name: 'TV', codes: { on: 'A1', off: 'B1', mute: 'C1' } });
  await handler.save(device, before);
  expect(dev.get('77')).toMatchObject({ name: 'TV' });
  expect((dev.get('77') as { codes: object }).codes).toEqual({ on: 'A1', mute: 'C1' });
});

it('keeps a copy of its own for a remote control that has one code in common with another phone’s', async () => {
  const { dev } = home.gateways.home.records;
  const theirs = { name: 'TV', sys: 'CODE', type: 'custom', codes: { on: 'A1', off: 'B2' }, address: 'IR:01' };
  dev.set('77', structuredClone(theirs));
  const ircodes = codes(['on', 'A1'], ['off', 'B1']);
  const device = add('Remote', { type: 'CODE', address: 'IR:02', gateway: 1, ircodes });
  await new MCodeUxaDevHandler().save(device);
  expect(dev.get('77')).toEqual(theirs);
  expect(dev.get(String(device.info.id))).toMatchObject({ name: 'Remote', codes: { on: 'A1', off: 'B1' } });
});

describe('members of a device group', () => {
  const classOf = ({ info }: DeviceRecord): string | undefined => ({ dimmer: 'light' })[String(info.data)] ?? info.data;
  function members(type: string, devices: GroupMember[]) {
    const store = new MStore<{ devices?: GroupMember[] }>();
    store.createStore({ devices }, (_action, state) => state);
    const group = { index: 99, name: 'All', info: { sys: 'uxa', common_type: 'grp', type } };
    const handler = new MDeviceGroupHandler(store, group, SystemData.getGateways()[0]!, classOf);
    const told = vi.fn();
    handler.getDeviceList({ 2: { mac: '5A-10-4C-21-00-02' } }, told);
    return told.mock.calls[0] as Parameters<Parameters<typeof handler.getDeviceList>[1]>;
  }

  it('are found again as the gateway names them; one without a device stays a member', () => {
    const code = add('Remote', { type: 'CODE', id: '7', gateway: 1, ircodes: codes(['on', '1'], ['off', '2']) });
    const lamp = { device: { address: '1A2B008.0' } };
    const [rows, values] = members('switch', [lamp, { id: '7' }, { id: 'gone' }]);
    expect(values).toEqual([1, code.index, expect.stringMatching(/^unknown_/)]);
    const fitting = rows.filter(({ otherType }) => !otherType).map(({ text }) => text);
    expect(fitting).toContain('Floor lamp (Living room)');
    expect(fitting).toContain('Ceiling light (Living room)');
    expect(fitting).toContain('Remote (Living room)');
    expect(rows.find(({ text }) => text.startsWith('Desk lamp'))?.gwId).toBe('2');
    expect(rows.some(({ text }) => text.startsWith('Pump'))).toBe(false);
    expect(members('dimmer', [])[0].find(({ value }) => value === 1)?.otherType).toBe(true);
  });

  it('are found again when their gateway has told of them', () => {
    const { index, info } = SystemData.getDevices((device) => device.info.sys === 'hm')[0]!;
    expect(members('switch', [{ device: { sys: 'HM', address: info.address } }])[1]).toEqual([index]);
  });

  it('are not mistaken for devices of another radio system with the same short address', () => {
    for (const type of ['IN', 'ER']) add(type, { type, address: '0a', gateway: 1, data: 'blind' });
    const [rows] = members('shutter', [{ device: { sys: 'ER', address: '0a' } }]);
    expect(rows.filter(({ groupDev }) => groupDev).map(({ text }) => text.split(' ')[0])).toEqual(['ER']);
  });
});

it('brings the sounds of the alarm to a gateway that lacks one, and only then', async () => {
  const init = (): Promise<unknown> =>
    new Promise((resolve) => new MAlertSoundsHandler().init(SystemData.getGateways()[0]!, resolve));
  const { files } = home.gateways.home;
  expect(await init()).toBeUndefined();
  expect([...files.keys()].filter((name) => name.startsWith('public/'))).toHaveLength(11);
  files.delete('public/alert3.mp3');
  const upload = vi.spyOn(home.gateways.home, 'answer');
  await init();
  await init();
  expect(upload.mock.calls.filter(([{ method }]) => method === 'POST')).toHaveLength(5);
});

it('finds a speaker again that has got a new address', async () => {
  const speaker = add('Kitchen', { mod: 'sonos', uuid: 'RINCON_5CAAFD004401400', address: '10.23.42.99' });
  new MSonosUpdateHandler().updateAddress();
  await vi.waitFor(() => expect(SystemData.getDevice(speaker.index)?.info.address).toBe('10.23.42.44'), 5000);
});
