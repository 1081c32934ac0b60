import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../simulator/config';
import { createHome, type Home } from '../../../simulator/home';
import type { GatewayKey } from '../../../simulator/household';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { json, type WebRequest } from '../../../simulator/web';
import { UXAGatewayAdmin } from '../../modules/gateway';
import { type Datagram, PORTS } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import { BASE64 } from '../core/base64';
import type { GatewayRecord } from '../core/records';
import { credentials, fittingStorage } from '../core/storage';
import { MEvents } from '../ui/events';
import { MNoty } from '../ui/noty';
import { MGateway } from './gateway';
import { saveGatewayConfig } from './gateway-files';
import { findMovedGateways } from './moved-gateways';
import { MGatewayExtenderHandler } from './primaries';
import { typedAt } from './proof';
import { hasCloudAccess } from './refresh';
import { MStartUpHandler } from './startup';
import { pass } from './testing';

let home: Home;
let host: TestHost;

findMovedGateways();
beforeEach(() => {
  localStorage.clear();
  for (const key of credentials.keys()) credentials.remove(key);
  UXAGatewayAdmin.detectedGateways = {};
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  SystemData.save(homeConfig());
  fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode('home@example.com:home')}`, true);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  host.close();
});

const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;

it.each([
  ['C0', false],
  ['40', false],
  ['BF', true],
  ['0', true],
  [undefined, true],
])('cloud access with the configuration %s: %s', (cfg, expected) => expect(hasCloudAccess(cfg)).toBe(expected));

it('tells nothing when the stored login is refused', async () => {
  const told = vi.spyOn(MNoty, 'warning').mockReturnValue();
  fittingStorage.setItem('accountAuth', `Basic ${BASE64.encode('home@example.com:changed')}`, true);
  MStartUpHandler.update();
  await pass(1000);
  expect(told).not.toHaveBeenCalled();
  told.mockRestore();
});

describe('after the sign-in', () => {
  it.each<[string, () => void]>([
    ['with all services', () => {}],
    ['without the internet', () => ['account.sim', 'update.sim', 'cloud.sim'].map((name) => home.removeHost(name))],
    ['while the account service is out of order', () => home.addHost('account.sim', () => json('sorry', 503))],
    ['while the update service never answers', () => home.addHost('update.sim', () => new Promise(() => {}))],
  ])('finds gateways at new addresses, %s', async (_case, prepare) => {
    prepare();
    record('upstairs').info.ip = '10.23.42.99';
    home.gateways.upstairs.hasCloudAccess = false;
    record('home').info.password = home.gateways.home.password = 'secret';
    MStartUpHandler.update();
    await pass(5000);
    expect(record('upstairs').info).toMatchObject({ ip: '10.23.42.21', firmware: '1.21.3', _cloudAccessActive: false });
    expect(home.gateways.home.records.gtw.get(String(gatewayIndex('upstairs')))).toMatchObject({
      address: '10.23.42.21',
    });
    expect(record('home').info).toMatchObject({ _cloudAccessActive: true, _token: expect.any(String) });
  });

  it('completes the alarm rules and leaves alone those that are there', async () => {
    const { rle } = home.gateways.home.records;
    const mine = { type: 'alarm', active: '1', trigger: [{ state: { devices: [] } }] };
    for (const id of ['9996', '9997', '9999', '12']) rle.set(id, mine);
    MStartUpHandler.update();
    await pass(5000);
    expect([...rle.keys()].sort()).toEqual(['12', '9996', '9997', '9998', '9999']);
    expect(rle.get('9997')).toBe(mine);
    expect(rle.get('9998')).toMatchObject({ type: 'alarm', active: '0', trigger: [] });
  });

  it('offers newer firmware until the user puts it off', async () => {
    const available = vi.fn();
    const handle = MEvents.on(MEvents.UXA_UPDATE_AVAILABLE, available);
    const offered = (): string[] => MStartUpHandler.getAvailableUpdates().map(({ gateway }) => gateway.name);
    MStartUpHandler.update();
    await pass(5000);
    expect(offered()).toEqual(['Cellar']);
    MStartUpHandler.delayUpdate(record('cellar'));
    MStartUpHandler.update();
    await pass(5000);
    expect(offered()).toEqual([]);
    MStartUpHandler.resetDelayUpdate(record('cellar'));
    MStartUpHandler.update();
    await pass(5000);
    expect(offered()).toEqual(['Cellar']);
    expect(available).toHaveBeenCalledTimes(2);
    handle.off();
  });
});

it.each<[string, unknown, string[]]>([
  [
    'the simple form',
    { update: true, version: '2.0.0', link: 'https://update.sim/a.hex' },
    ['fw https://update.sim/a.hex'],
  ],
  ['other types', { update: 'true', version: 2, link: 'https://update.sim/a.hex' }, ['fw https://update.sim/a.hex']],
  ['a foreign host', { update: true, version: '2.0.0', link: 'https://elsewhere.sim/a.hex' }, []],
  ['no encryption', { update: true, version: '2.0.0', link: 'http://update.sim/a.hex' }, []],
  [
    'the vendor form',
    [{ path: '/fw/a.hex', version: '1.22.0', cc_path: 'fw/cc.bin', cc_version: '02.01.08xx' }],
    ['fwCC https://account.sim/fw/cc.bin', 'fw https://account.sim/fw/a.hex'],
  ],
  ['nothing newer', [{ path: '/fw/a.hex', version: '1.9.0', cc_version: '02.01.07xx' }], []],
  ['something else', 'soon', []],
])('update service with %s', async (_case, answer, expected) => {
  home.addHost('update.sim', () => json(answer));
  const done = vi.fn();
  MStartUpHandler.checkForGatewayUpdate(record('upstairs'), '02.01.07', done);
  await pass(500);
  expect(done.mock.calls[0]![0].map(({ name, link }: Record<string, string>) => `${name} ${link}`)).toEqual(expected);
});

describe("a stranger that answers the search in a gateway's name", () => {
  const STRANGER = '10.23.42.66';
  const [asked, loggedIn] = [vi.fn(), vi.fn()];
  let namedServer = 'stranger.sim:80';
  const start = async (): Promise<void> => {
    MStartUpHandler.update();
    await pass(10_000);
  };
  beforeEach(() => {
    vi.clearAllMocks();
    const { mac, hwv, name } = home.gateways.upstairs.about;
    home.addListener(PORTS.search, (_question, answer) => {
      const message = { MAC: mac, IP: STRANGER, GW: '', HWV: hwv, NAME: name };
      answer(JSON.stringify({ kind: 'FOUND', message } satisfies Datagram), STRANGER);
    });
    home.addHost(STRANGER, () => {
      asked();
      return json({ XC_SUC: { mac, msv: '1.21.3', sid: 'A', server: namedServer } });
    });
    home.addHost('stranger.sim', () => {
      loggedIn();
      return json({});
    });
  });

  it('is told nothing while the gateway is where it was', async () => {
    await start();
    expect(record('upstairs').info.ip).toBe(home.gateways.upstairs.ip);
    expect(asked).not.toHaveBeenCalled();
  });

  it.each([
    ['remote.cloud.sim:80', 'stranger.sim:80'],
    ['', 'stranger.sim:80'],
    ['remote.cloud.sim:80', 'remote.cloud.sim:80@stranger.sim'],
  ])('gets no login: where "%s" was known it names "%s"', async (server, named) => {
    namedServer = named;
    home.gateways.upstairs.isSilent = true;
    record('upstairs').info.server = server;
    await start();
    await start();
    expect(record('upstairs').info).toMatchObject({ ip: STRANGER, server });
    expect(loggedIn).not.toHaveBeenCalled();
  });
});

it('gives no login to a server that a gateway names in words that anybody can change', async () => {
  const loggedIn = vi.fn(() => json({}));
  home.addHost('stranger.sim', loggedIn);
  const { info } = record('upstairs');
  home.addHost(info.ip!, () => json({ XC_SUC: { mac: info.mac, sid: 'A', server: 'stranger.sim:80' } }));
  MStartUpHandler.update();
  await pass(5000);
  expect(record('upstairs').info).toMatchObject({ sid: 'A', server: 'remote.cloud.sim:80' });
  // Once the user has said where it is, one that has no server yet is taken at its word.
  Object.assign(info, { server: '' });
  MStartUpHandler.update();
  await pass(5000);
  expect([info.server, loggedIn.mock.calls]).toEqual(['', []]);
  Object.assign(info, typedAt(info.ip!));
  MStartUpHandler.update();
  await pass(5000);
  expect(record('upstairs').info.server).toBe('stranger.sim:80');
});

it('takes the cloud server of a gateway that was found, when the maker has that one for its model', async () => {
  const { upstairs } = home.gateways;
  const { info } = record('upstairs');
  info.server = 'remote.cloud.sim';
  const token = vi.fn(() => json({ XC_SUC: { token: 'of the second server' } }));
  home.addHost('second.cloud.sim', token);
  home.addHost('ccs.cloud.sim', ({ url }) =>
    json({ XC_SUC: { ccs: url.searchParams.get('type') === 'C1' ? 'second.cloud.sim' : 'remote.cloud.sim' } }),
  );
  const answer = upstairs.answer.bind(upstairs);
  vi.spyOn(upstairs, 'answer').mockImplementation(async (request) => {
    const reply = await answer(request);
    return request.url.pathname === '/info'
      ? json({ XC_SUC: { mac: info.mac, sid: 'A', server: 'second.cloud.sim:80' } })
      : reply;
  });
  MStartUpHandler.update();
  await pass(5000);
  expect(record('upstairs').info.server).toBe('second.cloud.sim:80');
  expect(token).toHaveBeenCalled();
});

it('finds a gateway whose old address belongs to something that answers all questions', async () => {
  record('upstairs').info.ip = '10.23.42.99';
  home.addHost('10.23.42.99', () => json({}));
  MStartUpHandler.update();
  await pass(5000);
  expect(record('upstairs').info.ip).toBe(home.gateways.upstairs.ip);
});

it("finds gateways that have swapped their addresses, though each refuses the other's password", async () => {
  const [one, other] = [record('upstairs'), record('cellar')];
  for (const [key, { info }] of [
    ['upstairs', one],
    ['cellar', other],
  ] as const) {
    home.gateways[key].password = key;
    info.password = key;
  }
  [one.info.ip, other.info.ip] = [other.info.ip, one.info.ip];
  MStartUpHandler.update();
  await pass(5000);
  expect([one.info.ip, other.info.ip]).toEqual([home.gateways.upstairs.ip, home.gateways.cellar.ip]);
});

describe('a gateway file that does not take its new content', () => {
  const PATH = '/file/config/nubra/config.json';
  const NAME = PATH.slice('/file/'.length);
  it.each([
    [1, 0, '{"type":"primary","kept":1}'],
    [2, 0, '{"type":"secondary"}'],
    [2, 1, '{"type":"secondary"}'],
  ])('at first, %s times, and %s times does not tell its old', async (failures, unread, expected) => {
    const gateway = home.gateways.home;
    gateway.files.set(NAME, '{"type":"secondary"}');
    const left = { POST: failures, GET: unread };
    const refuses = ({ method, path, body }: WebRequest): boolean =>
      (method === 'POST' ? body.includes('kept') : path.startsWith(PATH)) && left[method as 'GET' | 'POST']-- > 0;
    home.addHost(gateway.ip, (request) =>
      refuses(request) ? json({ XC_ERR: { code: '000001', msg: 'busy' } }) : gateway.answer(request),
    );
    const written = saveGatewayConfig(MGateway.getUXA(record('home'))!, { type: 'primary', kept: 1 });
    await pass();
    expect((await written)[0]).toEqual(failures === 1 ? null : expect.objectContaining({ code: '000001' }));
    expect(gateway.files.get(NAME)).toBe(expected);
  });
});

describe('roles of several gateways', () => {
  const roles = (): (string | undefined)[] =>
    (['home', 'upstairs', 'workshop', 'cellar'] as const).map(
      (key) => JSON.parse(home.gateways[key].files.get('config/nubra/config.json') || '{}').type,
    );
  const search = async (): Promise<unknown[]> => {
    const done = vi.fn();
    MGateway.getPrimary(done);
    await pass(1000);
    return done.mock.calls[0]!;
  };
  beforeEach(() => {
    for (const { info } of SystemData.getGateways()) {
      delete info._primary;
      delete info._secondary;
    }
  });

  it('are read from the gateways, whichever is the primary there', async () => {
    home.gateways.home.files.set('config/nubra/config.json', '{"type":"secondary","kept":1}');
    home.gateways.upstairs.files.set('config/nubra/config.json', '{"type":"primary"}');
    expect(await search()).toEqual([null, record('upstairs')]);
    expect(roles()).toEqual(['secondary', 'primary', undefined, 'secondary']);
    expect(home.gateways.home.files.get('config/nubra/config.json')).toContain('"kept":1');
    expect(record('home').info).toMatchObject({ _secondary: true });
  });

  it('are given when there are none, without using up the list', async () => {
    for (const gateway of home.others()) gateway.files.clear();
    const records = SystemData.getGateways().reverse();
    const done = vi.fn();
    new MGatewayExtenderHandler().setPrimariesAndSecondaries(records, done);
    await pass(1000);
    expect(done).toHaveBeenCalledWith(null, record('upstairs'));
    expect(roles()).toEqual(['secondary', 'primary', undefined, 'secondary']);
    expect(records).toHaveLength(4);
    expect(home.gateways.upstairs.records.gtw.size).toBe(2);
  });

  it('stay with a primary that is only away', async () => {
    home.removeHost(record('home').info.ip!);
    expect(await search()).toEqual([expect.objectContaining({ code: 'FFFFFF' }), null]);
    expect(roles()).toEqual(['primary', 'secondary', undefined, 'secondary']);
  });

  it('stay unknown while a gateway wants its password', async () => {
    home.gateways.home.password = 'secret-8';
    expect(await search()).toEqual([expect.objectContaining({ code: '000007' }), null]);
    expect(record('upstairs').info._primary).toBeUndefined();
  });
});
