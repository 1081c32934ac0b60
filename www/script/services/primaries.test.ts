/** The home keeps its main gateway, with the rules and the alarm, whatever happens to one of its gateways. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../../../simulator/home';
import { GATEWAYS, type GatewayKey } from '../../../simulator/household';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { newPhone, recordOf } from '../../../simulator/test-phone';
import { json } from '../../../simulator/web';
import { forgetPlaces } from '../../modules/gateway/presence';
import { SystemData } from '../../modules/systemdata';
import type { DeviceRecord } from '../core/records';
import { runStorage } from '../core/storage';
import { press } from '../devices/testing';
import { loadTexts } from '../texts';
import { MEvents } from '../ui/events';
import { MUI } from '../ui/mui';
import { MNoty } from '../ui/noty';
import { prepareAlarm } from './alarm';
import { MGateway } from './gateway';
import { storeGateway } from './joining';
import { MGatewayExtenderHandler } from './primaries';
import { registerAgain, unsettled } from './registration';
import { pass } from './testing';

/**
 * The file on a gateway in which its role is stored, as JSON with a type of "primary" or
 * "secondary".
 */
const ROLE = 'config/nubra/config.json';
/**
 * Renamed because "new" is a reserved word, and because "home" is the simulated household below.
 */
const { home: HOME, upstairs, cellar, new: NEW } = GATEWAYS;
let home: Home;
let host: TestHost;
const handler = new MGatewayExtenderHandler();

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  localStorage.clear();
  document.body.replaceChildren();
  MUI.init();
  forgetPlaces();
  // This collection belongs to a module and outlives a test; an entry that is left in it would be
  // there for the next one.
  unsettled.clear();
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  // The tests start signed in, since the user is asked to choose between two main gateways only
  // after that.
  runStorage.setItem('accountAuth', 'Basic signed-in');
  // Intervals are not faked, unlike in the tests of moved gateways: a heartbeat comes only when a
  // test triggers it with beat().
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

/** A phone by whose records the first is the main gateway, and the others belong to it. */
async function phoneWith(main: GatewayKey, ...others: GatewayKey[]): Promise<void> {
  newPhone(main, ...others);
  recordOf(main).info._primary = true;
  for (const key of others) recordOf(key).info._secondary = true;
  await start();
}
async function start(): Promise<void> {
  // Not awaited, because the check may wait on the fake clock, which moves only in the next line.
  // Eight seconds are given for it to end.
  void handler.checkRoles();
  await pass(8000);
}
async function beat(): Promise<void> {
  MEvents.trigger(MEvents.HEARTBEAT_OK);
  await pass(3000);
}
/**
 * A gateway without the file has no role, which is seen here as undefined rather than as an error.
 */
const roleOf = (key: GatewayKey): unknown => JSON.parse(home.gateways[key].files.get(ROLE) || '{}').type;
/**
 * Reads the list of the home gateway, whichever one is the main one at the time, as pairs of
 * number and MAC address.
 */
const registered = (): Record<string, unknown> =>
  Object.fromEntries([...home.gateways.home.records.gtw].map(([id, entry]) => [id, (entry as { mac: string }).mac]));
/**
 * The latest notice, or an empty text when there is none, so that a check for a name then fails
 * plainly.
 */
const notice = (): string => [...document.querySelectorAll('.noty')].at(-1)?.textContent ?? '';
const rules = (key: GatewayKey = 'home'): Map<string, unknown> => home.gateways[key].records.rle;

