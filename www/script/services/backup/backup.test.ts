import { setImmediate } from 'node:timers';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import type { SimulatedGateway } from '../../../../simulator/gateway/gateway';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json, reply } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { BASE64 } from '../../core/base64';
import { CFG } from '../../core/config';
import type { GatewayError } from '../../core/gateway';
import { MRemoteHandler } from '../../core/modes';
import { fittingStorage } from '../../core/storage';
import { type Backup, MGatewayBackupHandler } from '.';

let home: Home;
let host: TestHost;
const handler = new MGatewayBackupHandler();

beforeEach(() => {
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => {
  vi.useRealTimers();
  host.close();
});

const record = (name: string) => SystemData.getGateways((gateway) => gateway.name === name)[0]!;
const generate = (name: string): Promise<Backup | undefined> =>
  new Promise((resolve) => handler.generate(record(name), (_error, backup) => resolve(backup)));

type Outcome = [failed: unknown[] | GatewayError, done: unknown[]];

/** The pauses of a restore pass at once; requests take the time that they take. */
async function restore(name: string, backup: Backup, progress = (_step: string): void => {}): Promise<Outcome> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const completed = vi.fn();
  const result = handler.restore(record(name), backup, progress, completed);
  let isRunning = true;
  void result.then(() => {
    isRunning = false;
  });
  while (isRunning) {
    await vi.advanceTimersByTimeAsync(100);
    await new Promise((resolve) => setImmediate(resolve));
  }
  vi.useRealTimers();
  expect(completed).toHaveBeenCalledOnce();
  return completed.mock.calls[0] as Outcome;
}

/** All that a backup is there for. */
function contentOf({ devices, records, tasks, files, radios, settings, homematicKey }: SimulatedGateway) {
  // Remote controls aren't the gateway's devices: their codes are among its records.
  const own = devices.filter(({ about }) => about.type !== 'CODE');
  const byAddress = own.map(({ about }) => `${about.type} ${about.address} ${about.sid}`).sort();
  const lists = Object.fromEntries(Object.entries(records).map(([kind, list]) => [kind, Object.fromEntries(list)]));
  const stored = ['systems', 'macros'].map((name) => JSON.parse(files.get(`config/nubra/${name}.json`) || 'null'));
  const { TZ, LAT, LONG } = settings;
  return structuredClone({ byAddress, lists, tasks, stored, radios, homematicKey, TZ, LAT, LONG });
}

function furnish({ records, tasks, files }: SimulatedGateway): void {
  for (const id of ['1', '2', '9997']) records.rle.set(id, { name: `Rule ${id}`, type: 'rule', active: '1' });
  records.grp.set('3', { name: 'Lights', devices: [] });
  records.act.set('4', [{ delay: 500 }]);
  records.dev.set('7', { name: 'Remote', sys: 'CODE', codes: { on: 'A1' } });
  tasks.push({ sys: 'EVENT', id: '1' }, { sys: 'SEVENT', id: '2', adr: 'X' }, { sys: 'GROUP', id: '5', active: '1' });
  files.set('config/nubra/systems.json', '{"rooms":[{"name":"Küche"}]}');
}

it('gives back every record, as often as it is restored', async () => {
  const gateway = home.gateways.home;
  furnish(gateway);
  const before = contentOf(gateway);
  const backup = (await generate('Home'))!;
  const kept = structuredClone(backup);

  for (let round = 0; round < 2; round++) {
    const steps: string[] = [];
    const [failed, done] = await restore('Home', backup, (step) => steps.push(step));
    expect(failed).toEqual([]);
    expect(done).toContainEqual({ rle: { id: '9997', data: expect.anything() } });
    expect(contentOf(gateway)).toEqual(before);
    expect(steps.slice(0, 3)).toEqual(['resetting', 'sid', 'localconfig']);
    expect(backup).toEqual(kept);
  }
});

