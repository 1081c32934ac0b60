/*
 * Drives the real screens and services against a simulated home, whose gateways hold the state
 * that is checked afterwards. Before each test the home, the stored data and the pages are built
 * anew and the timers are faked, so waiting means calling `pass` with a time. The helpers `open`,
 * `tap` and `type` act as a user would, and `notice` and `pages` read what became of it. `lose`
 * makes a request vanish, to tell a gateway that has obeyed from one that never heard. Times given
 * to `tap` and `pass` are chosen around the timeouts of the screens, so changing a timeout can
 * break a test.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { GATEWAYS, type GatewayKey, HOME_WIFI } from '../../../../simulator/household';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { accessHash } from '../../../modules/gateway/hash';
import { PORTS } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { press } from '../../devices/testing';
import { MGatewayListView } from '../../pages/lists/gateways';
import { openBlank } from '../../pages/testing';
import { MAccountHandler } from '../../services/account';
import { MHeartbeat } from '../../services/heartbeat';
import { findMovedGateways } from '../../services/moved-gateways';
import { MStartUpHandler } from '../../services/startup';
import { pass } from '../../services/testing';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { addRoutes, openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import '.';
import { changePin } from './pin';
import { readSystem } from './reading';
import { forgetGateway } from './stored';
import { readClock, writeClock } from './values';

/**
 * Where a gateway keeps whether it is primary or secondary, for the tests that look into its
 * files.
 */
const ROLE = 'config/nubra/config.json';
let home: Home;
let host: TestHost;
/**
 * Registered as a route only once, so it is cleared before each test and not replaced.
 */
const setup = vi.fn();

beforeAll(async () => {
  await loadTexts('en');
  addRoutes({ setup });
  findMovedGateways();
});
// The stored data is reset before the home's configuration is saved, so nothing of the former test
// is left. The fake clock is running before the first page opens, so that page's timers are under
// control too.
beforeEach(() => {
  localStorage.clear();
  document.body.replaceChildren();
  MUI.init();
  MUI.device = 'phone';
  UXAGatewayAdmin.detectedGateways = {};
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  // Nothing is known of the gateways' passwords.
  SystemData.reset();
  SystemData.save(homeConfig());
  setup.mockClear();
  // Only these are faked. Promises and the loading of modules go on in real time, which is why
  // some steps wait with `vi.waitFor`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  openBlank('below');
});
// The order matters: the pages end and the heartbeat stops first, what is still under way then
// runs out on the fake clock, and only after that do the real timers return and the host closes.
afterEach(async () => {
  openBlank('end');
  MHeartbeat.stop();
  // What the screens have begun in the background has an answer to wait for.
  await pass();
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

/**
 * Looked up anew at each call. The `!` only quiets the type checker: once a gateway is forgotten
 * this gives undefined, which one test relies on.
 */
const recordOf = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
/**
 * Pages lie over each other in the document, so the last match is the topmost. Those in inert or
 * hidden parts can't be reached by a user and don't count.
 */
const inSight = <E extends HTMLElement>(selector: string): E | undefined =>
  [...document.querySelectorAll<E>(selector)].findLast((found) => !found.closest('[inert], [hidden]'));
/**
 * An empty text means that there is no message, so comparing with '' checks that the user was told
 * nothing.
 */
const notice = (): string => document.querySelector('.noty')?.textContent ?? '';
const pages = (): string[] => MPageHandler.list();

/**
 * Finds a control by its whole trimmed text, takes the last one that can be reached, presses it,
 * and lets `time` milliseconds go by. A time of 0 leaves the following steps to the test.
 */
async function tap(words: string, time = 500): Promise<void> {
  const found = [
    ...document.querySelectorAll<HTMLElement>('.btn, .list-item, .tile, .pin-key, [role=switch]'),
  ].findLast((one) => one.textContent?.trim() === words && !one.closest('[inert], [hidden]'));
  // `expect.fail` throws, so a missing control ends the test here and names the page that was on
  // top.
  press(found ?? expect.fail(`no "${words}" on ${pages().at(-1)}`));
  await pass(time);
}
/**
 * Sets the value without an event, so only code that reads the field later notices it.
 */
function type(name: string, value: string): void {
  (inSight<HTMLInputElement>(`input[name=${name}]`) ?? expect.fail(`no field "${name}"`)).value = value;
}
/** The list of the gateways, and one of them above it. */
async function open(key: GatewayKey, time = 800): Promise<void> {
  if (!pages().includes('gateways-list')) new MViewPage({ id: 'gateways-list', view: new MGatewayListView() });
  // Scripts are loaded in real time.
  await vi.waitFor(async () => {
    // Tried again until the detail page is there. The name is tapped only while the list is on
    // top, so a repeated try doesn't open a second page.
    if (pages().at(-1) === 'gateways-list') await tap(recordOf(key)!.name, 100);
    expect(pages()).toContain('gateway-detail');
  }, 10_000);
  await pass(time);
}
/** The gateway carries out the next request with these words in it, or never hears of it, and nobody gets an answer. */
function lose(key: GatewayKey, words: string, isHeard = true): void {
  // Put in place before the tap that sends the request. Other requests pass through, and the first
  // match restores the gateway, so a repeated request is answered normally.
  const gateway = home.gateways[key];
  // Bound before the spy takes its place; otherwise the replacement would call itself.
  const answer = gateway.answer.bind(gateway);
  const spy = vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
    if (!request.body.includes(words)) return answer(request);
    spy.mockRestore();
    if (isHeard) await answer(request);
    throw new Error('lost');
  });
}
/**
 * Lets the fake clock run in steps of 100 while the page's script loads in real time.
 */
