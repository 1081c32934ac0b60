/** Devices on the LAN keep their identity when gateways give their numbers to others. */
import { beforeEach, expect, it } from 'vitest';
import type { GatewayObject } from '../../../script/core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../../script/core/records';
import { SystemData } from '..';
import { lanId, renewLanIds } from './lan';

const LOCK = { mod: 'winkhaus', type: 'doorlock', uuid: 'WH_1', address: '10.0.0.5' };
const GARAGE = { ...LOCK, uuid: 'WH_2', address: '10.0.0.6' };
const DOOR = { mod: 'siegenia', type: 'door', address: '10.0.0.7', name: 'Terrace' };
const LAMP = { mod: 'fritz', type: 'switch', gid: '100', address: '1' };

/**
 * The fake gateway's reply, device records by their number there; a test sets it before it asks.
 */
let kept: Record<string, object>;
let gateway: GatewayObject;
/**
 * `lan.ts` holds the last list per gateway MAC for 3000 ms, and `beforeEach` doesn't empty that. A
 * new MAC for each test keeps one test's list from answering the next.
 */
let count = 0;
beforeEach(() => {
  localStorage.clear();
  SystemData.init();
  const record = SystemData.addGateway('home', { sys: 'uxa', hwv: 'C3', ip: '10.0.0.1', mac: `M${++count}` });
  const ask = (_path: string, _params: unknown, _options: unknown, done: (error: null, reply: object) => void) =>
    done(null, kept);
  gateway = { _mac: record.info.mac, _gateway: record, _executeRequest: ask } as unknown as GatewayObject;
});
/**
 * In the emptied store the first gateway gets index 1, so `gateway: 1` puts the device behind it.
 * The cast holds only while no test adds a duplicate, for which `addDevice` gives `false`.
 */
const add = (info: Partial<DeviceInfo>): DeviceRecord =>
  SystemData.addDevice({ name: 'Front door', info: { sys: 'uxa', gateway: 1, ...info } }) as DeviceRecord;

it.each<[string, Partial<DeviceInfo>, Record<string, object>, string | undefined]>([
  ['is where it was', LOCK, { 5: LOCK }, '5'],
  ['was deleted, and another has its number', LOCK, { 5: GARAGE }, undefined],
  ['has got another number', LOCK, { 5: GARAGE, 6: LOCK }, '6'],
  ['has got another address, which another phone has told', LOCK, { 5: { ...LOCK, address: '10.0.0.9' } }, '5'],
  ['tells no uuid, and has got another address', DOOR, { 5: { ...DOOR, address: '10.0.0.9' } }, '5'],
  ['tells no uuid, and another door has its number', DOOR, { 5: { ...DOOR, address: '1', name: 'Cellar' } }, undefined],
  ['is behind another hub with the same addresses', LAMP, { 5: { ...LAMP, gid: '101' }, 6: LAMP }, '6'],
])('a device that %s', async (_name, info, listed, id) => {
  const device = add({ ...info, id: '5' });
  kept = listed;
  const told = await new Promise((resolve) =>
    lanId(gateway, device.info, (error, found) => resolve(error ? undefined : found)),
  );
  // The record is renewed before `lanId` answers, and `saveDevice` changes the live object, so
  // `device.info` must be read only now.
  expect([told, device.info.id]).toEqual([id, id]);
});

it('one that the gateway knows under another type gets back the number that its record has lost', async () => {
  const drive = add({ mod: 'hautau', type: 'drive', gid: '100', address: '20' });
  // The type isn't compared, and 20 equals '20' because both are compared as text.
  kept = { 5: { ...drive.info, type: 'window', address: 20 } };
  await renewLanIds(gateway);
  expect(drive.info.id).toBe('5');
});

it('a list that lacks it proves nothing', async () => {
  const device = add({ ...LOCK, id: '5' });
  kept = {};
  await renewLanIds(gateway);
  expect(device.info.id).toBe('5');
});

it('one that is to be added again is not taken for the one that was deleted just now', async () => {
  // `LOCK` has no `id`, so each call reads the list anew.
  const find = () => new Promise((resolve) => lanId(gateway, LOCK, (error, id) => resolve(error ? undefined : id)));
  kept = { 5: LOCK };
  expect(await find()).toBe('5');
  kept = {};
  expect(await find()).toBeUndefined();
});