it('ends with an error and tells what it has restored when the gateway goes away', async () => {
  furnish(home.gateways.home);
  const backup = (await generate('Home'))!;
  const [error, done] = await restore('Home', backup, (step) => {
    if (step === 'gatewayrules') home.gateways.home.isSilent = true;
  });
  expect(error).toMatchObject({ code: 'FFFFFF' });
  expect(done).toEqual(['sid', 'config', { act: expect.anything() }, { grp: expect.anything() }]);
});

it('waits for a gateway that is away for a moment, and loses nothing', async () => {
  furnish(home.gateways.home);
  const backup = (await generate('Home'))!;
  const [failed] = await restore('Home', backup, (step) => {
    if (step === 'gatewayrules') void home.gateways.home.rest();
  });
  expect(failed).toEqual([]);
  expect(home.gateways.home.records.rle.size).toBe(3);
});

it('counts a device whose answer was lost as restored', async () => {
  const { home: gateway } = home.gateways;
  const answer = gateway.answer.bind(gateway);
  let isLost = false;
  home.addHost(gateway.ip, async (request) => {
    const answered = await answer(request);
    if (isLost || !request.body.includes('"addSensor"')) return answered;
    isLost = true;
    return new Promise(() => {});
  });
  const backup = { getstates: [{ type: 'IT', adr: 'A' }] } as unknown as Backup;
  expect(await restore('Home', backup)).toEqual([[], [{ addSensor: { type: 'IT', adr: 'A' } }]]);
});

it('goes straight to the gateway in remote mode too: the cloud may not know it after its reset', async () => {
  vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
  home.removeHost('remote.cloud.sim');
  expect(await restore('Home', { getsi: { TZ: '21' } })).toEqual([[], ['setTZ']]);
  vi.restoreAllMocks();
});

it.each<[string, (gateway: SimulatedGateway) => void, string]>([
  ['wants its password', (gateway) => (gateway.password = 'secret-8'), '000007'],
  ['is locked', (gateway) => (gateway.isLocked = true), '01000C'],
])('changes nothing on a gateway that %s', async (_case, prepare, code) => {
  const gateway = home.gateways.upstairs;
  const backup = (await generate('Upstairs'))!;
  prepare(gateway);
  expect(await restore('Upstairs', backup)).toEqual([expect.objectContaining({ code }), []]);
  expect(gateway.devices.length).toBeGreaterThan(0);
});

it('takes a backup apart by generation, and none with a hole in it', async () => {
  expect(Object.keys((await generate('Cellar'))!)).not.toContain('hmipkey');
  const older = (await generate('Workshop'))!;
  expect([older.gettask, 'getall' in older]).toEqual([[], false]);
  expect(older.localscenes).toEqual({ XC_ERR: { code: '000101', msg: expect.stringContaining('failed to open') } });

  const { upstairs } = home.gateways;
  const answer = upstairs.answer.bind(upstairs);
  home.addHost(upstairs.ip, (request) => (request.path === '/api/rules' ? reply('', 'text/plain') : answer(request)));
  expect(await generate('Upstairs')).toBeUndefined();
  upstairs.isSilent = true;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const backup = generate('Upstairs');
  await vi.advanceTimersByTimeAsync(70_000);
  expect(await backup).toBeUndefined();
});

it.each<[string, (gateway: SimulatedGateway) => boolean, string]>([
  ['takes it', () => true, 'cloud-1'],
  ['refuses it', () => false, 'old'],
])('gives the cloud id to a gateway that tells nothing about itself and %s', async (_case, accepts, sid) => {
  const gateway = home.gateways.upstairs;
  gateway.sid = 'old';
  const answer = gateway.answer.bind(gateway);
  home.addHost(gateway.ip, (request) => {
    if (request.path === '/info' || (request.body.includes('restoreSID') && !accepts(gateway)))
      return json({ XC_ERR: { code: '000001', msg: 'invalid request' } });
    return answer(request);
  });
  const outcome = await restore('Upstairs', { info: { sid: 'cloud-1' } });
  expect([outcome, gateway.sid]).toEqual([accepts(gateway) ? [[], ['sid']] : [['sid'], []], sid]);
});