describe('a main gateway that was emptied', () => {
  // The numbers have a gap at 3. Gateways that were merely numbered afresh one after the other
  // would not match, and rules that name 4 would lose their gateway.
  const ids = { 2: upstairs.mac, 4: cellar.mac };
  beforeEach(async () => {
    await phoneWith('home', 'cellar', 'upstairs');
    expect(registered()).toEqual(ids);
    const { files, records } = home.gateways.home;
    // Only the gateway is emptied, its files and its lists. The phone keeps its records, and from
    // these the role and the numbers must come back.
    files.clear();
    for (const list of Object.values(records)) list.clear();
  });

  it('has its role again when it was set up anew, and the others under the numbers that rules name', async () => {
    const { ip, mac, hwv } = HOME;
    storeGateway('Home', { sys: 'uxa', ip, mac, hwv });
    await pass(8000);
    expect([roleOf('home'), registered()]).toEqual(['primary', ids]);
  });

  it('has it at the next start, however the restore has ended', async () => {
    await start();
    expect([roleOf('home'), registered()]).toEqual(['primary', ids]);
  });

  it('is left alone while another phone is writing its role', async () => {
    void handler.checkRoles();
    await pass(1000);
    // Plays the other phone: the role appears one second after the check has begun with no role
    // there. Whatever the check does in the eight seconds after that, it must not put "primary"
    // over it.
    home.gateways.home.files.set(ROLE, '{"type":"secondary"}');
    await pass(8000);
    expect(roleOf('home')).toBe('secondary');
  });
});

describe('a gateway that is added', () => {
  const addNew = async (): Promise<void> => {
    home.gateways.new.isAccessPoint = false;
    const { ip, mac, hwv } = NEW;
    storeGateway('Attic', { sys: 'uxa', ip, mac, hwv });
    await pass(15_000);
  };

  // The same function puts the obstacle there and takes it away. It reads "home" only when it is
  // called, as the table is built before beforeEach has made a household.
  it.each<[string, (isInTheWay: boolean) => void]>([
    ['the main gateway is locked', (is) => (home.gateways.home.isLocked = is)],
    ['the main gateway is off', (is) => (home.gateways.home.isSilent = is)],
    ['it is locked itself', (is) => (home.gateways.new.isLocked = is)],
  ])('gets its place later when %s, and the user hears of it', async (_case, block) => {
    await phoneWith('home', 'upstairs');
    // The obstacle comes only after the home is settled, so that it hits nothing but the adding of
    // the new gateway.
    block(true);
    const told = vi.spyOn(MNoty, 'info');
    await addNew();
    expect(Object.values(registered())).not.toContain(NEW.mac);
    expect(String(told.mock.lastCall)).toContain('Attic');
    // As the checks do that follow a setup.
    void registerAgain(recordOf('new'));
    await pass(3000);
    // This heartbeat comes while the obstacle is still there. The attempt must stay open after it,
    // for the next one to bring it to its end.
    await beat();
    block(false);
    await pass(10_000);
    await beat();
    expect([roleOf('new'), Object.values(registered())]).toEqual(['secondary', expect.arrayContaining([NEW.mac])]);
    expect(recordOf('new').info).toMatchObject({ _secondary: true });
  });

  it('gets no number that a rule, a scene or a group names, whatever the list of the main one lacks', async () => {
    await phoneWith('home', 'upstairs');
    const { gtw, act, grp } = home.gateways.home.records;
    // The rule names 3 as a text, the scene 4 as a number and the group 5 one level deeper, in its
    // device. Upstairs has 2 and the entry below takes 6, so 7 is the first number that is free.
    // With a lower one, those old entries would suddenly mean the new gateway.
    rules().set('1', { type: 'rule', actions: [{ command: 'on', id: '7', gateway: '3' }] });
    act.set('1', [{ command: 'on', id: '7', gateway: 4 }]);
    grp.set('1', { devices: [{ device: { id: '7', gateway: '5' } }] });
    gtw.set('6', { type: 'hub', mac: 'not listed' });
    await addNew();
    expect(registered()).toMatchObject({ 2: upstairs.mac, 7: NEW.mac });
  });

  it('has the number again that it had before', async () => {
    await phoneWith('home', 'upstairs');
    rules().set('1', { type: 'rule', actions: [{ command: 'on', id: '7', gateway: '2' }] });
    SystemData.deleteGateways(({ info }) => info.mac === upstairs.mac);
    // The phone has forgotten the gateway and the main one has lost its list, but a rule still
    // names 2. For a stranger that number would be barred, as in the test before; here it has to
    // go back to its owner, or the rule would lead nowhere.
    home.gateways.home.records.gtw.clear();
    const { ip, mac, hwv } = upstairs;
    storeGateway('Upstairs', { sys: 'uxa', ip, mac, hwv });
    await pass(5000);
    expect(registered()).toEqual({ 2: mac });
  });
});

