/** Gateways that have got other addresses, as after a power cut: each request reaches the one that it is meant for. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { createHome, type Home } from '../../../simulator/home';
import { GATEWAYS, type GatewayKey } from '../../../simulator/household';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import type { WebRequest } from '../../../simulator/web';
import { CommandHandler } from '../../modules/commandhandler';
import { forgetPlaces } from '../../modules/gateway/presence';
import { SystemData } from '../../modules/systemdata';
import { BASE64 } from '../core/base64';
import { MRemoteHandler } from '../core/modes';
import type { DeviceRecord, GatewayRecord } from '../core/records';
import { Scope } from '../core/scope';
import { fittingStorage } from '../core/storage';
import { MUI } from '../ui/mui';
import { MActionHandler } from './actions';
import { getAlarmGw, MKxAlarmHandler2, prepareAlarm } from './alarm';
import { ask, MGateway } from './gateway';
import { MHeartbeat } from './heartbeat';
import { findMovedGateways } from './moved-gateways';
import { onMissedNews } from './news';
import { MGatewayExtenderHandler } from './primaries';
import { MStartUpHandler } from './startup';
import { MGatewayDevicesSyncHandler } from './sync';
import { pass } from './testing';
import { MUpdateHandler } from './updates';

/**
 * Written into a record as an address that is no longer true; the tests then expect
 * GATEWAYS.home.ip in its place.
 */
const OLD = '10.23.42.99';
let home: Home;
let host: TestHost;
/** What each address was asked, in order. */
let asked: string[];

// Called once for the whole file, not in beforeEach, so whatever it sets up is shared by all the
// tests here, while the home, its host and the log of questions are made anew for each.
findMovedGateways();
beforeEach(() => {
  localStorage.clear();
  MUI.init();
  forgetPlaces();
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  asked = [];
  for (const gateway of home.others()) {
    // Bound before the spy takes its place: calling gateway.answer from within the mock would call
    // the mock again, without end.
    const answer = gateway.answer.bind(gateway);
    vi.spyOn(gateway, 'answer').mockImplementation((request: WebRequest) => {
      // A request to /cmd names its function in the body, so that name is logged; any other is
      // logged by its path. This gives lines such as "Home ruleCommand" and "Home /info".
      const { XC_FNC } = request.path === '/cmd' ? JSON.parse(request.body) : { XC_FNC: undefined };
      asked.push(`${gateway.about.name} ${XC_FNC ?? request.path}`);
      return answer(request);
    });
  }
  // Date is faked along with the timers, so that vi.setSystemTime can move the clock by hours
  // without firing a timer, as when a phone sleeps.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
});
afterEach(() => {
  // Stopped while the fake timers are still in place, since a timer that was made by them can only
  // be cleared by them.
  MHeartbeat.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

/**
 * Looked up by name, because the tests change the addresses. They also write to the info of what
 * is returned and expect the services to see it, so this has to be the stored record and not a
 * copy.
 */
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ name }) => name === GATEWAYS[key].name)[0]!;
const addresses = (): unknown[] => SystemData.getGateways().map(({ info }) => info.ip);
function know(...keys: GatewayKey[]): void {
  SystemData.save(homeConfig(keys));
}
const lockOf = (): DeviceRecord => SystemData.getDevices(({ info }) => info.mod === 'winkhaus')[0]!;
/**
 * The question is started first, then the clock is moved, and only then is the answer awaited.
 * Awaiting at once would hang, as the fake clock stands still by itself.
 */
const askFor = async (key: GatewayKey, target: string, time = 1000) => {
  const answered = ask(MGateway.getUXA(record(key))!, target);
  await pass(time);
  return answered;
};

