/** Several phones share one home: each numbers the gateways by itself, and none knows what the others know. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { createHome, type Home } from '../../../simulator/home';
import { GATEWAYS, type GatewayKey } from '../../../simulator/household';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { newPhone, recordOf as record } from '../../../simulator/test-phone';
import { json } from '../../../simulator/web';
import { UXAGatewayAdmin } from '../../modules/gateway';
import { accessHash } from '../../modules/gateway/hash';
import { SystemData } from '../../modules/systemdata';
import { MRemoteHandler } from '../core/modes';
import type { DeviceInfo, DeviceRecord } from '../core/records';
import { runStorage } from '../core/storage';
import { MStore } from '../core/store';
import { press } from '../devices/testing';
import { MUI } from '../ui/mui';
import { type AlarmRule, getAlarmGw, MKxAlarmHandler2, prepareAlarm } from './alarm';
import { alarmTrouble, MGateway } from './gateway';
import { readGatewayIds } from './gateway-ids';
import { MGatewayExtenderHandler } from './primaries';
import { adopt, registerAgain } from './registration';
import { type GroupMember, MCodeUxaDevHandler, MDeviceGroupHandler } from './small';
import { pass } from './testing';

/**
 * Each gateway keeps its own role in this file, as JSON with a type of 'primary' or 'secondary'.
 */
const ROLE = 'config/nubra/config.json';
let home: Home;
let host: TestHost;