const arrives = (page: string): Promise<void> =>
  vi.waitFor(async () => {
    await pass(100);
    expect(pages().at(-1)).toBe(page);
  }, 10_000);

describe('the screen of a gateway', () => {
  // One kind of gateway gets tenths of a degree in hex: 48.1 becomes 481, which is 01E1, and
  // -33.94 becomes 339, or 0153, with the top bit set, hence 8153. The other gets hundredths: 4810
  // is 12CA and 1160 is 0488. A comma counts as a point, and 90.04 passes as 900 tenths while 90.1
  // is out of range.
  it.each<[GatewayKey, string, string, Record<string, string> | RegExp]>([
    ['upstairs', '48,1', '11.6', { LAT: '01E1', LONG: '0074' }],
    ['upstairs', '-33.94', '90.04', { LAT: '8153', LONG: '0384' }],
    ['workshop', '48,1', '11.6', { loc: '0112CA0488' }],
    ['upstairs', '1.2.3', '11.6', /Latitude/i],
    ['upstairs', '90.1', '180.1', /Latitude.*Longitude/i],
    ['upstairs', '', '11.6', /enter the latitude/i],
  ])('sends %s the place %s, %s as %j', async (key, lat, long, expected) => {
    await open(key);
    // A copy, since the settings are compared with themselves after a refused input.
    const before = { ...home.gateways[key].settings };
    type('lat', lat);
    type('long', long);
    await tap('Save coordinates');
    if (expected instanceof RegExp) {
      expect(notice()).toMatch(expected);
      expect(home.gateways[key].settings).toEqual(before);
    } else expect(home.gateways[key].settings).toMatchObject(expected);
  });

  // The gateway has taken the place but its answer is lost, so success can only be known by
  // reading the settings back. Both ways of sending are tried.
  it.each<[GatewayKey, string]>([
    ['upstairs', 'setLocation'],
    ['workshop', '"loc"'],
  ])('knows that %s has taken its place, also when the answer gets lost', async (key, request) => {
    await open(key);
    type('lat', '48.1');
    lose(key, request);
    await tap('Save coordinates');
    expect(notice()).toContain('successfully');
  });

  // The zone fills the low five bits and summer time adds hex 20: zone 21 is 15, with summer time
  // 35, and zone 28 without it is 1c. Zone 0 shows that the flag stands alone as 20.
  it.each([
    [1, true, '21'],
    [16 + 5, true, '35'],
    [16 + 12, false, '1c'],
    [0, true, '20'],
  ])('writes and reads zone %i with summer time %s as %s', (zone, hasSummerTime, written) => {
    expect(writeClock(zone, hasSummerTime)).toBe(written);
    expect(readClock(written)).toEqual({ zone, hasSummerTime });
  });

  it('saves what the user has changed, and no address that the gateway has left meanwhile', async () => {
    await open('upstairs');
    type('name', ' Attic ');
    // Changes the record behind the open screen. The address field still has the old value, but as
    // the user hasn't touched it, leaving must not write it back.
    Object.assign(recordOf('upstairs')!.info, { ip: '10.23.42.77' });
    MPageHandler.back();
    expect(recordOf('upstairs')).toMatchObject({ name: 'Attic', info: { ip: '10.23.42.77' } });
    await pass(400);
    await open('cellar');
    type('ip', '192.168.001.010');
    // One character more than the 40 allowed. The page stays open with its message, so the next
    // name can be typed into the same field.
    type('name', 'x'.repeat(41));
    MPageHandler.back();
    expect(notice()).toContain('40');
    type('name', 'Cellar');
    MPageHandler.back();
    await pass(400);
    // Nobody answers at the typed address yet, so the record keeps the old one, and the message
    // has the new one without its leading zeros.
    expect([recordOf('cellar')!.info.ip, notice()]).toEqual(['10.23.42.23', expect.stringContaining('192.168.1.10')]);
    // Now the same gateway answers there too, and the same input is accepted.
    home.addHost('192.168.1.10', (request) => home.gateways.cellar.answer(request));
    await open('cellar');
    type('ip', '192.168.001.010');
    MPageHandler.back();
    await pass(400);
    expect(recordOf('cellar')!.info.ip).toBe('192.168.1.10');
  });

  it('finds a gateway that has moved, and leaves after a second silence', async () => {
    // A wrong address in the record, while the gateway still answers at its real one: the search
    // has to find it and correct the record.
    Object.assign(recordOf('upstairs')!.info, { ip: '10.23.42.99' });
    await open('upstairs', 5000);
    expect(recordOf('upstairs')!.info.ip).toBe('10.23.42.21');
    expect(inSight('#expert')).toBeDefined();

    // Silent everywhere, the gateway can't be found by a search either. The first silence leads to
    // the error page, and after going back from there the second one closes the detail page as
    // well.
    home.gateways.upstairs.isSilent = true;
    MPageHandler.back();
    await pass(400);
    await open('upstairs', 13_500);
    await arrives('gateway-connection-error');
    MPageHandler.back();
    await pass(10_500);
    expect(notice()).toBe('Gateway not found');
    expect(pages()).toEqual(['below', 'gateways-list']);
  });

  // The same code means different things: 000001 is 'corrupt' in mode 1, 'recovery' in mode 0, and
  // for the gateway 'home' just 'refused'. So the mode and the gateway must both be taken into
  // account.
  it.each<[GatewayKey, system: string, mode: number, trouble: string]>([
    ['upstairs', '000001', 1, 'corrupt'],
    ['upstairs', '000001', 0, 'recovery'],
    ['upstairs', '010005', 1, 'refused'],
    ['upstairs', '000007', 1, 'protected'],
    ['home', '000001', 1, 'refused'],
  ])('tells what is wrong with "%s" when it answers %s, in mode %i: %s', async (key, code, mode, trouble) => {
    const { ip } = home.gateways[key];
    // A deep copy, because reading works on the live record and must leave it unchanged when it
    // fails.
    const known = structuredClone(recordOf(key));
    home.removeHost(ip);
    home.addHost(ip, ({ path }) => json(path === '/info' ? { XC_SUC: { mode } } : { XC_ERR: { code, msg: 'no' } }));
    const reading = readSystem(recordOf(key)!);
    await pass(1000);
    expect(await reading).toEqual({ trouble });
    expect(recordOf(key)).toEqual(known);
  });

  it('says when there is no firmware for a damaged gateway', async () => {
    const { ip } = home.gateways.upstairs;
    home.removeHost(ip);
    // Without the update host the offer can't be loaded, so agreeing to the repair ends in a
    // message.
    home.removeHost('update.sim');
    home.addHost(ip, ({ path }) => json(path === '/info' ? { XC_SUC: {} } : { XC_ERR: { code: '000001', msg: 'no' } }));
    await open('upstairs');
    await tap('yes', 1000);
    expect(notice()).toBe('Error loading update file');
  });

  it('forgets a deleted gateway, with its devices and hubs, and saves nothing of it any more', async () => {
    const index = gatewayIndex('upstairs');
    SystemData.addGateway('Hub', { sys: 'uxa', type: 'fritz', gateway: index });
    // The same action id exists at two gateways, so deleting must go by gateway and id together
    // and leave the one at 'home'.
    for (const gateway of [index, gatewayIndex('home')])
      SystemData.updateAction({ id: 4, gateway, name: 'Night', fav: true });
    const deleted = vi.fn();
    const listener = MEvents.on(MEvents.GATEWAY_DELETED, (_event, ...told) => deleted(...told));
    await open('upstairs');
    await tap('Delete gateway');
    await tap('yes');
    await arrives('account-authorize');
    type('password', 'home');
    // The login succeeds at once, since only what follows it is tested here.
    vi.spyOn(MAccountHandler.prototype, 'loginWithCredentials').mockImplementation(
      (_mail, _password, _stays, answers) => answers?.success?.({} as never),
    );
    await tap('Delete gateway', 1000);
    listener.off();
    // Exactly one event, with the index of the gateway, even though its hub goes along with it.
    expect(deleted.mock.calls).toEqual([[index]]);
    expect(pages()).toEqual(['below']);
    expect(SystemData.getGateways(undefined, true).map(({ name }) => name)).toEqual(['Home', 'Workshop', 'Cellar']);
    expect(SystemData.getDevices(({ info }) => info.gateway === index)).toEqual([]);
    expect(SystemData.getActions().map(({ gateway }) => gateway)).toEqual([gatewayIndex('home')]);
  });
});