it('a secondary of which a new main gateway has yet to hear, as the app ended, is told to it at the next start', async () => {
  newPhone('home', 'upstairs');
  Object.assign(recordOf('home').info, { _primary: true });
  Object.assign(recordOf('upstairs').info, { _secondary: true });
  // The state in which an app may have ended: both roles are marked on the phone, but the main
  // gateway has no entry for the secondary. The marks alone must not pass for a finished
  // registration.
  home.gateways.home.records.gtw.clear();
  await start();
  expect(Object.values(registered())).toEqual([upstairs.mac]);
});

it('a secondary onto which the backup of an armed main gateway was put is not armed', async () => {
  await phoneWith('home', 'upstairs');
  home.gateways.upstairs.files.clear();
  // The backup brings the armed alarm of the main gateway along, while the role file is missing.
  // Settling it as a secondary must turn active from "1" to "0", and the user is told which
  // gateway it was.
  rules('upstairs').set('9999', { type: 'alarm', active: '1', trigger: [{}] });
  void handler.settleSuccessor(recordOf('upstairs'));
  await pass(5000);
  expect([roleOf('upstairs'), rules('upstairs').get('9999')]).toMatchObject(['secondary', { active: '0' }]);
  expect(notice()).toContain('upstairs');
});

describe('of two main gateways', () => {
  // Passes over a dialog that is inert, and gives undefined when no list shows the words; tests
  // use that to see that nobody is asked.
  const row = (words: string): HTMLElement | undefined =>
    [...document.querySelectorAll<HTMLElement>('.dialog.select:not([inert]) .list-item')].find(({ textContent }) =>
      textContent?.includes(words),
    );
  const choose = async (words: string): Promise<void> => {
    press(row(words)!);
    await pass(15_000);
  };
  const armed = { type: 'alarm', active: '1', trigger: [{}] };
  // Here active is the number 1, while a rule that was switched off has the text "0". Once its
  // gateway is appointed again, the rule must be exactly as it was, with the number.
  const key = { type: 'alarmactivation', active: 1, actions: [{ rule: 9999, command: 'activate' }] };
  beforeEach(() => {
    newPhone('home', 'upstairs');
    recordOf('home').info._primary = true;
    // The phone takes home for the main gateway, but upstairs says of itself that it is one too.
    // This conflict is what each test in this group starts from.
    home.gateways.upstairs.files.set(ROLE, '{"type":"primary"}');
  });

  it('the living one keeps its place when a dead one is chosen', async () => {
    home.gateways.home.isSilent = true;
    void handler.checkRoles();
    // A silent gateway is given up only after some time, hence the 40 seconds before the list is
    // looked at.
    await pass(40_000);
    expect(row('home')?.textContent).toContain(MUI.text('gateway_silent_now'));
    await choose('home');
    // Had the living one been demoted at once, the home would be left without a main gateway that
    // works.
    expect(roleOf('upstairs')).toBe('primary');
    expect(notice()).toContain('home');
  });

  it('a dead one gives up its place once it is back, when the other was chosen', async () => {
    home.gateways.home.isSilent = true;
    void handler.checkRoles();
    await pass(40_000);
    await choose('upstairs');
    // The dead one cannot be told of its new role yet. The choice has to be kept through these 30
    // seconds, until a heartbeat finds it back.
    await pass(30_000);
    home.gateways.home.isSilent = false;
    await beat();
    expect([roleOf('home'), roleOf('upstairs')]).toEqual(['secondary', 'primary']);
  });

  it('the former one is no longer armed, and no key arms it; chosen again, it has its keys', async () => {
    rules('upstairs').set('9999', armed);
    rules('upstairs').set('20', key);
    await start();
    await choose('home');
    // The alarm is off, and so is the key rule that would activate 9999. Without the second, the
    // next press of a key would arm the former gateway again.
    expect([roleOf('upstairs'), rules('upstairs').get('9999'), rules('upstairs').get('20')]).toEqual([
      'secondary',
      { ...armed, active: '0' },
      { ...key, active: '0' },
    ]);
    expect(notice()).toContain('upstairs');
    // The promise is kept and the clock moved before it is awaited; it must give true.
    const appointed = handler.appoint(recordOf('upstairs'));
    await pass(3000);
    expect([await appointed, rules('upstairs').get('20')]).toEqual([true, key]);
  });

  it('the former one is disarmed, also when the phone is gone as soon as that one has its new role', async () => {
    const { upstairs: former } = home.gateways;
    rules('upstairs').set('9999', armed);
    let isGone = false;
    home.addHost(upstairs.ip, async (request) => {
      if (isGone) throw new Error('out of reach');
      const reply = await former.answer(request);
      // Looked at after the gateway has answered: the reply to the request that changes the role
      // still arrives, and each one after it fails. The alarm must therefore be off before the
      // role is written, or it would stay armed on a gateway that is no longer the main one.
      isGone = roleOf('upstairs') === 'secondary';
      return reply;
    });
    await start();
    await choose('home');
    // The first value shows that the connection really broke at the change of role, so the test
    // cannot pass without having come that far.
    expect([isGone, rules('upstairs').get('9999')]).toEqual([true, { ...armed, active: '0' }]);
  });

  it('the former one is disarmed with a word, also when it was out of reach before its alarm was off', async () => {
    const { upstairs: former } = home.gateways;
    rules('upstairs').set('9999', armed);
    rules('upstairs').set('20', key);
    let isAway = true;
    home.addHost(upstairs.ip, async (request) => {
      // Only requests for the key rule fail; the rest is answered. This breaks the change off in
      // its middle.
      if (isAway && request.path.endsWith('/rle/20')) throw new Error('out of reach');
      return former.answer(request);
    });
    await start();
    await choose('home');
    await pass(30_000);
    // After the failure both the role and the alarm are as before: neither may change while the
    // key rule could not be switched off. The next heartbeat completes all of it, with the notice.
    expect([roleOf('upstairs'), rules('upstairs').get('9999')]).toEqual(['primary', armed]);
    isAway = false;
    await beat();
    expect([roleOf('upstairs'), rules('upstairs').get('9999')]).toEqual(['secondary', { ...armed, active: '0' }]);
    expect(notice()).toContain('upstairs');
  });

  it('nobody is asked to choose before the sign-in', async () => {
    runStorage.removeItem('accountAuth');
    await start();
    expect(row('home')).toBeUndefined();
    runStorage.setItem('accountAuth', 'Basic signed-in');
    await beat();
    expect(row('home')).toBeDefined();
    // Answers the question, so that no open dialog is left at the end.
    await choose(MUI.text('separate_homes'));
  });
});

