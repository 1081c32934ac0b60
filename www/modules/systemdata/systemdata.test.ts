/*
 * Checks SystemData through its public calls, by what ends up in localStorage, in the credential
 * store and in the records that callers get back. Each test begins with emptied stores and a fresh
 * init, and a further init within a test stands for a restart. Additions and deletions reach
 * storage a moment later in a single write, so tests wait for it before they look there. The
 * secret values begin with the word "secret", which lets one search of the stored text find any
 * that got through.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceInfo, DeviceRecord } from '../../script/core/records';
import { isSecretField, TELLING } from '../../script/core/secrets';
import { credentials } from '../../script/core/storage';
import { SystemData } from '.';

const device = (name: string, info: Partial<DeviceInfo> = {}) => ({ name, room: 1, info: { sys: 'uxa', ...info } });
const stored = () => JSON.parse(localStorage.getItem('system') ?? 'null');

/**
 * Awaiting a resolved promise yields for microtasks only. A write queued by an earlier change runs
 * first because microtasks run in order; one put off by a timer would be missed.
 */
const written = () => Promise.resolve();

beforeEach(() => {
  localStorage.clear();
  for (const key of credentials.keys()) credentials.remove(key);
  // Has to come last: SystemData outlives a test, and an init before the stores are emptied would
  // read the previous test's records again.
  SystemData.init();
});