describe('cloud access', () => {
  // Gives the switch's state as text, 'true' or 'false', and undefined where no switch is in
  // sight.
  const isOn = (): string | null | undefined => inSight('.cloud-access')?.querySelector('[role=switch]')?.ariaChecked;
  // Starts with cloud access off, so that a tap on the switch turns it on.
  beforeEach(() => {
    for (const gateway of home.others()) gateway.hasCloudAccess = false;
  });

  it('gives a gateway without one a password, registers it, and goes on by itself', async () => {
    await open('cellar');
    await tap('Cloud Access', 1000);
    await arrives('gateway-cloud-password');
    // Refused by the form itself: the gateway still has no password afterwards, so nothing was
    // sent.
    type('password', 'with-hyphen');
    await tap('Save password');
    expect(home.gateways.cellar.password).toBeNull();
    type('password', 'Valid#Pass1');
    // A single tap covers setting the password, registering and returning to the detail page,
    // hence the long time.
    await tap('Save password', 8000);
    expect(pages().at(-1)).toBe('gateway-detail');
    expect(isOn()).toBe('true');
    const { sid, hasCloudAccess, password } = home.gateways.cellar;
    expect([password, hasCloudAccess]).toEqual(['Valid#Pass1', true]);
    expect(recordOf('cellar')!.info).toMatchObject({
      sid,
      password,
      _cloudAccessActive: true,
      _token: expect.any(String),
    });
    // The primary goes on reaching its secondary.
    const known = [...home.gateways.home.records.gtw.values()] as { mac: string; at?: string }[];
    // The primary's entry for the secondary must carry the hash of the new password, or its access
    // would still rest on the former one.
    expect(known.find(({ mac }) => mac === home.gateways.cellar.about.mac)?.at).toBe(accessHash('Valid#Pass1'));
  });

  it('gives the app a password that the gateway has taken without an answer, and no other', async () => {
    openScreen('gateway-cloud-password', recordOf('cellar'));
    await arrives('gateway-cloud-password');
    type('password', 'Valid#Pass1');
    // Never heard by the gateway, so the app must not keep a password that isn't set. The page
    // stays, with the typed text for the second try.
    lose('cellar', '"pwd"', false);
    await tap('Save password', 5000);
    expect([recordOf('cellar')!.info.password, pages().at(-1)]).toEqual([undefined, 'gateway-cloud-password']);
    // This time the gateway has taken it and only the answer is lost, so the app has to find out
    // and store it.
    lose('cellar', '"pwd"');
    await tap('Save password', 8000);
    expect([recordOf('cellar')!.info.password, pages()]).toEqual(['Valid#Pass1', ['below']]);
  });

  it('leaves a gateway at its server, and finds out what became of a change whose answer got lost', async () => {
    // Another server is on offer, and the check below makes sure that the record stays with the
    // one it has.
    home.addHost('ccs.cloud.sim', () => json({ XC_SUC: { ccs: 'second.cloud.sim' } }));
    const { upstairs } = home.gateways;
    // Known on both sides, so that switching doesn't lead to the password page first.
    upstairs.password = 'known';
    recordOf('upstairs')!.info.password = 'known';
    await open('upstairs');
    lose('upstairs', '"cloud"');
    await tap('Cloud Access', 8000);
    expect([isOn(), upstairs.hasCloudAccess, notice()]).toEqual(['true', true, '']);
    expect(recordOf('upstairs')!.info.server).toBe('remote.cloud.sim:80');
    // The change never reaches the gateway and the user leaves at once. The message therefore
    // comes on another page and starts with the gateway's name, and access stays recorded as
    // active.
    lose('upstairs', '"cloud"', false);
    await tap('Cloud Access', 0);
    MPageHandler.back();
    await pass(5000);
    expect(notice()).toMatch(/^Upstairs: /);
    expect(recordOf('upstairs')!.info._cloudAccessActive).toBe(true);
  });

  it('asks for no password when the gateway does not answer, and shows what is', async () => {
    await open('upstairs');
    home.gateways.upstairs.isSilent = true;
    await tap('Cloud Access', 11_000);
    // Silence must not be taken for a missing password: the detail page stays on top and the
    // switch falls back to off.
    expect([pages().at(-1), isOn()]).toEqual(['gateway-detail', 'false']);
    expect(notice()).toContain('system information');
    home.gateways.upstairs.isSilent = false;
    home.gateways.upstairs.password = 'known';
    recordOf('upstairs')!.info.password = 'known';
    // The gateway answers again but is locked, which is a reason of its own with its own message.
    home.gateways.upstairs.isLocked = true;
    await tap('Cloud Access', 3000);
    expect([notice(), isOn()]).toEqual([expect.stringContaining('locked'), 'false']);
  });
});