beforeEach(() => {
  localStorage.clear();
  MUI.init();
  // This list is static and would carry the gateways found in one test over to the next.
  UXAGatewayAdmin.detectedGateways = {};
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
// The order matters: running searches end first on the fake clock, then a question still open gets
// its last answer, and only then do real timers return and the host close.
afterEach(async () => {
  // One search for the primary serves all who ask meanwhile, and one question: neither may outlive its home.
  await pass(30_000);
  const answers = document.querySelectorAll('.dialog.select:not([inert]) .list-item');
  if (answers.length) press(answers[answers.length - 1]);
  await pass(1000);
  vi.useRealTimers();
  host.close();
});

/**
 * A gateway without a role file, or without a type in it, gives '-'. The tests rely on the order:
 * home comes first, upstairs second.
 */
const roles = (): string[] => home.others().map(({ files }) => JSON.parse(files.get(ROLE) ?? '{}').type ?? '-');
/**
 * Ids are mapped to MAC addresses, so a comparison notices a changed number as well as an added or
 * lost gateway.
 */
const registered = (key: GatewayKey = 'home'): Record<string, unknown> =>
  Object.fromEntries([...home.gateways[key].records.gtw].map(([id, entry]) => [id, (entry as { mac: string }).mac]));
/**
 * Returns the arguments of the callback, the error and then the record. If nothing has called back
 * after five seconds of fake time, the index fails and so does the test.
 */
async function findPrimary(): Promise<unknown[]> {
  const done = vi.fn();
  MGateway.getPrimary(done);
  await pass(5000);
  return done.mock.calls[0]!;
}
const add = async (key: GatewayKey): Promise<void> => {
  // The flag is taken out so that the phone has to learn from the gateway itself which role it
  // has.
  const record = SystemData.addGateway(key, { ...homeConfig([key]).gateways![0]!.info, _primary: undefined });
  // Awaiting comes last: the work waits on fake timers, and awaiting before the clock moves would
  // never end.
  const added = new MGatewayExtenderHandler().addGateway(SystemData.getGateways(), MGateway.getUXA(record)!, record);
  await pass(5000);
  await added;
};

describe('the roles of the gateways', () => {
  it('stay when a phone knows only a secondary; the primary counts once it is added', async () => {
    const before = roles();
    newPhone('upstairs');
    // Having no primary at hand is no error, so both values are null. Compare the silent candidate
    // further down, which gives a code.
    expect(await findPrimary()).toEqual([null, null]);
    expect(roles()).toEqual(before);
    expect(record('upstairs').info).toMatchObject({ _secondary: true });
    const alarm = Promise.all([getAlarmGw(), prepareAlarm()]);
    await pass(1000);
    expect((await alarm)[0]).toBeNull();
    // Preparing the alarm mustn't put rules on a secondary just because it is the only gateway
    // this phone knows.
    expect(home.gateways.upstairs.records.rle.size).toBe(0);

    await add('home');
    expect(await findPrimary()).toEqual([null, record('home')]);
    expect(roles()).toEqual(before);
  });

  it('stay when a gateway is added that has rules of its own', async () => {
    newPhone('upstairs');
    // The phone wrongly takes upstairs for the primary. Adding home has to correct the phone and
    // not the gateways.
    record('upstairs').info._primary = true;
    await add('home');
    expect(roles()[0]).toBe('primary');
    expect(registered('upstairs')).toEqual({});
  });

  it('stay while one that could be the primary does not answer', async () => {
    newPhone('upstairs', 'home');
    // With all role files gone nobody is the primary, and home, which could be it, is unreachable.
    // Appointing another now might make two.
    for (const { files } of home.others()) files.clear();
    home.removeHost(GATEWAYS.home.ip);
    expect(await findPrimary()).toEqual([expect.objectContaining({ code: 'FFFFFF' }), null]);
    expect(new Set(roles())).toEqual(new Set(['-']));
  });

  it('stay while the primary restarts and a phone knows only a secondary, until the user says that it is gone', async () => {
    const before = roles();
    newPhone('upstairs');
    home.gateways.home.isSilent = true;
    // The search runs twice, as the first failure mustn't count as proof for the second. Both end
    // without a primary, and the alarm says what is missing.
    expect([await findPrimary(), await findPrimary(), alarmTrouble()]).toEqual([
      [null, null],
      [null, null],
      'main_gateway_missing',
    ]);
    expect(roles()).toEqual(before);
    // Only this explicit call by the user's will may write a role while the old primary is silent.
    const appointed = new MGatewayExtenderHandler().appoint(record('upstairs'));
    await pass(1000);
    // The array is filled from left to right, so the alarm's state is read after the appointment
    // has ended.
    expect([await appointed, alarmTrouble()]).toEqual([true, 'erroralarmstate']);
    expect(roles()[1]).toBe('primary');
  });

  describe('of two that both call themselves the primary', () => {
    // Inert dialogs are on their way out or covered, so they don't count as the open question.
    const dialog = (): Element | null => document.querySelector('.dialog.select:not([inert])');
    const choose = async (words: string): Promise<void> => {
      const row = [...dialog()!.querySelectorAll<HTMLElement>('.list-item')];
      press(row.find(({ textContent }) => textContent?.includes(words))!);
      await pass(1000);
    };
    // Runs after the outer setup, which has furnished the home with one primary. Writing the role
    // into upstairs makes the second, and replacing the body removes dialogs of earlier tests.
    beforeEach(() => {
      document.body.replaceChildren();
      MUI.init();
      runStorage.setItem('accountAuth', 'Basic signed-in');
      home.gateways.upstairs.files.set(ROLE, '{"type":"primary"}');
    });

    // Each case leaves one sign by which home is recognised. The first needs no change, as home
    // already lists its secondaries; the second empties that list, so that only the alarm rule
    // speaks for home.
    it.each<[string, () => void]>([
      ['the other among its secondaries', () => {}],
      [
        'an alarm in use',
        () => {
          home.gateways.home.records.gtw.clear();
          home.gateways.home.records.rle.set('9997', { type: 'alarm', trigger: [{}] });
        },
      ],
    ])('the one with %s is offered, and nothing changes before the user has chosen', async (_case, prepare) => {
      prepare();
      newPhone('upstairs', 'home');
      const before = [roles(), registered(), registered('upstairs')];
      expect(await findPrimary()).toEqual([null, record('home')]);
      // Searching has found a primary for this phone and raised the question, but neither role
      // files nor registries may have changed yet.
      expect([roles(), registered(), registered('upstairs')]).toEqual(before);
      // The first row is the suggested one.
      expect(dialog()?.querySelector('.list-item')?.textContent).toContain('home');
      await choose('home');
      expect(roles().slice(0, 2)).toEqual(['primary', 'secondary']);
      // In the alarm case home's list had been emptied, so this entry can only come from the
      // choice.
      expect(Object.values(registered())).toContain(GATEWAYS.upstairs.mac);
    });

    it('the one that this phone goes by stays while it restarts, and the user is asked', async () => {
      // With a secondary of its own, upstairs looks like a primary too, and the real one is
      // silent. This is the moment when a phone might wrongly change sides.
      home.gateways.upstairs.records.gtw.set('1', { type: 'uxa', mac: GATEWAYS.cellar.mac });
      newPhone('upstairs', 'home', 'cellar');
      record('home').info._primary = true;
      home.gateways.home.isSilent = true;
      const before = registered('upstairs');
      // Not awaited, because the check may wait for the user's answer, and the test looks at the
      // question while it is open.
      void new MGatewayExtenderHandler().checkRoles();
      // Long enough for the attempts to reach the silent gateway to run out.
      await pass(90_000);
      expect(record('home').info).toMatchObject({ _primary: true });
      expect(record('upstairs').info._primary).toBeUndefined();
      expect(registered('upstairs')).toEqual(before);
      expect(dialog()?.querySelector('.list-item')?.textContent).toContain('home');
      await choose(MUI.text('separate_homes'));
    });

    it('none is asked about again whose homes are different ones', async () => {
      newPhone('upstairs', 'home');
      await findPrimary();
      await choose(MUI.text('separate_homes'));
      // Two homes may each have their primary, so the answer leaves both roles standing.
      expect(roles().slice(0, 2)).toEqual(['primary', 'primary']);
      void new MGatewayExtenderHandler().checkRoles();
      await pass(1000);
      // The answer is remembered: the same check that would find two primaries again stays quiet.
      expect(dialog()).toBeNull();
    });
  });
});

describe('the address and password by which the primary reaches a secondary', () => {
  // Upstairs has the id '2' in the primary's registry. The entry is read anew at each call, so it
  // shows replaced as well as changed records.
  const entry = (): unknown => home.gateways.home.records.gtw.get('2');
  const OLD = '10.23.42.77';
  // What the primary should hold: the current address and the hash made from the password that
  // upstairs accepts.
  const right = { type: 'uxa', address: GATEWAYS.upstairs.ip, at: accessHash('right-one'), legacy: false };
  /** This phone has the gateway at an address and with a password. */
  function know(ip: string, password: string): void {
    // Gateway and primary agree on the right values first; only the phone's record is then set to
    // what the case needs. A phone that is wrong must not spoil what already works.
    home.gateways.upstairs.password = 'right-one';
    home.gateways.home.records.gtw.set('2', { ...right, mac: GATEWAYS.upstairs.mac });
    newPhone('home', 'upstairs');
    record('home').info._primary = true;
    Object.assign(record('upstairs').info, { ip, password, _secondary: true });
  }
  afterEach(() => void vi.restoreAllMocks());

  // In each case the phone can't prove its values: it is remote, gets refused, reaches nobody, or
  // gets an empty success from another device at the old address. The last shows that an answer
  // alone is no proof.
  it.each<[string, string, string, () => void]>([
    ['is away from home', OLD, 'right-one', () => vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true)],
    ['has an outdated password', GATEWAYS.upstairs.ip, 'old-one', () => {}],
    ['has an outdated address', OLD, 'right-one', () => {}],
    ['asks somebody else', OLD, 'right-one', () => home.addHost(OLD, () => json({ XC_SUC: {} }))],
  ])('stay when a phone %s', async (_case, ip, password, prepare) => {
    know(ip, password);
    prepare();
    // A copy is needed, since the entry is a live object and would otherwise be compared with
    // itself after a change in place.
    const before = structuredClone(entry());
    void registerAgain(record('upstairs'));
    // Both ways of writing to the primary are tried, the one that registers again and the direct
    // one.
    void new MGatewayExtenderHandler().saveGatewayExtender(MGateway.getUXA(record('home'))!, record('upstairs'));
    await pass(12_000);
    expect(entry()).toEqual(before);
  });

  it('follow once the gateway has answered with them', async () => {
    know(GATEWAYS.upstairs.ip, 'old-one');
    home.gateways.upstairs.password = 'new-one';
    // Two passwords are tried at once, and each gets its own verdict. The refused one must neither
    // be stored nor spoil the other's success.
    const adopted = [
      adopt(record('upstairs'), { password: 'wrong' }),
      adopt(record('upstairs'), { password: 'new-one' }),
    ];
    await pass(1000);
    expect(await Promise.all(adopted)).toEqual(['refused', 'itself']);
    expect(record('upstairs').info.password).toBe('new-one');
    // The primary gets the new hash as well, as otherwise it would go on with the outdated one.
    expect(entry()).toMatchObject({ address: GATEWAYS.upstairs.ip, at: accessHash('new-one') });
  });

  it('are not given back to a primary from which another phone has taken the gateway', async () => {
    know(GATEWAYS.upstairs.ip, 'right-one');
    // Both traces are gone, the entry at the primary and the role at upstairs, as after a removal
    // by another phone. This phone's record still calls it a secondary.
    home.gateways.home.records.gtw.delete('2');
    home.gateways.upstairs.files.set(ROLE, '{}');
    void registerAgain(record('upstairs'));
    await pass(1000);
    expect(entry()).toBeUndefined();
  });
});

describe('the ids under which the primary knows its gateways', () => {
  const { upstairs, cellar } = GATEWAYS;

  it('stay, whatever the numbers of a second phone, and so do the passwords that it lacks', async () => {
    const before = registered();
    const entry = home.gateways.home.records.gtw.get('2') as Record<string, unknown>;
    // This phone has another password, so the hash at the primary can't be made from what it knows
    // and must survive the update.
    entry.at = accessHash('only the first phone knows');
    // Phones number in the order of adding: upstairs is 3 here but '2' at the primary, so writing
    // by this phone's number would hit the wrong entry.
    newPhone('cellar', 'home', 'upstairs');
    await findPrimary();
    record('upstairs').info.ip = '10.23.42.77';
    // Upstairs also answers at the new address, which lets the phone prove the move before the
    // primary is told.
    home.addHost('10.23.42.77', (request) => home.gateways.upstairs.answer(request));
    new MGatewayExtenderHandler().saveGatewayExtender(MGateway.getUXA(record('home'))!, record('upstairs'));
    await pass();
    expect(registered()).toEqual(before);
    // Only the address differs; the hash that this phone doesn't know is still there.
    expect(home.gateways.home.records.gtw.get('2')).toEqual({ ...entry, address: '10.23.42.77' });
  });

  it('are free ones for new gateways, also for two at once', async () => {
    const { gtw } = home.gateways.home.records;
    gtw.clear();
    // Ids 1 and 3 belong to gateways that this phone doesn't have.
    for (const id of ['1', '3']) gtw.set(id, { type: 'uxa', mac: `other ${id}` });
    newPhone('cellar', 'home', 'upstairs');
    const primary = MGateway.getUXA(record('home'))!;
    // The second save starts before the first has ended, so both could pick the same free id if
    // they didn't take turns.
    for (const key of ['cellar', 'upstairs'] as const) {
      new MGatewayExtenderHandler().saveGatewayExtender(primary, record(key));
    }
    await pass(1000);
    // New ids go on after the highest one: 4 and 5, while the gap at 2 stays empty.
    expect(registered()).toEqual({ 1: 'other 1', 3: 'other 3', 4: cellar.mac, 5: upstairs.mac });
  });

  it('lead from a reference to the gateway of this phone, and back', async () => {
    newPhone('cellar', 'home', 'upstairs', 'workshop');
    const reading = readGatewayIds(MGateway.getUXA(record('home'))!);
    await pass();
    const ids = (await reading)[1]!;
    const indexes = [1, '2', 3, 4, undefined];
    // Cellar, 1 here, is '4' there, and upstairs, 3 here, is '2'. The primary itself has the empty
    // id, which also stands for a missing index. Null means that the primary doesn't know the
    // gateway, as with the workshop.
    expect(indexes.map((index) => ids.idOf(index))).toEqual(['4', '', '2', null, '']);
    // "2" is upstairs there, although this phone gives that number to the primary.
    expect(['4', 2, '', undefined, '3', '1'].map((id) => ids.indexOf(id))).toEqual([1, 3, 2, 2, undefined, undefined]);
  });

  it('are what alarm rules, groups and learned codes name', async () => {
    newPhone('cellar', 'home', 'upstairs');
    for (const key of ['home', 'upstairs'] as const)
      record(key).info[key === 'home' ? '_primary' : '_secondary'] = true;
    const add = (name: string, info: Partial<DeviceInfo>): DeviceRecord =>
      SystemData.addDevice({ name, info: { sys: 'uxa', type: 'CM', data: 'sensor', ...info } }) as DeviceRecord;
    // Both sensors have the same sid, so only the gateway tells them apart: 2 is home on this
    // phone, 3 is upstairs.
    const [onPrimary, sensor] = [2, 3].map((gateway) =>
      add(`on ${gateway}`, { sid: '7', address: `A${gateway}`, gateway }),
    );
    const [primary, { rle, dev, gtw }] = [MGateway.getUXA(record('home'))!, home.gateways.home.records];

    MKxAlarmHandler2.setSecondaryGateways([...gtw].map(([id, entry]) => ({ ...(entry as object), id })));
    // A trigger without a gateway means a device of the primary itself.
    const meant = (gateway?: string) =>
      MKxAlarmHandler2.getDeviceFromTrigger({ device: { id: '7', gateway } }, record('home'));
    // '2' has to lead to the sensor upstairs, although index 2 on this phone is home.
    expect([meant(), meant('2')]).toEqual([onPrimary, sensor]);

    // Three triggers for the device id '7' that differ in their gateway alone: the primary,
    // upstairs by its id there, and another gateway whose id equals this phone's number for
    // upstairs.
    const triggers = [undefined, '2', '3'].map((gateway) => ({
      state: { devices: [{ device: { id: '7', gateway } }] },
    }));
    // The JSON round trip drops the undefined gateway, as in a rule that came over the wire.
    rle.set('9997', JSON.parse(JSON.stringify({ type: 'alarm', trigger: triggers })));
    const updated = new Promise<void>((done) =>
      MKxAlarmHandler2.updateAlarmRules(primary, false, () => done(), 'alarm', sensor),
    );
    await pass();
    await updated;
    const left = (rle.get('9997') as AlarmRule).trigger!.map(({ state }) => state!.devices![0]!.device!.gateway);
    // Removing the sensor takes only the trigger with '2'. Had the phone's own index been used,
    // '3' would have gone instead.
    expect(left).toEqual([undefined, '3']);

    const store = new MStore<{ devices?: GroupMember[] }>();
    store.createStore({ devices: [] }, (_action, state) => state);
    const group = { index: 99, name: 'All', info: { sys: 'uxa', common_type: 'grp', type: 'switch' } };
    const listed = vi.fn();
    new MDeviceGroupHandler(store, group, record('home'), () => 'sensor').getDeviceList(
      Object.fromEntries(gtw) as never,
      listed,
    );
    // Group members follow the same rule: no gateway id for a device of the primary, '2' for the
    // one upstairs.
    expect(listed.mock.calls[0]![0].map(({ gwId }: { gwId?: string }) => gwId)).toEqual([undefined, '2']);

    new MCodeUxaDevHandler().addDevice(add('TV', { type: 'CODE', address: 'IR', gateway: 3 }), () => {});
    await pass();
    // The learned code is stored at the primary, with the gateway that sends it in gid: index 3
    // here has become 2.
    expect([...dev.values()]).toContainEqual(expect.objectContaining({ name: 'TV', gid: 2 }));
  });
});
