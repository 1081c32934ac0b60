/*
 * Lets the app's own modules for other vendors, and its Eltako functions for home gateways, talk
 * to a simulated home. `installTestHost` connects the modules with that home, whose hosts answer
 * requests and whose listeners answer searches. Some tests use the devices that stand in the home;
 * others add a host with a fixed reply, to see how a module takes odd answers. Home and host are
 * made anew for each test, so a switched device or a phone in another network doesn't reach the
 * next one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HttpReply } from '../shell/network';
import { resolveGateway, Systems } from '../www/modules/gateway';
import { getDevices, resolveZone } from '../www/modules/lan/alpha';
import type { Found, FoundAll } from '../www/modules/lan/discovery';
import { Box, resolveGateway as fritzBox } from '../www/modules/lan/fritz';
import { Fan } from '../www/modules/lan/gealan';
import * as hautau from '../www/modules/lan/hautau';
import * as junghome from '../www/modules/lan/junghome';
import { PeerRefusal } from '../www/modules/lan/peer';
import * as sonos from '../www/modules/lan/sonos';
import * as winkhaus from '../www/modules/lan/winkhaus';
import type { Done } from '../www/script/core/gateway';
import { homeConfig } from './config';
import { createHome, type Home } from './home';
import { HOME_WIFI } from './household';
import { installTestHost, type TestHost } from './test-host';
import { html, json, reply } from './web';

let home: Home;
let host: TestHost;
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
});
afterEach(() => host.close());

// biome-ignore lint/suspicious/noExplicitAny: each question has an answer of its own.
type Ask = (done: (error: any, result?: any) => void) => void;
/** The result, or the error's message. */
const answer = (ask: Ask): Promise<unknown> =>
  new Promise((resolve) => ask((error, result) => resolve((error as Error | null)?.message ?? result)));

it.each<[string, (milliseconds: number, done: FoundAll<Found>) => void, object[]]>([
  ['Hautau hubs', hautau.discoverWithTimeout, [{ ip: '10.23.42.42' }]],
  ['JUNG HOME hubs', junghome.discoverWithTimeout, [{ ip: '10.23.42.43', name: 'JUNG HOME Gateway' }]],
  ['Sonos players', sonos.discoverWithTimeout, [{ name: 'Kitchen' }, { name: 'Bedroom' }]],
  ['Winkhaus locks', winkhaus.discoverWithTimeout, [{ id: 'WH_02_00A1B2C3' }, { id: 'WH_01_00D4E5F6' }]],
  ['Eltako switches', Systems.Eltako!.search, [{ type: 'switch' }]],
])('finds %s and nobody else', async (_name, discover, expected) => {
  // The question goes to all listeners on the LAN, and each stays silent unless its own vendor is
  // named. A device of another vendor would make the list too long.
  const found = await answer((done) => discover(1000, done as FoundAll<Found>));
  expect(found).toHaveLength(expected.length);
  // Further fields of a found device don't matter here, but the order does: "Kitchen" has to come
  // before "Bedroom".
  expect(found).toMatchObject(expected);
});

/**
 * It has no name, so the list of devices shows its address "A" in place of one.
 */
const odd = { address: 'A', number: 1, dpt: 'HEATAREA', type: 'switch' };

// The outcomes are, in this order, those of the JUNG HOME device list, the box's state and the
// fan's address. An empty record is odd for the first two, but fine for the fan, where each field
// may be absent. Among the odd entries null, 5 and {} are left out, so two names remain.
it.each<[string, HttpReply, ...outcomes: unknown[]]>([
  ['nothing', reply('', 'text/plain', 204), 'odd', 'odd', 'odd'],
  ['null', json(null), 'odd', 'odd', 'odd'],
  ['an empty record', json({}), 'odd', 'odd', {}],
  ['a page', html('<h1>Login</h1>'), 'odd', 'odd', 'odd'],
  ['an error', json({ error: 'unauthorized' }), 'unauthorized', 'unauthorized', 'unauthorized'],
  ['a refusal', json({ XC_ERR: { code: 5, text: 'busy' } }), 'busy', 'busy', 'busy'],
  ['odd entries', json([null, 5, {}, odd, { ...odd, name: 'Hall' }]), ['A', 'Hall'], 'odd', 'odd'],
  ['an odd address', json({ MAC: 112233445566 }), 'odd', 'odd', {}],
])('a peer that answers %s is understood, or fails in its own words', async (_name, told, ...expected) => {
  const ip = '10.23.42.91';
  home.addHost(ip, () => told);
  // Unlike `answer`, this tells a peer's own words from other failures: the message of a
  // `PeerRefusal` is kept, anything else becomes "odd", so the cases don't depend on how such
  // errors are worded.
  const outcome = (ask: Ask): Promise<unknown> =>
    new Promise((resolve) =>
      ask((error, result) => resolve(error ? (error instanceof PeerRefusal ? error.message : 'odd') : result)),
    );
  const devices = await outcome((done) => junghome.resolveGateway({ ip }).getDevices(done));
  expect([
    Array.isArray(devices) ? devices.map(({ name }) => name) : devices,
    await outcome((done) => new Box(ip, '', '').getState2(done)),
    await outcome((done) => new Fan(ip).readIpMac(done)),
  ]).toEqual(expected);
});