describe('the password and the address of a gateway', () => {
  // The update check does nothing here, so it sends no requests that would mix with those of the
  // tests.
  beforeEach(() => {
    vi.spyOn(MStartUpHandler, 'update').mockReturnValue();
    home.gateways.upstairs.password = 'right-one';
  });

  it('are stored once the gateway has accepted them', async () => {
    // Password and hash belong together in the record. Both have to stay the former ones until the
    // gateway accepts the new password, and then change together.
    Object.assign(recordOf('upstairs')!.info, { password: 'former-one', at: accessHash('former-one') });
    const former = structuredClone(recordOf('upstairs')!.info);
    await open('upstairs');
    await arrives('gateway-password');
    type('password', 'wrong-one');
    await tap('Open settings');
    expect(notice()).toContain('password is wrong');
    // Now the password is right but nobody answers, which must not store it either.
    home.gateways.upstairs.isSilent = true;
    type('password', 'right-one');
    await tap('Open settings', 10_500);
    expect(notice()).toBe('Gateway not found');
    expect(recordOf('upstairs')!.info).toEqual(former);
    home.gateways.upstairs.isSilent = false;
    // The typed password is still in the field, so another tap is enough.
    await tap('Open settings', 7000);
    expect(pages().at(-1)).toBe('gateway-detail');
    expect(recordOf('upstairs')!.info).toMatchObject({ password: 'right-one', at: accessHash('right-one') });
    expect(inSight('#expert')).toBeDefined();
  });

  it('go to no server that a stranger at the found address names', async () => {
    const STRANGER = '10.23.42.66';
    const loggedIn = vi.fn(() => json({}));
    home.addHost('stranger.sim', loggedIn);
    const { info } = recordOf('upstairs')!;
    const server = 'stranger.sim:80';
    // Answers with the known gateway's own MAC address and names a server besides. Address and
    // password are taken over from the form, but the named server must get no request.
    home.addHost(STRANGER, () => json({ XC_SUC: { mac: info.mac, sid: 'A', cfg: '00', server } }));
    Object.assign(info, { server: '' });
    openScreen('gateway-connection-error', recordOf('upstairs'), STRANGER);
    await arrives('gateway-connection-error');
    type('pswd', 'right-one');
    await tap('Connect');
    expect(info).toMatchObject({ ip: STRANGER, password: 'right-one' });
    await open('upstairs');
    expect([info.server, loggedIn.mock.calls]).toEqual(['', []]);
  });

  // A typed address is tried before it is stored. The second one, with leading zeros, is the
  // gateway's real address and ends up in the record as 10.23.42.21.
  it('leave the record alone when a typed address leads nowhere', async () => {
    openScreen('gateway-connection-error', recordOf('upstairs'));
    await arrives('gateway-connection-error');
    type('ip', '10.23.42.250');
    await tap('Connect', 10_500);
    expect([notice(), recordOf('upstairs')!.info.ip]).toEqual(['Gateway not found', '10.23.42.21']);
    type('ip', '010.023.042.021');
    type('pswd', 'right-one');
    await tap('Connect');
    expect(recordOf('upstairs')!.info).toMatchObject({ ip: '10.23.42.21', password: 'right-one' });
    expect(pages()).toEqual(['below']);
  });
});