describe('what is stored', () => {
  it('survives a restart, with the secrets in the credential store alone', async () => {
    const info = {
      sys: 'uxa',
      mac: 'AA',
      password: 'secret-pw',
      at: 'secret-hash',
      pk: 'secret-key',
      _token: 'secret-token',
    };
    SystemData.addGateway('Home', info);
    SystemData.addDevice(device('Lock', { id: '7', pwd: 'secret-pin' }));
    await written();
    expect(localStorage.getItem('system')).not.toContain('secret');
    // The stored form is made from a copy of the info, so the caller's object must keep the
    // password that it was given.
    expect(info.password).toBe('secret-pw');

    SystemData.init();
    expect(SystemData.getGateways()[0]!.info).toEqual(info);
    expect(SystemData.getDevices()[0]!.info.pwd).toBe('secret-pin');

    // The next write drops each credential key that no remaining record accounts for. The lock
    // still exists and keeps its PIN, so only the gateway's password is looked for.
    SystemData.deleteGateways(() => true);
    await written();
    expect(
      credentials
        .keys()
        .map((key) => credentials.get(key))
        .join(),
    ).not.toContain('secret-pw');
  });

  it('has in the credential store each field of a record whose name tells of a secret', () => {
    const source = import.meta.glob<string>('../../script/core/records.ts', {
      query: '?raw',
      import: 'default',
      eager: true,
    });
    // Takes field names from the source text, as types are gone at run time. Only lines indented
    // by exactly two spaces match, so fields nested deeper are left out.
    const fields = [
      ...Object.values(source)
        .join()
        .matchAll(/^ {2}(\w+)\??:/gm),
    ].map(([, name = '']) => name);
    const telling = fields.filter((name) => new RegExp(TELLING, 'i').test(name));
    // Without this, a glob or pattern that finds nothing would give an empty list, and the check
    // below would pass for no reason.
    expect(telling).toContain('password');
    expect(telling.filter((name) => !isSecretField(name, {}))).toEqual([]);
  });

  it.each([
    ['the same gateway', 'AA', 'secret-pw'],
    ['another one with its index', 'BB', undefined],
  ])('a loaded configuration, which has no secrets, with %s', (_case, mac, password) => {
    const { index } = SystemData.addGateway('Mine', { sys: 'uxa', mac: 'AA', password: 'secret-pw' });
    // The loaded record has the same index in both cases and no password. Only the matching mac
    // lets the stored one pass over; the index alone is not enough.
    SystemData.save({ gateways: [{ index, name: 'Loaded', info: { sys: 'uxa', mac } }] });
    expect(SystemData.getGateways()[0]!.info.password).toBe(password);
    SystemData.init();
    expect(SystemData.getGateways()[0]!.info.password).toBe(password);
  });

  it.each<[string, object, object, (string | undefined)[]]>([
    ['has the index of a hub', {}, { address: '10.66.66.66' }, ['secret-pw', undefined]],
    ['is said to be the gateway that drives the hub', { gateway: 9, ip: '10.66.66.66' }, {}, [undefined, undefined]],
  ])('a stranger who %s in a loaded configuration gets no login', (_case, atHome, atHub, expected) => {
    const home = SystemData.addGateway('Home', { sys: 'uxa', hwv: 'C3', mac: 'AA', ip: '10.0.0.1' });
    const info = { sys: 'uxa', type: 'fritz', id: '5', gateway: home.index, address: '10.0.0.5' };
    const hub = SystemData.addGateway('Hub', { ...info, pwd: 'secret-pw' });
    // Both entries have the hub's index and name, and neither has its pwd. In the first case only
    // the second entry's address differs, so the first keeps the login. In the second case both
    // are unchanged, but the gateway they refer to is not, so neither gets it.
    const hubs = [info, { ...info, ...atHub }].map((one) => ({ ...hub, info: one }));
    SystemData.save({ gateways: [{ ...home, info: { ...home.info, ...atHome } }, ...hubs] });
    SystemData.init();
    expect(SystemData.getGateways(({ name }) => name === 'Hub', true).map(({ info: { pwd } }) => pwd)).toEqual(
      expected,
    );
  });

  it('has texts where the app reads them, whatever a loaded configuration holds there', () => {
    const info = { sys: 'uxa', server: { a: 1 }, version: 7, address: 4, vendor: null, states: { on: {} } };
    SystemData.save({ gateways: [{ index: 1, name: null, info }], rooms: [{ index: 1, name: 5 }] } as never);
    // The object under server is dropped, while numbers become texts. The version also fills the
    // missing hwv; null and the states stay as they are.
    const kept = { sys: 'uxa', version: '7', hwv: '7', address: '4', vendor: null, states: { on: {} } };
    expect(SystemData.getGateways()).toEqual([{ index: 1, name: '', info: kept }]);
    expect(SystemData.getRooms()[0]!.name).toBe('5');
  });

  it('is read as older versions have left it, so that the app starts with all that is there', () => {
    const [gateway, room] = [
      { index: '1', name: 'Old', info: { sys: 'uxa', version: 'E1' } },
      { index: '2', name: 'Hall' },
    ];
    const lamp = { index: '3', name: 'Lamp', room: '2', info: { sys: 'uxa', gateway: '1' } };
    const system = {
      gateways: [null, gateway],
      rooms: { 2: room },
      devices: [null, lamp, { index: 4 }],
      qrcodes: null,
    };
    localStorage.setItem('system', JSON.stringify(system));
    localStorage.setItem('scenes', JSON.stringify({ groups: [{ macros: [null, { index: '5', name: 'Evening' }] }] }));
    SystemData.init();
    expect(SystemData.getGateways()).toMatchObject([{ index: 1, info: { hwv: 'E1' } }]);
    // Compares with ===, so the lamp's room "2" and the room's own index "2" must both have become
    // numbers.
    expect(SystemData.getDevices(({ room }) => room === SystemData.getRooms()[0]!.index)).toMatchObject([{ index: 3 }]);
    expect(SystemData.getScenes()).toEqual([{ index: 5, name: 'Evening', commands: [] }]);
    // Follows the highest room index read, 2. Left as text, adding one to it would give "21".
    expect(SystemData.addRoom({ name: 'New', type: 'office' }).index).toBe(3);
  });

  it('takes secrets out of a configuration that holds them in the clear', () => {
    const gateway = { index: 4, name: 'Old', info: { sys: 'uxa', mac: 'AA', password: 'secret-pw' } };
    localStorage.setItem('system', JSON.stringify({ gateways: [gateway] }));
    SystemData.init();
    expect(SystemData.getGateways()[0]!.info.password).toBe('secret-pw');
    // Nothing is awaited here: init itself must have replaced the stored text before it returns.
    expect(localStorage.getItem('system')).not.toContain('secret');
  });

  it('is written once for all that is done in one go', async () => {
    const write = vi.spyOn(Storage.prototype, 'setItem');
    for (const name of ['one', 'two', 'three']) SystemData.addDevice(device(name));
    expect(write).not.toHaveBeenCalled();
    await written();
    expect(write).toHaveBeenCalledOnce();
    expect(stored().devices).toHaveLength(3);
    write.mockRestore();
  });

  it('is left alone by the demo, which may end with the app', async () => {
    SystemData.addRoom({ name: 'Mine', type: 'office' });
    await written();
    const before = localStorage.getItem('system');
    SystemData.enterDemo({ rooms: [{ index: 1, name: 'Demo', type: 'kitchen' }] });
    SystemData.addRoom({ name: 'More', type: 'kitchen' });
    await written();
    expect(SystemData.getRooms().map(({ name }) => name)).toEqual(['Demo', 'More']);
    expect(localStorage.getItem('system')).toBe(before);
    SystemData.leaveDemo();
    expect(SystemData.getRooms().map(({ name }) => name)).toEqual(['Mine']);
  });
});