describe('two gateways that have exchanged their addresses', () => {
  const right = [GATEWAYS.home.ip, GATEWAYS.upstairs.ip];
  beforeEach(() => {
    know('home', 'upstairs');
    // Both addresses are valid and both are answered, but each by the other gateway. A failed
    // request can therefore not give the mistake away.
    [record('home').info.ip, record('upstairs').info.ip] = [GATEWAYS.upstairs.ip, GATEWAYS.home.ip];
  });

  it('keep their roles, rules and devices, whoever asks first', async () => {
    const { rle, gtw } = home.gateways.upstairs.records;
    // A deep copy, since rle and gtw are the live lists of the simulated gateway: without it the
    // comparison below would hold a changed entry against itself.
    const before = [structuredClone([...rle, ...gtw]), SystemData.getDevices().length];
    const files = home.others().map((gateway) => [...gateway.files]);
    // All four are started before the clock moves, so they run into the wrong addresses together,
    // and none can count on another having put them right.
    const work = Promise.all([
      getAlarmGw(),
      prepareAlarm(record('home')),
      new MGatewayExtenderHandler().checkRoles(),
      new MGatewayDevicesSyncHandler().sync(),
    ]);
    await pass(5000);
    expect((await work)[0]).toMatchObject({ gateway: record('home') });
    expect([[...rle, ...gtw], SystemData.getDevices().length]).toEqual(before);
    expect(home.others().map((gateway) => [...gateway.files])).toEqual(files);
    expect(addresses()).toEqual(right);
  });

  it('are armed as the user means it', async () => {
    const gateway = MGateway.getUXA(record('home'))!;
    const armed = new Promise((resolve) => MKxAlarmHandler2.activateAlarm(gateway, true, '0000', 'absence', resolve));
    await pass(1000);
    await armed;
    // One such line is enough, however many commands arming takes. The next check is the strict
    // one: not a single command may reach the other gateway.
    expect(asked.filter((line) => line.endsWith('ruleCommand'))).toEqual(expect.arrayContaining(['Home ruleCommand']));
    expect(asked).not.toContain('Upstairs ruleCommand');
  });

  it('are heard as who they are', async () => {
    MUpdateHandler.openSocket();
    const monitor = vi.fn();
    MUpdateHandler.setMonitor(monitor);
    // This question gives the services the occasion to put the addresses right before the message
    // comes in.
    await askFor('home', '/api/rules');
    const device = SystemData.getDevices(({ info }) => info.gateway === record('home').index && !!info.sid)[0]!;
    const message = { type: device.info.type, sid: device.info.sid, state: {} };
    // The message comes from the true address of home, which the records gave to upstairs at the
    // start. Judged by those, it would be taken for news from the wrong gateway, and the monitor
    // would not get this device.
    MUpdateHandler._onUpdate(message, { address: GATEWAYS.home.ip }, 'STA');
    expect(monitor.mock.calls[0]![0]).toMatchObject({ adr: device.info.address });
    MUpdateHandler.clearMonitor();
    MUpdateHandler.stopSocket();
  });
});

it('one main gateway is none too many when it has the old address of another', async () => {
  know('home', 'upstairs');
  // Now both records lead to the same gateway, and neither is marked as the main one. Asked at
  // these addresses, the main gateway would seem to be there twice, which must not end in a dialog
  // that lets the user choose.
  for (const { info } of SystemData.getGateways()) Object.assign(info, { ip: GATEWAYS.home.ip, _primary: undefined });
  const primary = vi.fn();
  MGateway.getPrimary(primary);
  await pass(5000);
  expect(primary).toHaveBeenCalledWith(null, record('home'));
  expect(document.querySelector('.dialog.select')).toBeNull();
  expect(addresses()).toEqual([GATEWAYS.home.ip, GATEWAYS.upstairs.ip]);
});

it('a gateway is asked once who it is, and again after the network was away or the cloud was used', async () => {
  know('home');
  const introductions = (): number => asked.filter((line) => line === 'Home /info').length;
  const gateway = MGateway.getUXA(record('home'))!;
  void ask(gateway, '/api/rules');
  void ask(MGateway.getUXA(record('home'))!, '/api/actions');
  await pass();
  // Two questions at the same time share one introduction: one /info and the two questions make
  // three requests.
  expect([introductions(), asked.length]).toEqual([1, 3]);
  await askFor('home', '/api/rules');
  expect(introductions()).toBe(1);
  window.dispatchEvent(new Event('offline'));
  await askFor('home', '/api/rules');
  expect(introductions()).toBe(2);
  // Toggled twice, so the mode is the same as before; the way through the cloud alone must be
  // enough for the gateway to be asked again.
  for (const _turn of ['to the cloud', 'and back']) MRemoteHandler.toggleRemote();
  await askFor('home', '/api/rules');
  expect(introductions()).toBe(3);
});

it('what a phone was about to ask when it fell asleep is not carried out in the morning', async () => {
  know('home');
  home.gateways.home.delay = 1000;
  const answered = ask(MGateway.getUXA(record('home'))!, 'ruleCommand', { command: 'activate' });
  await pass();
  // The gateway takes a second for each answer, so /info is still open here. The clock jumps by 8
  // * 3,600,000 ms, which is eight hours, and no timer fires through the jump itself. When the
  // answer arrives, the command behind it is too old: it ends with "timeout" and is not sent.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await pass(3000);
  expect([(await answered)[0]?.message, asked]).toEqual(['timeout', ['Home /info']]);
});