it('lets a new gateway take the place of a broken one, when the user says so', async () => {
  const { new: other, home: primary } = home.gateways;
  other.isAccessPoint = false;
  const id = String(gatewayIndex('upstairs'));
  const before = [...primary.records.gtw.keys()];
  // A token belongs to one device, so it has to be gone once another takes over the record.
  recordOf('upstairs').info._token = 'of the broken one';
  openScreen('gateway-connection-error', recordOf('upstairs'));
  await arrives('gateway-connection-error');
  type('ip', other.ip);
  await tap('Connect');
  // Another MAC address answers, so the user is asked. Refusing leaves the record as it was and
  // counts as not found.
  await tap('no');
  expect([notice(), recordOf('upstairs')!.info.mac]).toEqual(['Gateway not found', home.gateways.upstairs.about.mac]);
  await tap('Connect');
  await tap('yes', 1500);
  const { mac, hwv, sid } = other.about;
  expect(recordOf('upstairs')!.info).toMatchObject({ ip: other.ip, mac, hwv, sid, _secondary: true });
  expect(recordOf('upstairs')!.info._token).toBeUndefined();
  // The replacement keeps the id of the broken one: the primary has the same keys in the same
  // order, and only the contents of that entry are new.
  expect([...primary.records.gtw.keys()]).toEqual(before);
  expect(primary.records.gtw.get(id)).toMatchObject({ mac, address: other.ip });
  expect(other.files.get(ROLE)).toContain('secondary');
});

describe('the lock', () => {
  it('takes four digits, says when they are wrong, and tells the screen below', async () => {
    // The lock screen needs no more of the screen below than these two, so a plain object will do.
    const below = { info: {}, setLocked: vi.fn() };
    openScreen('lock-gateway', recordOf('home'), below);
    await arrives('lock-gateway');
    await pass();
    const button = (): HTMLButtonElement => inSight<HTMLButtonElement>('.pin-pad .btn')!;
    const enter = async (digits: string): Promise<void> => {
      for (const digit of digits) await tap(digit, 0);
    };
    // C takes the 1 back, which leaves three digits and a disabled button. The 2 makes four, and
    // the 9 after it doesn't disable the button again.
    await enter('1C486');
    expect(button().disabled).toBe(true);
    await enter('29');
    expect(button().disabled).toBe(false);
    press(button());
    await pass();
    expect([notice(), home.gateways.home.isLocked]).toEqual(['The entered PIN is invalid.', false]);
    // Four digits fill the pad anew, so it must have been emptied after the wrong PIN.
    await enter('4861');
    press(button());
    await pass();
    expect(home.gateways.home.isLocked).toBe(true);
    expect(below.setLocked.mock.calls).toEqual([[true]]);
    expect([notice(), pages()]).toEqual(['Gateway successfully locked', ['below']]);
  });

  // When the gateway has heard the request the result is null and the PIN is 1234, although no
  // answer came. Otherwise there is a problem to report and 4861 stays.
  it.each([
    [true, null],
    [false, 'errorgateway'],
  ])('has the new PIN when the gateway has taken it, whoever hears of that (%s)', async (isHeard, problem) => {
    lose('upstairs', '"apin"', isHeard);
    const changed = changePin(recordOf('upstairs')!, '4861', '1234');
    await pass(5000);
    expect(await changed).toBe(problem);
    expect(home.gateways.upstairs.pin).toBe(isHeard ? '1234' : '4861');
    // A wrong PIN is one, also where the new one is the gateway's already.
    const again = changePin(recordOf('upstairs')!, '0000', home.gateways.upstairs.pin);
    await pass();
    expect(await again).toBe('invalid_pin');
  });

  it('opens on all gateways at once, and closes its page once', async () => {
    openBlank('first');
    const keys = ['home', 'upstairs', 'cellar'] as const;
    for (const key of keys) home.gateways[key].isLocked = true;
    // Three outcomes at once: 'home' opens with the PIN, this one has another PIN, and 'cellar'
    // doesn't answer.
    home.gateways.upstairs.pin = '0000';
    const { MUnlockAllGatewayView } = await import('./lock');
    vi.spyOn(MHeartbeat, 'getLockedGateways').mockReturnValue(keys.map((key) => recordOf(key)!));
    openScreen('connneted-gateways', recordOf('home'));
    await arrives('connneted-gateways');
    new MViewPage({ id: 'lock-gateway', view: new MUnlockAllGatewayView() });
    for (const [place, box] of document.querySelectorAll<HTMLInputElement>('.pin-boxes input').entries()) {
      box.value = '4861'[place]!;
    }
    home.gateways.cellar.isSilent = true;
    const [told, done] = [vi.spyOn(MNoty, 'info'), vi.spyOn(MNoty, 'success')];
    await tap('Unlock');
    // Checked before the silent gateway has timed out: the first success already gives the message
    // and closes the page.
    expect(keys.map((key) => home.gateways[key].isLocked)).toEqual([false, true, true]);
    expect([done.mock.calls.map(String), pages()]).toEqual([
      ['Gateway successfully unlocked'],
      ['first', 'connneted-gateways'],
    ]);
    // The late failures still bring their messages, but the list of pages stays the same. A second
    // closing would take away the page below.
    await pass(20_000);
    expect(told.mock.calls.map(String)).toEqual([
      'The entered PIN is invalid.',
      expect.stringContaining('not unlocked'),
    ]);
    expect(pages()).toEqual(['first', 'connneted-gateways']);
  });
});

