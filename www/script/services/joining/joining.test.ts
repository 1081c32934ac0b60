/*
 * Runs the joining services against a simulated home. Each test starts with empty local storage, a
 * fresh home and a configuration that holds the gateways home and upstairs, while new is not
 * stored yet. Storing and searching go on after the call has returned, so the tests let faked time
 * pass and then look at the app's records, the gateway's files and the primary's list. The tests
 * that send credentials go back to real time.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import { GATEWAYS } from '../../../../simulator/household';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { accessHash } from '../../../modules/gateway/hash';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { Scope } from '../../core/scope';
import { loadTexts } from '../../texts';
import { MUI } from '../../ui/mui';
import { typedAt } from '../proof';
import { pass } from '../testing';
import { findByMac, isOwnRouter } from './search';
import { modelKeyOf, storeGateway } from './storing';
import { problemsOf, sendCredentials } from './wifi';

let home: Home;
let host: TestHost;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  localStorage.clear();
  MUI.init();
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  SystemData.save(homeConfig(['home', 'upstairs']));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  host.close();
});

const records = (): GatewayRecord[] => SystemData.getGateways();
const record = (mac: string): GatewayRecord | undefined => records().find(({ info }) => info.mac === mac);
/**
 * Without a role the file is missing; the text null then parses to null instead of throwing.
 */
const roleOf = (key: 'home' | 'upstairs' | 'new'): unknown =>
  JSON.parse(home.gateways[key].files.get('config/nubra/config.json') ?? 'null');

describe('storing', () => {
  // Holds no sid, so one that turns up in a new record was told by the gateway.
  const infoOf = (key: 'upstairs' | 'new', more: object = {}): GatewayInfo => {
    const { ip, mac, hwv } = GATEWAYS[key];
    return { sys: 'uxa', ip, mac, hwv, server: 'remote.cloud.sim', ...more };
  };

  it('makes a new gateway a secondary of the primary, and keeps its password out of plain storage', async () => {
    Object.assign(home.gateways.new, { isAccessPoint: false, password: 'secret-1' });
    storeGateway('New', infoOf('new', { password: 'secret-1' }));
    // storeGateway returns before completeNew has asked for /info and given the role; this lets
    // those requests finish.
    await pass(1000);
    const { info } = record(GATEWAYS.new.mac)!;
    expect(info).toMatchObject({ sid: GATEWAYS.new.sid, _secondary: true, password: 'secret-1' });
    expect(roleOf('new')).toEqual({ type: 'secondary' });
    const registered = [...home.gateways.home.records.gtw.values()];
    expect(registered).toContainEqual(expect.objectContaining({ mac: GATEWAYS.new.mac, at: accessHash('secret-1') }));
    // The record in memory keeps the password, as checked above; what goes to local storage must
    // not show it.
    expect(localStorage.getItem('system')).not.toContain('secret-1');
  });

  it('renews the record of a gateway that was set up again, whatever the case of its MAC', async () => {
    const { mac } = GATEWAYS.upstairs;
    record(mac)!.info.at = 'hash of a former password';
    home.gateways.upstairs.password = 'secret-2';
    home.addHost('10.23.42.77', (request) => home.gateways.upstairs.answer(request));
    const role = roleOf('upstairs');
    // The name Again has to get lost: renew finds the record by its MAC and takes no name, so
    // there are still two records and this one stays Upstairs.
    storeGateway('Again', infoOf('upstairs', { mac: mac.toLowerCase(), ip: '10.23.42.77', password: 'secret-2' }));
    await pass(1000);
    expect(records()).toHaveLength(2);
    expect(record(mac)).toMatchObject({ name: 'Upstairs', info: { ip: '10.23.42.77', password: 'secret-2' } });
    expect(record(mac)!.info).not.toHaveProperty('at');
    expect(roleOf('upstairs')).toEqual(role);
    const entry = home.gateways.home.records.gtw.get(String(gatewayIndex('upstairs')));
    expect(entry).toMatchObject({ address: '10.23.42.77', at: accessHash('secret-2') });
  });

  it('takes a new gateway at its word, and leaves a known one at its server', async () => {
    const told = { sid: 'S1', server: 'second.cloud.sim:80', cfg: '00' };
    for (const key of ['new', 'upstairs'] as const) {
      const { ip, mac } = GATEWAYS[key];
      // Both tell the same sid and server, so the different results come from how each is stored.
      home.addHost(ip, ({ path }) => json({ XC_SUC: path === '/info' ? { mac, ...told } : {} }));
      // completeNew takes a told server only when the address was typed, hence typedAt.
      storeGateway('Chosen', infoOf(key, typedAt(ip)));
    }
    await pass(1000);
    expect(record(GATEWAYS.new.mac)!.info).toMatchObject({ sid: 'S1', server: 'second.cloud.sim:80' });
    // renew prefers the server that the record already has.
    expect(record(GATEWAYS.upstairs.mac)!.info.server).toBe('remote.cloud.sim:80');
  });

  it('gives no role to a gateway that was deleted meanwhile', async () => {
    home.gateways.new.isAccessPoint = false;
    storeGateway('New', infoOf('new'));
    // Comes before the answer to /info, so completeNew finds the record gone and stops before it
    // gives a role.
    SystemData.deleteGateways(({ name }) => name === 'New');
    await pass(1000);
    expect([records().length, roleOf('new')]).toEqual([2, null]);
  });

  it('knows the model of a record', () => expect(records().map(modelKeyOf)).toEqual(['pro2', 'normal_enocean']));
});

