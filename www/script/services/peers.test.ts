/*
 * Calls the operations of the account, push, cloud, camera, export and weather code while the
 * servers behind them answer badly or not at all. Each bad answer makes one test: the handler is
 * put on all the peer hosts, the operations start together, and fake time runs until their
 * timeouts must have passed. What an operation reports doesn't matter, only that it calls back
 * once. A screen that waits for a callback would hang without it, and a second one would run its
 * follow-up twice.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { json, reply, type WebHandler } from '../../../simulator/web';
import { SystemData } from '../../modules/systemdata';
import type { DeviceRecord } from '../core/records';
import { runStorage } from '../core/storage';
import { MUI } from '../ui/mui';
import { MAccountHandler, MLegacyWebserviceHandler, MWebserviceHandler } from './account';
import { MPushHandler } from './account/push';
import { MCloudConnection, MCloudHandler } from './cloud';
import { MCloudCamHandler, MDoorBirdCamHandler } from './cloud/cameras';
import { MCloudExportHandler } from './export';
import { MWeatherHandler } from './weather';

type Told = (...values: unknown[]) => void;

/**
 * The request stays open for good, so only a time limit on the caller's side can end it.
 */
const never: WebHandler = () => new Promise(() => {});
/**
 * The answers go from a plain HTTP error over empty and cut-off bodies to valid JSON of the wrong
 * shape, which gets past parsing and fails only where fields are read.
 */
const PEERS: [string, WebHandler][] = [
  ['an error', () => json({ error: 'broken', error_code: 5 }, 500)],
  ['a refusal', () => json({ XC_ERR: { msg: 'no' } })],
  ['nothing', () => reply('', 'text/plain')],
  ['null', () => json(null)],
  ['half a reply', () => reply('{"XC_SUC":{"1":{"na', 'application/json')],
  ['something else', () => json({ XC_SUC: 0 })],
  ['an empty success', () => json({ XC_SUC: null })],
  ['a list of nothing', () => json({ XC_SUC: [null, 5, 'a', {}, [null]] })],
  [
    'records of nothing',
    () => json({ XC_SUC: { 1: null, hue: null, doorbird: { domain: 5 }, items: [null], url: 5 } }),
  ],
  ['too late', never],
];

/**
 * One object serves several operations of both clients, so it has more fields than a single one
 * needs.
 */
const fields = {
  name: 'a',
  pushid: 'b',
  type: 'c',
  pushType: 'c',
  token: 'd',
  deviceId: '1',
  deviceName: 'e',
  newname: 'f',
};
const backup = { name: 'a', info: 'b', encryptedData: 'c', hwv: 'C3' };
/**
 * Module and connection match the hue calls below, so that they get as far as the network.
 */
const lamp: DeviceRecord = {
  index: 1,
  name: 'Lamp',
  info: { sys: 'cloudservice', module: 'hue', connection: 1, id: 'x' },
};

/** The own arguments of every operation of both clients. */
const OLDER: Record<string, unknown[]> = {
  login: [],
  register: [{ first: 'a', last: 'b', email: 'c', pw: 'd' }],
  requestReset: ['a'],
  resendActivation: ['a'],
  deleteUser: [],
  setPrivacy: [true],
  getConfigList: [],
  getConfig: ['tqconfig/getdevices', 'a'],
  saveConfig: [{ name: 'a' }],
  deleteConfig: ['a'],
  listSnsEndpoints: [],
  saveSnsEndpoint: [fields],
  renameSnsEndpoint: [fields],
  deleteSnsEndpoint: ['1'],
  updateSnsPushId: [fields],
  listBackups: [],
  saveBackup: [backup],
  getBackup: [1],
  deleteBackup: [1],
  connectSID: ['A'],
};
const NEWER: Record<string, unknown[]> = {
  registerUser: [{ name: 'a', user: 'b', pwd: 'c' }],
  resetPassword: ['a'],
  getUserData: [],
  deleteUserData: [],
  setPrivacy: [true],
  listSnsEndpoints: [],
  saveSnsEndpoint: [fields],
  renameSnsEndpoint: [fields],
  deleteSnsEndpoint: ['a'],
  updateSnsPushId: [fields],
  listFiles: ['config'],
  getFile: ['config/a'],
  setFile: ['config/a', null],
  connectSID: ['A'],
};