describe('expert settings', () => {
  // The screen gets a plain object for `info`, with the two values without which no radio rows are
  // drawn.
  async function openExpert(key: GatewayKey): Promise<void> {
    openScreen('expert-settings', recordOf(key), { HWV: home.gateways[key].about.hwv, RFM: home.gateways[key].radio });
    await arrives('expert-settings');
    await pass();
  }

  it('give a gateway time to restart before it counts as lost', async () => {
    await openExpert('upstairs');
    await tap('Restart', 0);
    await tap('yes', 1000);
    const asked = vi.spyOn(home.gateways.upstairs, 'answer');
    // Who starts refuses connections at once.
    home.removeHost(home.gateways.upstairs.ip);
    // Counts each try and refuses it, so the waiting is seen to go on without flooding: fewer than
    // ten tries in 20 seconds.
    home.addHost(home.gateways.upstairs.ip, (request) => {
      void home.gateways.upstairs.answer(request);
      throw new Error('refused');
    });
    await pass(20_000);
    expect(pages().at(-1)).toBe('expert-settings');
    expect(asked.mock.calls.length).toBeLessThan(10);
    // After 70 seconds without an answer the wait ends by itself, and the user gets no message.
    await pass(50_000);
    expect([pages(), notice()]).toEqual([['below'], '']);
  });

  it('end the wait at the first answer, however late that comes', async () => {
    await openExpert('upstairs');
    // Answers that take 8 seconds keep the wait going past 20 seconds, yet the first one to arrive
    // ends it.
    home.gateways.upstairs.delay = 8000;
    await tap('Restart', 0);
    await tap('yes', 20_000);
    expect(document.querySelector('.overlay-text')?.textContent).toContain('“Upstairs” is restarting');
    await pass(20_000);
    expect([pages(), notice()]).toEqual([['below'], '']);
  });

  it('restart no gateway hours later, when the phone has slept after the tap', async () => {
    await openExpert('upstairs');
    const asked = vi.spyOn(home.gateways.upstairs, 'answer');
    await tap('Restart', 0);
    await tap('yes', 1000);
    // Moves the clock an hour on without running any timer, as when a phone sleeps. The second
    // request, which does the restart, must then be left out.
    vi.setSystemTime(Date.now() + 3_600_000);
    await pass(10_000);
    const paths = asked.mock.calls.map(([{ path }]) => path);
    expect([paths.some((path) => path.endsWith('/resetST')), paths.some((path) => path.endsWith('/reset'))]).toEqual([
      true,
      false,
    ]);
  });

  it('let the screen of a gateway that restarts wait, too, instead of calling it lost', async () => {
    const { upstairs } = home.gateways;
    await openExpert('upstairs');
    await tap('Restart', 0);
    await tap('yes', 1000);
    // Fifteen seconds of silence would lead to the error page for any other gateway. This one is
    // known to be restarting, so the page says so and loads once the host is back.
    home.removeHost(upstairs.ip);
    MPageHandler.back();
    await open('upstairs', 15_000);
    expect(pages().at(-1)).toBe('gateway-detail');
    expect(document.querySelector('#gateway-detail')?.textContent).toContain('“Upstairs” is restarting');
    home.addHost(upstairs.ip, (request) => upstairs.answer(request));
    await pass(10_000);
    expect(inSight('#expert')).toBeDefined();
  });

  it('show the radio mode that the gateway has taken, also when the answer gets lost', async () => {
    await openExpert('upstairs');
    lose('upstairs', 'setRFM');
    // Looked up at each call, so the check reads the row that is in the document then.
    const row = () => inSight('input[name=rfm-select]')!.closest('.select')!;
    press(row());
    await pass(500);
    await tap('FS20');
    expect([notice(), row().textContent]).toEqual([
      expect.stringContaining('successfully'),
      expect.stringContaining('FS20'),
    ]);
  });

  it('take a device off that only the gateway knows, also when the answer gets lost', async () => {
    // With the app's devices gone, each one that the gateway knows is an orphan and is listed.
    SystemData.deleteDevices(({ info }) => info.gateway === gatewayIndex('upstairs'));
    openScreen('orphaned-devices', recordOf('upstairs'));
    await arrives('orphaned-devices');
    await tap('OK');
    const rows = () => [...document.querySelectorAll('#orphaned-devices .list-item')].map((row) => row.textContent);
    const [first = '', ...others] = rows();
    // The gateway removes the device and the answer is lost, yet the row must go and the message
    // tell of success.
    lose('upstairs', 'delSensor');
    await tap(first);
    await tap('yes');
    expect([notice(), rows()]).toEqual(['The device has been removed from the gateway', others]);
    // Another phone is first.
    const [second = '', ...rest] = others;
    const { devices } = home.gateways.upstairs;
    // Changes the gateway's own list in place, as if another phone had removed the device.
    // Removing what is already gone still counts as done.
    devices.splice(0, devices.length, ...devices.filter(({ about }) => !second.includes(String(about.address))));
    await tap(second);
    await tap('yes');
    expect([notice(), rows()]).toEqual(['The device has been removed from the gateway', rest]);
  });

  it('reset the alarm: keys and sensors go, the four rules are there anew', async () => {
    const { rle } = home.gateways.home.records;
    // An alarm rule, an activation and an ordinary rule: the reset may take the first two, and
    // must keep 13.
    rle.set('9996', { type: 'alarm', name: 'old', trigger: [{}] });
    rle.set('12', { type: 'alarmactivation' });
    rle.set('13', { type: 'rule' });
    await openExpert('home');
    // Makes the first attempt fail while reading the rules. All three are still there afterwards,
    // so nothing is deleted before the reading has succeeded.
    const remote = vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    await tap('Reset alarm');
    await tap('yes', 1000);
    expect([notice(), rle.size]).toEqual(['Error retrieving alarm rules. Please try again', 3]);
    remote.mockRestore();
    await tap('Reset alarm');
    await tap('yes', 3000);
    expect(notice()).toContain('successfully reset');
    expect([...rle.keys()].sort()).toEqual(['13', '9996', '9997', '9998', '9999']);
    expect(rle.get('9996')).toMatchObject({ trigger: [] });

    // Without its secondaries the gateway can't be told of the sensors.
    SystemData.addDevice({ name: 'Guard', info: { sys: 'uxa', data: 'SmartGuard2', gateway: gatewayIndex('home') } });
    const { home: gateway } = home.gateways;
    const answer = gateway.answer.bind(gateway);
    // Only the request for the secondaries fails. The rules can be made anew, but the sensor can't
    // be added, and the message names it.
    vi.spyOn(gateway, 'answer').mockImplementation((request) =>
      request.path === '/api/gateways' ? Promise.reject(new Error('refused')) : answer(request),
    );
    await tap('Reset alarm');
    await tap('yes', 3000);
    expect(notice()).toContain('Guard: Error adding device to alarm');
  });
});