it('tells of every record that the gateway has answered with nothing, and goes on past odd ones', async () => {
  const gateway = home.gateways.upstairs;
  const answer = gateway.answer.bind(gateway);
  home.addHost(gateway.ip, (request) =>
    request.path === '/data/rle/2' || request.body.includes('"adr":"EMPTY"') ? json({ XC_SUC: null }) : answer(request),
  );
  const backup = {
    gatewayrules: { 1: { name: 'A' }, 2: { name: 'B' }, 3: null },
    info: { sid: 'A', server: 5 },
    getstates: [null, { type: 'IT', adr: 'EMPTY' }, { type: 'HMFHT', adr: 12345678 }, { type: 'IT', adr: 'A' }],
  };
  const [failed, done] = await restore('Upstairs', backup as unknown as Backup);
  expect(failed).toEqual([
    'sid',
    { rle: { id: '2', data: { name: 'B' } } },
    { addsensors: { type: 'IT', adr: 'EMPTY' } },
  ]);
  expect(done).toHaveLength(3);
});

it('leaves EnOcean devices out where the firmware is too old, and writes Homematic addresses as they are taken', async () => {
  const backup: Backup = {
    getstates: [
      { type: 'ENOCEAN', adr: '0189F1A0', state: {} },
      { type: 'HMFHT', adr: 'PPPPPPQQRRRRRRRR', sid: '5' },
      { type: 'EVENT', adr: '1' },
    ],
  };
  home.gateways.upstairs.firmware = '1.14.1';
  const [failed, done] = await restore('Upstairs', backup);
  expect(failed).toEqual([{ requireFw: 'ENOCEAN', fw: '1.14.2' }]);
  expect(done).toEqual([{ addSensor: { type: 'HM', adr: 'RRRRRRRRPPPPPP01', sid: '5' } }]);

  home.gateways.upstairs.firmware = '2.0.0';
  expect((await restore('Upstairs', backup))[0]).toEqual([]);
});

it.each([true, false])('is kept in the account, encrypted (older service: %s)', async (isOlder) => {
  const { hasLegacyWebserviceApi } = CFG.defaults;
  CFG.defaults.hasLegacyWebserviceApi = isOlder;
  fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode('home@example.com:home')}`, true);
  const wait = <R>(run: (done: (error?: unknown, result?: R) => void) => void): Promise<[unknown, R?]> =>
    new Promise((resolve) => run((...answer) => resolve(answer as [unknown, R?])));
  const list = async (): Promise<unknown[]> => (await wait<unknown>((done) => handler.getList(done)))[1] as unknown[];
  try {
    const backup: Backup = { info: { sid: 'A' }, getstates: [] };
    await wait((done) => handler.save({ ...record('Home'), name: '100 % home' }, 'März', 'secret', backup, done));
    const [entry] = await list();
    const id = isOlder ? (entry as { id: number }).id : (entry as string);
    const [, text] = await wait<string>((done) => handler.getBackupData(id, done));
    expect(text).not.toContain('getstates');
    const encrypted = isOlder ? text! : JSON.parse(text!).encryptedData;
    expect(await handler.decrypt(encrypted, 'wrong')).toBeNull();
    expect(JSON.parse((await handler.decrypt(encrypted, 'secret'))!)).toEqual(backup);
    await wait((done) => handler.delete(id, done));
    expect(await list()).toEqual([]);
    home.removeHost('account.sim');
    expect((await wait((done) => handler.getList(done)))[0]).toBe('error');
  } finally {
    CFG.defaults.hasLegacyWebserviceApi = hasLegacyWebserviceApi;
  }
});