it('gateways that have exchanged their addresses keep their places, and nobody is asked', async () => {
  newPhone('home', 'upstairs');
  const [one, other] = [recordOf('home').info, recordOf('upstairs').info];
  Object.assign(one, { _primary: true, ip: '10.23.42.99' });
  // The record of upstairs leads to home, and that of home to an address of neither. By address
  // alone, the gateway marked as a secondary would show the role "primary", and there would seem
  // to be two main ones.
  Object.assign(other, { _secondary: true, ip: HOME.ip });
  await start();
  expect([roleOf('home'), roleOf('upstairs')]).toEqual(['primary', 'secondary']);
  expect(document.querySelector('.dialog')).toBeNull();
  expect([one, other].map(({ _primary }) => _primary)).toEqual([true, undefined]);
});

it('a start leaves the alarm alone that another phone is just bringing back', async () => {
  await phoneWith('home');
  // One and the same object under all four numbers. The check below compares by identity, so it
  // also notices a rule that was written again with equal content, and a further rule that was
  // added.
  const mine = { type: 'alarm', active: '0', trigger: [{ state: { devices: [] } }] };
  for (const id of ['9996', '9997', '9998', '9999']) rules().set(id, mine);
  const { home: gateway } = home.gateways;
  // Only the list of all rules comes back empty, as if the alarm were gone; other requests reach
  // the gateway, where the four rules are. An empty list alone must not be reason enough to write
  // them.
  home.addHost(HOME.ip, (request) => (request.path === '/api/rules' ? json({ XC_SUC: {} }) : gateway.answer(request)));
  void prepareAlarm(recordOf('home'));
  await pass(3000);
  expect([...rules().values()].every((rule) => rule === mine)).toBe(true);
});