it('lets who can not get at a gateway leave, once it has not come into the chosen Wi-Fi network', async () => {
  // The button is hidden by its visibility and stays in the document, so its style has to be
  // asked.
  const canLeave = (): boolean => inSight('header .nav.left')?.style.visibility !== 'hidden';
  openScreen('change-wifi', recordOf('upstairs'));
  await arrives('change-wifi');
  await vi.waitFor(() => tap('Neighbour & Sons'), 10_000);
  // No password is typed yet, so nothing has begun and leaving stays possible.
  await tap('Connect to Wi-Fi');
  expect(canLeave()).toBe(true);
  type('pswd', 'not-theirs');
  await tap('Connect to Wi-Fi', 15_500);
  expect(canLeave()).toBe(false);
  // The user keeps confirming while the gateway fails to appear. Each of the first two waits lasts
  // as long as the attempt above, and after the last one the way out opens.
  for (const time of [15_500, 15_500, 500]) await tap('yes', time);
  await tap('OK');
  expect([inSight('.sheet')?.textContent, canLeave()]).toEqual([expect.stringContaining('UXAGATEWAY-210002'), true]);
});

// These tests look at the network that the gateway ends up in and at whether its address is told.
describe('a gateway that is to change its Wi-Fi network', () => {
  const changeWifi = async (): Promise<void> => {
    openScreen('change-wifi', recordOf('upstairs'));
    await arrives('change-wifi');
    await vi.waitFor(() => tap('Home'), 10_000);
    type('pswd', HOME_WIFI.password);
    await tap('Connect to Wi-Fi', 15_500);
    for (const words of ['no', 'Next']) await tap(words);
  };
  const { upstairs } = GATEWAYS;

  it('gets the credentials also when a reset has taken its password away', async () => {
    // The record has a password from before the reset. The change must get through although the
    // gateway no longer goes by it.
    recordOf('upstairs').info.password = 'before_reset';
    const { upstairs: gateway } = home.gateways;
    await changeWifi();
    await vi.waitFor(() => expect(gateway.wifi).toBe(HOME_WIFI.ssid), 10_000);
    await pass(6000);
    expect(inSight('.sheet')?.textContent).toContain(upstairs.ip);
  });

  it('is not told to be there while it is in its old one', async () => {
    // The gateway is in another network and locked, so it keeps answering from there. Merely being
    // reachable must not count as having arrived.
    Object.assign(home.gateways.upstairs, { wifi: 'Garden', isLocked: true });
    await changeWifi();
    await pass(10_000);
    expect(inSight('.sheet')?.textContent).not.toContain(upstairs.ip);
    // Together with the 10 seconds before, the search goes on for over a minute and a half before
    // it gives up.
    await pass(85_000);
    expect(notice()).toBe('Unreachable gateways');
  });
});