/**
 * The callback is given twice, as success and as failure, so either one counts and both together
 * are noticed as two calls. Thus getFile runs as getFile('config/a', told, told). A new client is
 * made for each call, which keeps one operation's state out of the next.
 */
const clientCalls = (make: () => object, table: Record<string, unknown[]>): [string, (told: Told) => void][] =>
  Object.entries(table).map(([name, args]) => [
    `${make().constructor.name}.${name}`,
    (told) => (make() as Record<string, Told>)[name]!(...args, told, told),
  ]);

/**
 * Callbacks come in several shapes here: as the last argument, as a success and failure pair, or
 * as a field of the options. Each entry brings its operation down to a single function that is
 * told.
 */
const OPERATIONS: [string, (told: Told) => void][] = [
  ...clientCalls(() => new MLegacyWebserviceHandler(), OLDER),
  ...clientCalls(() => new MWebserviceHandler(), NEWER),
  ['login', (told) => new MAccountHandler().loginWithCredentials('a', 'b', false, { success: told, failure: told })],
  ['checkCredentials', (told) => new MAccountHandler().checkCredentials('Basic YTpi', told)],
  ['getPrivacy', (told) => new MAccountHandler().getPrivacy(told)],
  ['setPrivacy', (told) => new MAccountHandler().setPrivacy(true, told)],
  ['getPushDevices', (told) => MPushHandler.getPushDevices(told)],
  ...(['info', 'states', 'devices', 'disconnect', 'auth'] as const).map((route): [string, (told: Told) => void] => [
    `connection ${route}`,
    (told) => new MCloudConnection('hue').executeRequest(route, { id: 1 }, told),
  ]),
  ['connection command', (told) => new MCloudConnection('hue').executeCommand('authorize', { connection: 1 }, told)],
  ['getModulesInfo', (told) => new MCloudHandler().getModulesInfo(told)],
  ['updateCloudGateway', (told) => new MCloudHandler().updateCloudGateway(told)],
  ['getDeviceStates', (told) => new MCloudHandler('hue').getDeviceStates(lamp, told)],
  ['getDeviceList', (told) => new MCloudHandler('hue').getService().getDeviceList('hue', told)],
  ['executeCommand', (told) => new MCloudHandler('hue').executeCommand({ command: 'on' }, told)],
  ['getRecordings', (told) => new MCloudCamHandler().getRecordings(lamp, null, told)],
  ['doorbird preview', (told) => new MDoorBirdCamHandler().getPreview(lamp, null, told)],
  ['doorbird app', (told) => new MDoorBirdCamHandler().getAppScheme(lamp, told)],
  ['export', (callback) => MCloudExportHandler.start({ username: 'a', password: 'b', callback })],
  ['weather', (told) => new MWeatherHandler().update(told)],
  ['forecast', (told) => new MWeatherHandler().getForecast(told)],
  ['places', (told) => new MWeatherHandler()._callGeoNamesApi('a', 'DE', told)],
];

let home: Home;
let host: TestHost;

// Storage is emptied before the account is set, so no login or cached answer of the previous peer
// can spare an operation its request.
beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  MUI.init();
  home = createHome({ patience: 0 });
  host = installTestHost(home);
  SystemData.init();
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
});
afterEach(() => {
  host.close();
  vi.useRealTimers();
});

it.each(PEERS)('a peer that answers %s: every operation calls back exactly once', async (_answer, handler) => {
  // These host names must cover the peers that the operations ask; one left out would answer
  // normally and prove nothing.
  for (const name of ['account', 'cloud', 'doorbird.cloud', 'weather', 'places']) home.addHost(`${name}.sim`, handler);
  const calls = OPERATIONS.map(([name, run]) => {
    const told = vi.fn();
    // All start before the clock moves, so one that hangs doesn't keep the others from being
    // checked.
    run(told);
    return { name, told };
  });
  // Two minutes of fake time stand for the longest wait. The async form also lets promises settle
  // between timers, which chained requests need.
  await vi.advanceTimersByTimeAsync(120_000);
  // Zero calls and two calls both fail. Names are compared instead of counts, so a failing test
  // lists the operations at fault.
  expect(calls.filter(({ told }) => told.mock.calls.length !== 1).map(({ name }) => name)).toEqual([]);
});