// Each row has a title, the question that goes out before the command, and a function that starts
// the command and calls done when it has ended, also when nothing was carried out.
it.each<[string, string, (done: () => void) => unknown]>([
  ['a door opens', '/api/devices', (done) => CommandHandler.execute(lockOf().index, { value: 'open' }, false, done)],
  ['a scene plays', '/api/actions', (done) => new MActionHandler().executeAction(record('home'), { id: 1 }).then(done)],
])('%s at once, or not at all when the phone sleeps over the question before it', async (_case, question, play) => {
  know('home');
  // Lists that were read a moment ago are not asked for again.
  await askFor('home', '/info', 5000);
  home.gateways.home.delay = 1000;
  // Emptied after the lists were read, so that the check at the end sees only what the command
  // itself has caused.
  asked = [];
  const ended = new Promise<void>((done) => void play(done));
  await pass();
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await pass(5000);
  await ended;
  expect(asked).toEqual([`Home ${question}`]);
});

it('a stranger at the address of a gateway that is off is told nothing, and takes no place', async () => {
  know('home');
  home.gateways.home.isSilent = true;
  // The cellar is not among the records of this phone. It answers at the address, but its
  // introduction does not fit, so the question itself is not sent and the caller gets an error.
  record('home').info.ip = GATEWAYS.cellar.ip;
  const [error] = await askFor('home', '/api/rules', 5000);
  expect([error?.code, asked]).toEqual(['FFFFFF', ['Cellar /info']]);
});

describe('a gateway with a new address', () => {
  it.each<[string, number]>([
    ['answers at once', 0],
    ['takes six seconds for each answer', 6000],
  ])('is found at a heartbeat when it %s', async (_case, delay) => {
    know('home', 'upstairs');
    record('home').info.ip = OLD;
    // With 6000 ms for each answer, the search has to wait long enough for a slow gateway and
    // still end within the 35 seconds below.
    home.gateways.home.delay = delay;
    const [scope, read] = [new Scope(), vi.fn()];
    onMissedNews(scope, read);
    MHeartbeat.start();
    await pass(35_000);
    scope.end();
    expect(addresses()).toEqual([GATEWAYS.home.ip, GATEWAYS.upstairs.ip]);
    expect(read).toHaveBeenCalled();
  });

  it('is found, and brought up to date, when the network comes after the program', async () => {
    know('home');
    Object.assign(record('home').info, { ip: OLD, password: 'secret' });
    home.gateways.home.password = 'secret';
    fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode('home@example.com:home')}`, true);
    home.gateways.home.isSilent = true;
    MStartUpHandler.update();
    MHeartbeat.start();
    await pass(20_000);
    // No token was got while the gateway was silent, so the one that is expected below must stem
    // from the time after the network came.
    expect(record('home').info._token).toBeUndefined();
    home.gateways.home.isSilent = false;
    window.dispatchEvent(new Event('online'));
    await pass(6000);
    expect(record('home').info).toMatchObject({ ip: GATEWAYS.home.ip, _token: expect.any(String) });
  });
});

it('records of the first versions get the model and the MAC address that they lack', async () => {
  const [{ info }] = homeConfig(['upstairs']).gateways as [GatewayRecord];
  const { mac: _mac, hwv: _hwv, ...older } = info;
  SystemData.save({ gateways: [{ index: 1, name: GATEWAYS.upstairs.name, info: older }] });
  // Checked before anything is asked: the model must be known without the gateway. The MAC address
  // is there only after the question that follows.
  expect(MGateway.isK3(record('upstairs'))).toBe(true);
  await askFor('upstairs', '/api/rules');
  expect(record('upstairs').info.mac).toBe(GATEWAYS.upstairs.mac);
});

it('a question that got lost holds nobody up for long, whenever he has come', async () => {
  know('home');
  // The first request gets a promise that never settles; later ones go to the logging mock again.
  // The questions start at 0, 500 and 2500 ms, and by 3000 ms all three must have ended without an
  // error, including the one that was waiting for the lost answer.
  vi.mocked(home.gateways.home.answer).mockImplementationOnce(() => new Promise(() => {}));
  const answered = vi.fn();
  for (const time of [500, 2000, 500]) {
    void ask(MGateway.getUXA(record('home'))!, 'getStates').then(([error]) => answered(error));
    await pass(time);
  }
  expect(answered.mock.calls).toEqual([[null], [null], [null]]);
});
