/*
 * Runs the device sync against a simulated home, whose gateways answer its requests, and checks
 * what is stored afterwards. Each test starts with a new home and a freshly saved configuration,
 * then changes the app's records or the gateway's answers, syncs, and reads SystemData again. The
 * demo flag and the spies outlive a test unless they are reset, so the cleanup does that along
 * with closing the host. The tables near the end check the making of single records and the
 * Homematic versions without a sync.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { newDevice } from '../../../../simulator/gateway/device';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { MDemoHandler } from '../../core/modes';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { MGatewayDevicesSyncHandler, MOrphanedDevicesHandler } from '.';
import { renewHomematicVersions } from './homematic';
import { deviceRecordOf, type GatewayDevice } from './records';

let home: Home;
let host: TestHost;
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => {
  // The flag belongs to the shared handler: left on, it would make each later sync return before
  // it asks a gateway.
  MDemoHandler._isDemo = false;
  vi.restoreAllMocks();
  host.close();
});

// The waits are real ones: an open teach-in is looked at again only every 2000 ms, and a gateway
// without supported devices pauses for another 1000. Hence the longer time limit at the end.
it('adds what the app lacks to a room of its own, once, and never into an open teach-in', async () => {
  const forget = (type: string): void => SystemData.deleteDevices(({ info }) => info.type === type);
  // IT has no maker among the records, so its devices are deleted to show that they are not
  // brought back.
  for (const type of ['ENOCEAN', 'HM', 'IT']) forget(type);
  const { length } = SystemData.getDevices();
  const added = vi.fn();
  const handle = MEvents.on(MEvents.DEVICE_ADDED, added);
  const page = vi.spyOn(MPageHandler, 'has').mockReturnValue(true);
  const synced = new MGatewayDevicesSyncHandler().sync();
  // Long enough for the sync to have met the open page, and far shorter than its pause of 2000 ms,
  // so it is still waiting when the devices are counted.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(SystemData.getDevices()).toHaveLength(length);
  page.mockReturnValue(false);
  await synced;
  // By now the app knows the devices, so this run adds none and triggers no second DEVICE_ADDED.
  await new MGatewayDevicesSyncHandler().sync();

  expect(added).toHaveBeenCalledOnce();
  handle.off();
  const [room, ...others] = SystemData.getRooms(({ _isRoomless }) => !!_isRoomless);
  expect(others).toEqual([]);
  const found = SystemData.getDevices((device) => device.room === room!.index);
  const missing = homeConfig().devices!.filter(({ info }) => ['ENOCEAN', 'HM'].includes(info.type!));
  expect(found).toHaveLength(missing.length);
  expect(found.map(({ info }) => info.type)).not.toContain('IT');
}, 10_000);

// The sync renews a record only when its id is no longer in the gateway's list. Here the id is
// unchanged, so the absent version stays absent, although a new "ip_contact" record would get
// "k2+".
it('leaves a Homematic device the words in which it was taught in', async () => {
  const device = SystemData.getDevices(({ info }) => info.data === 'ip_contact')[0]!;
  const { _ver, ...info } = device.info;
  SystemData.saveDevice({ ...device, info });
  await new MGatewayDevicesSyncHandler().sync();
  expect(SystemData.getDevice(device.index)?.info).toEqual(info);
});

it('asks nobody in demo mode', async () => {
  const answer = vi.spyOn(home.gateways.home, 'answer');
  MDemoHandler._isDemo = true;
  await new MGatewayDevicesSyncHandler().sync();
  expect(answer).not.toHaveBeenCalled();
});

it('takes what it can of a list with odd entries, and only once', async () => {
  SystemData.save(homeConfig(['upstairs']));
  const [gateway] = SystemData.getGateways();
  // The first three and the CM sensor end up without an address and are dropped: null and 5 spread
  // to nothing, and an object is no address. The number 12 becomes "12", and an unusable profile
  // is removed without losing its device. That leaves 12, A, B and C.
  const told = [
    null,
    5,
    { type: 'ENOCEAN', adr: { a: 1 }, sid: '1' },
    { type: 'ENOCEAN', adr: 12, data: 7 },
    { type: 'CM', deviceType: '01', sid: '2' },
    { type: 'HM', deviceType: 5, adr: 'A' },
    { type: 'ENOCEAN', adr: 'B', data: null },
    { type: 'CM', deviceType: '00', adr: 'C', name: 'x'.repeat(5_000_000) },
  ];
  const { ip, mac } = gateway!.info;
  home.addHost(ip!, ({ path }) => json({ XC_SUC: path === '/info' ? { mac } : told }));
  // The second round must find all four by their addresses, or the list below would hold them
  // twice.
  for (let round = 0; round < 2; round++) await new MGatewayDevicesSyncHandler().sync();
  const room = SystemData.getRooms(({ _isRoomless }) => !!_isRoomless)[0]!.index;
  const found = SystemData.getDevices((device) => device.room === room).map(({ info }) => info.address);
  expect(found).toEqual(['12', 'A', 'B', 'C']);
  // Holds only if the name of five million characters was cut before the record was saved.
  expect(localStorage.getItem('system')!.length).toBeLessThan(10_000);
});

it('takes no devices of a gateway that was replaced while it was asked', async () => {
  SystemData.save(homeConfig(['upstairs']));
  SystemData.deleteDevices(() => true);
  const [gateway] = SystemData.getGateways();
  const { upstairs } = home.gateways;
  home.addHost(gateway!.info.ip!, (request) => {
    // The index stays and the mac changes in the middle of the request. The sync compares the
    // stored gateway with a copy made before asking, so the list that still arrives is discarded.
    SystemData.saveGateway({ ...gateway!, info: { ...gateway!.info, mac: '00-00-00-00-00-01' } });
    return upstairs.answer(request);
  });
  await new MGatewayDevicesSyncHandler().sync();
  expect(SystemData.getDevices()).toEqual([]);
});

it('lists what the gateway alone knows', async () => {
  const [gateway] = SystemData.getGateways(({ name }) => name === 'Upstairs');
  SystemData.deleteDevices(({ name }) => name === 'Desk lamp');
  // Gateway indexes may be stored as text; a device must count as known with "1" as well as with
  // 1.
  for (const { info } of SystemData.getDevices()) info.gateway = String(info.gateway) as never;
  const orphans = (): Promise<unknown> =>
    new Promise((resolve) => new MOrphanedDevicesHandler().get(gateway!, (error, list) => resolve(error ?? list)));
  // One channel of an actuator is left in the app, and a switch whose keys were learned apart.
  const keys = [{ address: 'F3A1C700' }, { address: 'F3A1C7AA' }];
  for (const [type, address] of [
    ['WR', 'A1B2C302'],
    ['FX3', 'F3A1C700'],
  ] as const)
    home.gateways.upstairs.devices.push(newDevice({ type, address, sid: address }));
  // Neither record has the address that the gateway tells: the WR one has the neighbouring
  // channel, the FX3 one has F3A1C700 only among its learned codes. Both must still count as
  // known, which leaves the deleted desk lamp as the sole orphan.
  const parts = { WR: { address: 'A1B2C303' }, FX3: { address: 'F3A1C7AA', functions: { codes: keys } } };
  for (const [type, info] of Object.entries(parts))
    SystemData.addDevice({ name: type, info: { sys: 'uxa', type, gateway: gateway!.index, ...info } });
  expect(await orphans()).toEqual([expect.objectContaining({ adr: '0189F1A0' })]);
  home.removeHost(gateway!.info.ip!);
  expect(await orphans()).toBe('error');
});

it('follows when another phone has taught the device in again, also as another model', async () => {
  SystemData.save(homeConfig(['upstairs']));
  const lamp = SystemData.getDevices(({ info }) => info.type === 'ENOCEAN')[0]!;
  const { length } = SystemData.getDevices();
  const { about } = home.gateways.upstairs.devices.find((device) => device.about.address === lamp.info.address)!;
  // With the old id gone from the list and the profile unchanged, only the id is renewed. The lamp
  // is not fetched again, so the check also needs the saved change to reach the record already
  // handed out.
  about.sid = '4711';
  await new MGatewayDevicesSyncHandler().sync();
  expect(lamp.info.sid).toBe('4711');
  const { name, room } = lamp;
  Object.assign(lamp.info, { _isFav: true, _favOrder: 3 });
  // Another profile replaces the whole info by that of a new record; just the star and its place
  // are carried over, and name and room lie outside the info. DEVICE_ADDED then comes once without
  // any added device, because the row is another one.
  Object.assign(about, { sid: '4712', data: 'eltako_blind' });
  const lists = vi.fn();
  const handle = MEvents.on(MEvents.DEVICE_ADDED, lists);
  await new MGatewayDevicesSyncHandler().sync();
  handle.off();
  const info = { sid: '4712', data: 'eltako_blind', vendor: 'eltako', _isFav: true, _favOrder: 3 };
  expect(lamp).toMatchObject({ name, room, info });
  expect(lists).toHaveBeenCalledOnce();
  expect(SystemData.getDevices()).toHaveLength(length);
});

it('follows devices of all radio systems, and no key or second motor of another', async () => {
  SystemData.save({ ...homeConfig(['upstairs']), devices: [] });
  const gateway = SystemData.getGateways()[0]!.index;
  const add = (info: Partial<DeviceInfo>) =>
    SystemData.addDevice({ name: 'Blind', info: { sys: 'uxa', gateway, ...info } }) as DeviceRecord;
  const blind = add({ type: 'ERFAL', address: 'E1', sid: '7' });
  // The gateway lists C1 with id 8, and this record names C1 as its first motor. Its own address
  // is C2, so it must keep 9; the blind at E1 goes from 7 to 17.
  const twoMotors = add({ type: 'CL', address: 'C2', _firstMotor: 'C1', sid: '9' });
  for (const [type, address, sid] of [
    ['ERFAL', 'E1', '17'],
    ['CL', 'C2', '9'],
    ['CL', 'C1', '8'],
  ] as const)
    home.gateways.upstairs.devices.push(newDevice({ type, address, sid }));
  await new MGatewayDevicesSyncHandler().sync();
  expect([blind.info.sid, twoMotors.info.sid]).toEqual(['17', '9']);
});

it('brings nothing back that the user deletes while the gateway tells its list', async () => {
  SystemData.save(homeConfig(['upstairs']));
  const { upstairs } = home.gateways;
  home.addHost(SystemData.getGateways()[0]!.info.ip!, async (request) => {
    const answer = await upstairs.answer(request);
    // The devices go only once the list has been made, so it still holds them. They were known
    // when the question was asked, and therefore count as deleted, not as new.
    if (String(request.body ?? request.url).includes('getStates'))
      SystemData.deleteDevices(({ info }) => info.type === 'ENOCEAN');
    return answer;
  });
  await new MGatewayDevicesSyncHandler().sync();
  expect(SystemData.getDevices(({ info }) => info.type === 'ENOCEAN')).toEqual([]);
});

it.each([
  ['C3', 'switch', undefined],
  ['C3', 'ip_switch', 'k2+'],
  ['EA', 'switch', 'k2+'],
])('at a gateway "%s" a Homematic "%s" speaks %s, also after the gateway was replaced', async (hwv, data, version) => {
  SystemData.save({ ...homeConfig(['upstairs']), devices: [] });
  const gateway = SystemData.getGateways()[0]!;
  // Must be stored before any record is made: the version is worked out from the device's info,
  // which holds no more of the gateway than its index.
  SystemData.saveGateway({ ...gateway, info: { ...gateway.info, hwv } });
  expect(deviceRecordOf({ type: 'HM', deviceType: data, adr: 'A', sid: '5' }, gateway.index)?.info._ver).toBe(version);
  // One device with the newer words and one without, so that each row checks a change and a record
  // that is already right. For "C3" and "switch", A0 loses its version and A1 stays as it is.
  for (const [index, _ver] of ['k2+', undefined].entries()) {
    const info = { sys: 'hm', type: 'HM', data, address: `A${index}`, gateway: gateway.index, _ver };
    SystemData.addDevice({ name: 'Switch', info });
  }
  renewHomematicVersions(SystemData.getGateways()[0]!);
  expect(SystemData.getDevices().map(({ info }) => info._ver)).toEqual([version, version]);
});

// Null stands for no record. A CM actuator with eType 16 is a switch, and one without eType a
// shutter, as a missing number is not above 15. Of the sensors only a state of 0 takes one out:
// those not told at all, here temperature and rain, stay in.
it.each<[GatewayDevice, object | null]>([
  [
    { type: 'HM', deviceType: 'ip_contact', adr: 'A', sid: '5' },
    { name: 'HM-IP 5', info: { _target: 'window' } },
  ],
  [{ type: 'HM', deviceType: 'ip_contact', adr: 'A:1' }, null],
  [{ type: 'CM', deviceType: '00', eType: 16 }, { info: { data: 'switch', _target: 'switch' } }],
  [{ type: 'CM', deviceType: '00' }, { info: { data: 'blind', _target: 'shutter' } }],
  [
    { type: 'CM', deviceType: '01', sid: '5', state: { wind_state: 0, light_state: 1 } },
    { info: { sensors: ['light_state', 'temp_state', 'rain_state'] } },
  ],
  [
    { type: 'ENOCEAN', adr: 'A', data: 'Eltako_Switch' },
    { name: 'Eltako devicename_switch A', info: { vendor: 'eltako' } },
  ],
  [
    { type: 'ENOCEAN', adr: 'A', data: 'a5-20-04' },
    { name: 'Eltako devicename_heater A', info: { vendor: 'general' } },
  ],
  [{ type: 'ENOCEAN', adr: 'A', data: 'smartguard2' }, { name: 'SmartGuard2 A' }],
])('%o', (entry, expected) => {
  const record = deviceRecordOf(entry, 1);
  // Compares just the fields that a row names, so a row says nothing of the others, such as the
  // gateway's index.
  if (expected) expect(record).toMatchObject(expected);
  else expect(record).toBeNull();
});