describe('Wi-Fi credentials', () => {
  // Names count in UTF-8 bytes: 16 times é is 16 characters but 32 bytes, one over the limit of
  // 31. The password of 64 is one over 63, and its problem comes first because problemsOf checks
  // it earlier. The last row sits exactly on both limits.
  it.each([
    ['', '', ['Value require: SSID', 'Value require: Password']],
    ['é'.repeat(16), 'x'.repeat(64), [expect.stringContaining('63'), expect.stringContaining('too long')]],
    ['a'.repeat(31), 'x'.repeat(63), []],
  ])('"%s" with "%s"', (ssid, password, expected) =>
    expect(problemsOf({ ssid, password }).map(String)).toEqual(expected),
  );

  /** The one in the cellar is of the older kind, without the secure interface. */
  it.each([
    ['upstairs', ''],
    ['upstairs', 'secret'],
    ['cellar', ''],
    ['cellar', 'secret'],
  ] as const)('reach the gateway %s with the password "%s" as they were typed', async (key, password) => {
    vi.useRealTimers();
    const gateway = home.gateways[key];
    const joined = vi.spyOn(gateway, 'join').mockResolvedValue();
    gateway.password = password || null;
    // Shows missing or doubled encoding: %41 decoded once too often would become A. On the plain
    // way it travels as %2541.
    const credentials = { ssid: 'A & B', password: '100 % = %41' };
    sendCredentials(new Scope(), { address: gateway.ip, password }, credentials);
    await vi.waitFor(() => expect(joined).toHaveBeenCalled());
    expect(joined.mock.calls).toEqual([['A & B', '100 % = %41']]);
  });

  it('are not sent in the clear to a gateway that refuses them', async () => {
    // The 100 ms below are a plain timer, which nothing would advance under faked time.
    vi.useRealTimers();
    const { upstairs } = home.gateways;
    upstairs.password = 'right';
    const answer = vi.spyOn(upstairs, 'answer');
    sendCredentials(new Scope(), { address: upstairs.ip, password: 'wrong' }, { ssid: 'A', password: 'S3CRET' });
    await vi.waitFor(() => expect(answer).toHaveBeenCalledTimes(2));
    // Leaves time for a plain attempt to show up. sendPlainly makes one only when the error says
    // that the secure interface is missing, not when the password is wrong.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(JSON.stringify(answer.mock.calls)).not.toContain('S3CRET');
  });
});

describe('the search for a gateway that changes its network', () => {
  const { mac } = GATEWAYS.new;

  it('goes on until the gateway is in the home’s network', async () => {
    // The filter turns down a hit whose IP equals its GW, which is the gateway while it still runs
    // its own access point.
    const found = findByMac(new Scope(), mac.toLowerCase(), (entry) => !isOwnRouter(entry));
    await home.joinWifi(home.gateways.new.accessPointName, '');
    // Longer than one pass of 5 seconds, so a search ends while the gateway is still its own
    // router.
    await pass(6000);
    home.gateways.new.isAccessPoint = false;
    home.moved(home.gateways.new);
    await pass(5000);
    expect(await found).toMatchObject({ IP: GATEWAYS.new.ip });
  });

  it('gives up after 90 seconds', async () => {
    const done = vi.fn();
    void findByMac(new Scope(), mac).then(done);
    // 90 seconds are 18 passes of 5; the checks at 89.9 and 90.1 seconds enclose the end of the
    // last one.
    await pass(89_900);
    expect(done).not.toHaveBeenCalled();
    await pass(200);
    expect(done).toHaveBeenCalledWith(null);
  });

  it('ends with the screen that searches', async () => {
    const scope = new Scope();
    const bind = vi.spyOn(home, 'bindDatagram');
    const found = findByMac(scope, mac);
    await pass(2000);
    scope.end();
    expect(await found).toBeNull();
    // Enough for several more passes; the single bind shows that none has begun.
    await pass(20_000);
    expect(bind).toHaveBeenCalledTimes(1);
  });
});