describe('records', () => {
  it('never gives an index twice, and forgets the states of what is deleted', () => {
    SystemData.dropStates = vi.fn();
    const add = (name: string) => SystemData.addDevice(device(name)) as DeviceRecord;
    add('one');
    const { index } = add('two');
    SystemData.deleteDevices((record) => record.index === index);
    expect(SystemData.dropStates).toHaveBeenCalledWith(index);
    SystemData.init();
    // The deleted record had the highest index. Counting on from those that remain would give that
    // index again, so the last one given must outlive the deletion, the restart and the reset
    // below.
    expect(add('three').index).toBe(index + 1);
    SystemData.reset();
    expect(add('four').index).toBe(index + 2);
  });

  const known = { type: 'ENOCEAN', address: '0189F1A0', gateway: 1 };
  it.each<[string, Partial<DeviceInfo>, boolean]>([
    ['the same address', known, true],
    ['a gateway id that the stored record lacks', { ...known, sid: '7' }, true],
    ['another gateway', { ...known, gateway: 2 }, false],
    ['another radio system', { ...known, type: 'HM' }, false],
    ['another channel', { ...known, address: '0189F1A0:2' }, false],
    ['no address', { type: 'ENOCEAN', gateway: 1 }, false],
  ])('%s', (_case, info, isDuplicate) => {
    SystemData.addDeviceDuplicate = vi.fn();
    SystemData.addDevice(device('first', { ...known }));
    // With true as second argument a duplicate is refused: the result is false instead of a
    // record, and the callback is told once.
    expect(SystemData.addDevice(device('second', info), true) === false).toBe(isDuplicate);
    expect(SystemData.addDeviceDuplicate).toHaveBeenCalledTimes(isDuplicate ? 1 : 0);
  });

  it('takes an edited copy over into the live record, unless that was deleted meanwhile', async () => {
    const live = SystemData.addDevice(device('Lamp', { address: 'A', _isFav: true })) as DeviceRecord;
    const copy = structuredClone(live);
    copy.name = 'Desk lamp';
    delete copy.info._isFav;
    expect(SystemData.saveDevice(copy)).toBe(true);
    // The live object itself must change, since others may hold it. The removed _isFav must go
    // too, so merging the copy into it would not do.
    expect(live).toEqual(copy);
    await written();
    expect(stored().devices[0]).toEqual(copy);
    SystemData.deleteDevices(() => true);
    expect(SystemData.saveDevice(copy)).toBe(false);
    expect(SystemData.getDevices()).toEqual([]);
  });

  it('keeps hubs out of the gateways, and moves scenes of both kinds in one order', () => {
    SystemData.addGateway('Home', { sys: 'uxa', hwv: 'C3' });
    SystemData.addGateway('Hub', { sys: 'uxa', type: 'fritz', gateway: 1 });
    expect(SystemData.getGateways().map(({ name }) => name)).toEqual(['Home']);
    expect(SystemData.getGateways(undefined, true)).toHaveLength(2);

    SystemData.addScene({ name: 'a' });
    SystemData.setScenesOrder();
    SystemData.updateAction({ id: '3', gateway: 1, name: 'b', order: SystemData.getHighestActionOrder() + 1 });
    SystemData._moveAction(2, 'up');
    SystemData._moveAction(1, 'up');
    // The scene has order 1 and the action 2. Moving 2 up swaps them; moving 1 up then changes
    // nothing, as it is already first.
    expect([SystemData.getScenes()[0]!.order, SystemData.getActions()[0]!.order]).toEqual([2, 1]);
  });
});