it('a K2+ that a K3 has replaced takes part in rules, and its devices speak the words of the new one', async () => {
  newPhone('home', 'workshop');
  recordOf('home').info._primary = true;
  const gateway = recordOf('workshop').index;
  const add = (data: string): DeviceRecord =>
    SystemData.addDevice({
      name: data,
      info: { sys: 'hm', type: 'HM', data, address: data, gateway, _ver: 'k2+' },
    }) as DeviceRecord;
  const [classic, ip] = [add('switch'), add('ip_switch')];
  const record = recordOf('workshop');
  const { ip: address, mac, hwv } = upstairs;
  // The record keeps its index but gets the address, MAC address and model of the successor. The
  // two devices refer to the index, so they belong to the new gateway without being changed.
  Object.assign(record.info, { ip: address, mac, hwv, version: hwv });
  SystemData.saveGateway(record);
  home.gateways.upstairs.files.clear();
  void handler.settleSuccessor(record);
  await pass(5000);
  expect(MGateway.getGatewayByIndex(gateway)!.info).toMatchObject({ _secondary: true });
  expect(Object.values(registered())).toContain(mac);
  // The plain switch loses its mark and is spoken to in the new way, while the one with "ip_" in
  // its data keeps it.
  expect([classic, ip].map(({ index }) => SystemData.getDevice(index)!.info._ver)).toEqual([undefined, 'k2+']);
  // One of the same kind speaks as it has taught them in.
  SystemData.saveDevice({ ...classic, info: { ...classic.info, _ver: 'k2+' } });
  // With false as the second argument the devices are left as they are, so the mark that was just
  // put back must survive.
  void handler.settleSuccessor(MGateway.getGatewayByIndex(gateway)!, false);
  await pass(5000);
  expect(SystemData.getDevice(classic.index)!.info._ver).toBe('k2+');
});

it('the successor of a main gateway has its role after a lost answer too, and only that changes in its record', async () => {
  newPhone('home');
  home.gateways.home.files.clear();
  // Copied on both levels, so that the mark reaches the stored record through saveGateway and not
  // by a change of the shared object.
  const record = { ...recordOf('home'), info: { ...recordOf('home').info, _primary: true } };
  SystemData.saveGateway(record);
  home.addHost(HOME.ip, async (request) => {
    // Reading the role fails with 503, which is not the same as having no role. Nothing may be
    // written on such an answer, so the role stays undefined until a heartbeat tries again.
    if (request.path.endsWith(ROLE) && request.method === 'GET') return json('', 503);
    return home.gateways.home.answer(request);
  });
  void handler.settleSuccessor(record);
  await pass(3000);
  expect(roleOf('home')).toBeUndefined();
  home.addHost(HOME.ip, (request) => home.gateways.home.answer(request));
  home.gateways.home.delay = 500;
  MEvents.trigger(MEvents.HEARTBEAT_OK);
  const stored = recordOf('home');
  // Saved while the second attempt is under way, each answer taking 500 ms. An attempt that wrote
  // back the record it had started with would undo the new name and the token, so it may change
  // only its own marks in the current one.
  SystemData.saveGateway({ ...stored, name: 'New name', info: { ...stored.info, _token: 'T' } });
  await pass(12_000);
  expect(roleOf('home')).toBe('primary');
  expect(recordOf('home')).toMatchObject({ name: 'New name', info: { _token: 'T', _primary: true } });
});