describe('secondaries', () => {
  it('get their password at the primary, which keeps what another phone has told it', async () => {
    recordOf('upstairs')!.info.password = 'right-one';
    const { gtw } = home.gateways.home.records;
    const id = String(gatewayIndex('upstairs'));
    const entry = gtw.get(id) as object;
    openScreen('connneted-gateway', { ...entry, id }, recordOf('home'), 'Upstairs');
    await arrives('connneted-gateway');
    // Changed at the primary after the screen was opened with the older entry. Saving must add the
    // hash to what the primary has now, and not send back the old address.
    gtw.set(id, { ...entry, address: '10.23.42.77' });
    await tap('Set password');
    expect(gtw.get(id)).toEqual({ ...entry, address: '10.23.42.77', at: accessHash('right-one') });
    // An entry deleted meanwhile must not come back through saving a password.
    gtw.delete(id);
    await tap('Set password');
    expect([gtw.has(id), notice()]).toEqual([false, MUI.text('error_general')]);
  });

  it('are pointed to a new address only when the gateway itself answers there', async () => {
    const { gtw } = home.gateways.home.records;
    const { upstairs } = home.gateways;
    const id = String(gatewayIndex('upstairs'));
    const entry = gtw.get(id) as object;
    const NEW = '10.23.42.66';
    // The search reports the gateway at the new address, where nobody answers yet. That report
    // alone must not change the entry.
    home.addListener(PORTS.search, (_question, answer) =>
      answer(JSON.stringify({ kind: 'FOUND', message: { ...upstairs.found(), IP: NEW } }), NEW),
    );
    openScreen('connneted-gateway', { ...entry, id }, recordOf('home'), 'Upstairs');
    await arrives('connneted-gateway');
    await tap('Update IP address', 12_000);
    expect(gtw.get(id)).toEqual(entry);
    // An answer without any identity at the old address doesn't change it either.
    home.addHost(upstairs.ip, () => json({ XC_SUC: {} }));
    await tap('Update IP address', 12_000);
    expect(gtw.get(id)).toEqual(entry);
    // Only now does the gateway itself answer at the new address, and only the address in its
    // entry changes.
    home.addHost(NEW, (request) => upstairs.answer(request));
    await tap('Update IP address', 12_000);
    expect(gtw.get(id)).toEqual({ ...entry, address: NEW });
  });

  it('leave their primary, the app and their role, and keep the rest of their file, also when the answer gets lost', async () => {
    const { home: primary, upstairs } = home.gateways;
    const answer = primary.answer.bind(primary);
    // The colour is there to show that giving up the role rewrites only `type` and keeps the rest
    // of the file.
    upstairs.files.set(ROLE, JSON.stringify({ type: 'secondary', colour: 'red' }));
    openScreen('connneted-gateways', recordOf('home'));
    await arrives('connneted-gateways');
    await pass();
    await tap(`Upstairs (${upstairs.about.mac})`);
    await arrives('connneted-gateway');
    await tap('Delete');
    expect(document.querySelector('.dialog')?.textContent).toContain('removed from this app');
    // The next request is carried out but its answer is lost, and the ones after it are answered.
    // The deletion has to go on from there to the app and the role file.
    vi.spyOn(primary, 'answer').mockImplementationOnce(async (request) => {
      await answer(request);
      throw new Error('lost');
    });
    await tap('yes', 1500);
    expect(
      [...primary.records.gtw.values()].filter((entry) => (entry as { mac: string }).mac === upstairs.about.mac),
    ).toEqual([]);
    expect(recordOf('upstairs')).toBeUndefined();
    expect(SystemData.getDevices(({ info }) => info.gateway === gatewayIndex('upstairs'))).toEqual([]);
    expect(JSON.parse(upstairs.files.get(ROLE)!)).toEqual({ colour: 'red' });
  });

  it('stay what they are when another phone has made them a main gateway meanwhile', async () => {
    const { home: primary, upstairs } = home.gateways;
    const id = String(gatewayIndex('upstairs'));
    openScreen('connneted-gateway', { ...(primary.records.gtw.get(id) as object), id }, recordOf('home'), 'Upstairs');
    await arrives('connneted-gateway');
    // The role changes after the screen has opened. The primary still drops its entry, but the
    // file is left alone, since it no longer says 'secondary'.
    upstairs.files.set(ROLE, '{"type":"primary"}');
    await tap('Delete');
    await tap('yes', 1500);
    expect([primary.records.gtw.has(id), upstairs.files.get(ROLE)]).toEqual([false, '{"type":"primary"}']);
  });
});

it('offers new firmware for every gateway in one dialog, until the last is put off', async () => {
  const updates = [recordOf('home')!, recordOf('cellar')!].map((gateway) => ({
    gateway,
    info: [{ name: 'fw' as const, text: 'Firmware', version: '9', link: '' }],
  }));
  vi.spyOn(MStartUpHandler, 'getAvailableUpdates').mockReturnValue(updates);
  const dialogs = (): NodeListOf<Element> => document.querySelectorAll('.firmware-updates');
  openScreen('gateway-update');
  // A second call while the first dialog is loading or open must not add another.
  openScreen('gateway-update');
  await vi.waitFor(() => expect(dialogs()).toHaveLength(1));
  await pass();
  expect(document.querySelectorAll('.firmware-updates li')).toHaveLength(2);
  await tap('Update later');
  // Putting off starts with the last gateway and takes it out of the same array that the handler
  // returned.
  expect(updates.map(({ gateway }) => gateway.name)).toEqual(['Home']);
  await tap('Update later', 1000);
  expect(dialogs()).toHaveLength(0);
  // Both gateways are remembered as put off, each under its own key.
  expect(Object.keys(JSON.parse(localStorage.getItem('delayedUpdates')!))).toHaveLength(2);
});

it('knows when the last gateway has gone', () => {
  const keys = ['home', 'upstairs', 'workshop', 'cellar'] as const;
  // The result tells whether a gateway is left. Each record is looked up just before it is
  // forgotten, so the last of the four gives false.
  expect(keys.map((key) => forgetGateway(recordOf(key)!))).toEqual([true, true, true, false]);
});