// Only false and a record with an error count as a refusal. Null, an empty record or an unknown
// word means that the command was carried out.
it.each<[string, unknown, boolean]>([
  ['true', true, true],
  ['an empty record', {}, true],
  ['nothing', null, true],
  ['a word of its own', { result: 'OK' }, true],
  ['no', false, false],
  ['a refusal', { error: 'busy' }, false],
  ['a refusal without words', { XC_ERR: { code: 5 } }, false],
])('a command that is answered with %s was carried out or not', async (_name, told, isDone) => {
  const ip = '10.23.42.92';
  home.addHost(ip, () => json(told));
  const refused = [
    await answer((done) => new Fan(ip).setLevel4(done)),
    await answer((done) => sonos.resolveDevice({ ip }).setVolume('5', done)),
    await answer((done) => resolveZone({ ip }).execute(100, done)),
  ];
  // `answer` gives the error's message or else the result, so a command that was carried out must
  // hand over nothing truthy. A refusal without words still needs a message that isn't empty, or
  // it would pass for success.
  expect(refused.map((error) => !error)).toEqual([isDone, isDone, isDone]);
});

it('what a peer leaves out hides only itself', async () => {
  const ip = '10.23.42.93';
  home.addHost(ip, () => json({}));
  const fan = new Fan(ip);
  // A missing list is read as an empty one, so callers can go through it without asking whether it
  // is there.
  expect(await answer((done) => fan.readWlanScan(done))).toEqual({ Net: [] });
  expect(await answer((done) => fan.readFilter2(done))).toEqual({ Filter: [] });
  expect(await answer((done) => fan.readCommon(done))).toEqual({});
  expect(await answer((done) => fan.readWifiSettings(done))).toEqual({});
  home.addHost(ip, () => json(null));
  // `getVolume` is handed over without its player, so it must work without `this`.
  expect(await answer(sonos.resolveDevice({ ip }).getVolume)).toBeUndefined();
});

it('whoever takes a secret is asked over HTTPS, also by a record that tells no port', async () => {
  const asked = vi.spyOn(home, 'http');
  // What these three calls result in is not looked at; only where their requests went counts.
  await answer((done) => junghome.resolveGateway({ ip: '10.23.42.43', token: 'jung-token' }).getDevices(done));
  await answer((done) => new Box('10.23.42.41', 'fritz-pass', 'home').getState2(done));
  await answer((done) => new Fan('10.23.42.48', undefined, undefined, 'secret').readName(done));
  // `origin` leaves out the standard port, so an address with ":443" and one without it compare as
  // equal. Each call makes exactly one request, or the list would be longer.
  expect(asked.mock.calls.map(([{ url }]) => new URL(url).origin)).toEqual([
    'https://10.23.42.43',
    'https://10.23.42.41',
    'https://10.23.42.48',
  ]);
  asked.mockRestore();
});

