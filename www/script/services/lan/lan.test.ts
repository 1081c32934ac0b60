/*
 * Runs the LAN handlers against a simulated home and compares two sides: the records of this phone
 * and the entries that the simulated gateway holds. The first tests add, change and delete a hub
 * with its devices, also after a lost answer or a change by another phone. The door test sends a
 * command for a device whose entry has been replaced. The polling test needs no simulated answers:
 * it mocks the buffered states and the gateway's clock, and counts the reads. Home, host and
 * records are made anew before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { CommandHandler } from '../../../modules/commandhandler';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { MGateway } from '../gateway';
import { MIpDeviceHandler, MIpDevicePollHandler } from '.';

let home: Home;
let host: TestHost;
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => {
  vi.restoreAllMocks();
  host.close();
});

it('keeps hubs and their devices as the gateway has them', async () => {
  const handler = new MIpDeviceHandler(MGateway.getFirstGw()!, Systems.Fritz!);
  // The promise resolves with the error instead of rejecting, so a refusal can be compared like
  // any other value.
  const wait = (run: (done: (error?: unknown) => void) => void): Promise<unknown> => new Promise(run);
  const info = { sys: 'uxa', type: 'fritz', address: '10.0.0.9', common_type: 'gtw', gateway: 1 };
  await wait((done) => handler.createGateway('Hub', info, done));
  const [hub] = SystemData.getGateways(({ name }) => name === 'Hub', true);
  // The primary gave the same id to learned codes that this gateway sends.
  SystemData.addDevice({ name: 'Remote', info: { sys: 'uxa', type: 'CODE', id: '1', gateway: 1 } });
  // The empty sys is replaced with 'uxa' once the gateway has answered, as the stored record shows
  // below.
  const device = { sys: '', mod: 'fritz', type: 'switch', gid: hub!.info.id };
  await wait((done) => handler.addDevice('Plug', 2, device, done, { _target: 'light' }));
  const stored = (): DeviceRecord | undefined => SystemData.getDevices(({ info: { mod } }) => mod === 'fritz')[0];
  // The id is '1', the same as that of the remote. Only mod tells the two apart, so the plug must
  // become a new record and not overwrite the remote.
  expect(stored()).toMatchObject({
    name: 'Plug',
    room: 2,
    info: { id: '1', sys: 'uxa', _target: 'light', gateway: 1 },
  });
  await wait((done) => handler.updateDevice('Lamp', 3, { ...stored()!.info }, done));
  expect(stored()).toMatchObject({ name: 'Lamp', room: 3 });
  expect(SystemData.findDevices('id', '1').map(({ name }) => name)).toContain('Remote');

  // A locked gateway refuses the deletion, and then the device must still be stored. Unlocked, the
  // same call removes both hub and device.
  home.gateways.home.isLocked = true;
  expect(await wait((done) => handler.deleteGateway(hub!, done))).toMatchObject({ code: '01000C' });
  expect(stored()).toBeDefined();
  home.gateways.home.isLocked = false;
  await wait((done) => handler.deleteGateway(hub!, done));
  expect([stored(), SystemData.getGateways(({ name }) => name === 'Hub', true)]).toEqual([undefined, []]);
});

it('registers nothing twice, and takes the devices of a deleted hub off the gateway', async () => {
  const { dev, gtw } = home.gateways.home.records;
  // The home has devices from the start, so later counts are relative to this one.
  const known = dev.size;
  const handler = new MIpDeviceHandler(MGateway.getFirstGw()!, Systems.Fritz!);
  const wait = (run: (done: (error?: unknown) => void) => void): Promise<unknown> => new Promise(run);
  await wait((done) =>
    handler.createGateway('Hub', { sys: 'uxa', type: 'fritz', address: '10.0.0.9', gateway: 1 }, done),
  );
  const [hub] = SystemData.getGateways(({ name }) => name === 'Hub', true);
  // A new object for each call, because the handler writes id, sys and gateway into the one it
  // gets.
  const plug = () => ({ sys: '', mod: 'fritz', type: 'switch', gid: hub!.info.id, address: '1' });
  await wait((done) => handler.addDevice('Plug', 2, plug(), done));
  // The answer had got lost: this phone knows nothing of it.
  SystemData.deleteDevices(({ info }) => info.mod === 'fritz');
  await wait((done) => handler.addDevice('Plug', 2, plug(), done));
  // The second call finds the plug's entry on the gateway and adds none, while the phone gets its
  // lost record back: one more there, one here.
  expect([dev.size, SystemData.getDevices(({ info }) => info.mod === 'fritz').length]).toEqual([known + 1, 1]);
  // Another phone has deleted a lamp, whose number the gateway gives to the next device.
  const next = home.gateways.home.nextId('dev');
  // The lamp exists on this phone only, so the gateway still counts its id as free and gives it to
  // the heater. Address 3 against 4 shows that they are two devices.
  SystemData.addDevice({ name: 'Lamp', info: { ...plug(), sys: 'uxa', gateway: 1, address: '3', id: next } });
  await wait((done) => handler.addDevice('Heater', 2, { ...plug(), address: '4' }, done));
  expect(SystemData.getDevices(({ info }) => info.id === next).map(({ name }) => name)).toEqual(['Lamp', 'Heater']);
  // Another phone has added one more.
  dev.set('77', { ...plug(), address: '2' });
  await wait((done) => handler.deleteGateway(hub!, done));
  // Plug, heater and the entry '77' had raised the count to known + 3. All of them name the hub in
  // gid and leave with it, including the one this phone never knew.
  expect([dev.size, gtw.has(String(hub!.info.id))]).toEqual([known, false]);
});

it('opens no other door when another phone has deleted this one', async () => {
  // What the gateway has told in the test before is no longer true.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  const { dev } = home.gateways.home.records;
  const door = SystemData.getDevices(({ info }) => info.mod === 'winkhaus')[0]!;
  const id = String(door.info.id);
  // The id now leads to a garage door with another uuid and address. Going by the id alone would
  // open the wrong door.
  dev.set(id, { ...(dev.get(id) as object), uuid: 'WH_01_GARAGE', address: '10.23.42.99', name: 'Garage' });
  const asked = vi.spyOn(home.gateways.home, 'answer');
  const unlock = (): Promise<unknown> =>
    new Promise((done) => CommandHandler.execute(door.index, { value: 'unlock', id }, false, done));
  expect(await unlock()).toMatchObject({ code: 'gone' });
  expect(asked.mock.calls.map(([{ body }]) => String(body)).join()).not.toContain('unlock');
  // The right door is back under a new id, recognisable by its uuid alone.
  dev.set('9', { mod: 'winkhaus', type: 'doorlock', uuid: door.info.uuid });
  await unlock();
  vi.useRealTimers();
  // The record fetched before is changed in place, so the variable shows the new id without
  // another lookup.
  expect(door.info.id).toBe('9');
  expect(asked.mock.calls.map(([{ body }]) => String(body)).join()).toMatch(/"id":"9"/);
});

it('reads only states that have grown old, until the list is gone', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const now = 1000;
  // With the clock at 1000, the ages are 11 for old, 10 for fresh at gateway 1 and 1000 for fresh
  // at gateway 2. The limit is 10 and must be exceeded, so 11 is read and 10 is not.
  vi.spyOn(CommandHandler, 'getStatesBuffered').mockImplementation(({ _gateway }, done) =>
    done({ old: { _T: now - 11 }, fresh: { _T: _gateway?.index === 2 ? 0 : now - 10 }, light: { _T: 0 } }),
  );
  const ask = (_path: string, _params: unknown, _options: unknown, done: (error: null, reply: object) => void): void =>
    done(null, { time: now });
  // The object carries its gateway record, by which the mocked states tell gateway 2 from the
  // others.
  vi.spyOn(MGateway, 'getUXA').mockImplementation(
    (_gateway) => ({ _gateway, _executeRequest: ask }) as unknown as GatewayObject,
  );
  const read = vi.spyOn(CommandHandler, 'getStatesForDevice').mockReturnValue();
  const device = (id: string, mod: string, type: string, gateway = 1): DeviceRecord => ({
    index: 1,
    name: gateway === 1 ? id : `${id} elsewhere`,
    info: { sys: 'uxa', id, mod, type, gateway },
  });
  const poll = new MIpDevicePollHandler();
  const rows = [
    device('old', 'hautau', 'drive'),
    device('fresh', 'siegenia', 'window'),
    device('light', 'hautau', 'light'),
    device('fresh', 'hautau', 'drive', 2),
  ];
  for (const row of rows) poll.register(row);
  await vi.advanceTimersByTimeAsync(20_000);
  // Twenty seconds hold two rounds of ten. The light is missing despite its age of 1000, because
  // register turns its type away, and the two devices with the id fresh are judged by their own
  // gateways.
  expect(read.mock.calls.map(([{ name }]) => name)).toEqual(['old', 'fresh elsewhere', 'old', 'fresh elsewhere']);
  poll.destroy();
  await vi.advanceTimersByTimeAsync(20_000);
  // Still the four reads from before: destroy has stopped the timer.
  expect(read).toHaveBeenCalledTimes(4);
  vi.useRealTimers();
});