describe('hubs and devices on the LAN', () => {
  it('list what hangs on them, to those who may ask', async () => {
    const zones = await answer((done) => getDevices({ sys: 'alpha2', ip: '10.23.42.40' }, done));
    expect((zones as { toJSON(): object }[]).map((zone) => zone.toJSON())).toContainEqual(
      expect.objectContaining({ dpt: 'HEATAREA', number: 1 }),
    );
    const ip = '10.23.42.41';
    // The host refuses with status 401 and these words, and the module passes them on unchanged.
    expect(await answer((done) => new Box(ip, 'wrong', 'home').getState2(done))).toBe('login refused');
    const box = fritzBox({ ip, user: 'home', password: 'fritz-pass' });
    // `getDevices2` hands over the list as its first argument, where `answer` expects an error,
    // hence a promise of its own.
    expect(await new Promise((resolve) => box.getDevices2(resolve))).toHaveLength(4);
    const custom = await answer((done) => hautau.getDeviceList({ ip: '10.23.42.42' }, { custom: [0, 14] }, done));
    expect(custom).toHaveLength(2);
    const hub = junghome.resolveGateway({ ip: '10.23.42.43' });
    expect([await hub.isJungGateway(), await hub.getToken('me')]).toEqual([true, 'jung-token']);
    // An address without such a hub gives false; the promise is not rejected.
    expect(await junghome.resolveGateway({ ip: '10.23.42.99' }).isJungGateway()).toBe(false);
  });

  it('do what the phone tells them', async () => {
    const player = sonos.resolveDevice({ ip: '10.23.42.44', port: 1400 });
    // The volume is sent as text and read back as a number.
    await answer((done) => player.setVolume('35', done));
    expect(await answer(player.getVolume)).toBe(35);
    const fan = new Fan('10.23.42.48');
    await answer((done) => fan.setLevel4(done));
    expect(await answer((done) => fan.readStatus(done))).toMatchObject({ State: 'MANUAL', StateNr: 4 });
  });

  it('are driven by a home gateway from when their record is posted until it is removed', async () => {
    const gateway = resolveGateway(homeConfig(['home']).gateways![0]!.info);
    const { addDevice, executeCommandCravlon, getStatesCravlon, delSensor } = Systems.Eltako!;
    const info = { sys: 'uxa', mod: 'eltako', type: 'switch', address: '10.23.42.47' };
    // The key comes as the third argument, which `answer` would drop. The gateway's later calls
    // need it as the device's `id`.
    const id = await new Promise<string>((resolve) =>
      addDevice!(gateway, info, (_error, _reply, key) => resolve(key!)),
    );
    const device = { ...info, id };
    const ask = (run: (done: Done) => void): Promise<unknown> => answer(run as Ask);
    expect(await ask((done) => getStatesCravlon!(gateway, device, done))).toEqual({ state: 'off' });
    await ask((done) => executeCommandCravlon!(gateway, device, { value: 'on' }, done));
    expect(await ask((done) => getStatesCravlon!(gateway, device, done))).toEqual({ state: 'on' });
    await ask((done) => delSensor!(gateway, id, done));
    // The switch itself is still on the LAN; it is the gateway that no longer knows the removed
    // record.
    expect(await ask((done) => getStatesCravlon!(gateway, device, done))).toBe('device does not answer');
  });
});

it('a fan has the same error for the gateway that drives it and for the phone, until it is reset', async () => {
  const fan = new Fan('10.23.42.48');
  const status = () => answer((done) => fan.readStatus(done));
  // The error is set on the gateway's device but read from the fan directly, so both have to share
  // their states. The reset then goes the other way, from the phone to the fan.
  home.gateways.home.devices.find(({ about }) => about.mod === 'gealan')!.set({ errorNr: 101 });
  expect(await status()).toMatchObject({ State: 'ERROR', ErrorNr: 101 });
  await answer((done) => fan.resetError(done));
  expect(await status()).toMatchObject({ State: 'MANUAL', ErrorNr: 0 });
});

it('nobody on the LAN answers a phone in another network, nor from one that has left', async () => {
  const fan = new Fan('10.23.42.48');
  // `answer` never rejects: when nobody is there it gives the error's message, which differs from
  // the name, and so this becomes false.
  const isThere = async () => (await answer((done) => fan.readName(done))) === 'fan-bedroom.lan';
  expect(await isThere()).toBe(true);
  home.phoneWifi = 'elsewhere';
  expect(await isThere()).toBe(false);
  // The phone has to be back first, or the reset would not reach the fan. After it the phone is in
  // the right network and the fan is the one that is away.
  home.phoneWifi = HOME_WIFI.ssid;
  await answer((done) => fan.resetWlan(done));
  expect(await isThere()).toBe(false);
});
