/** A home that goes on after the program has ended. */
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HttpReply } from '../shell/network';
import { accessHash } from '../www/modules/gateway/hash';
import type { Home } from './home';
import { openHome } from './keeping';

let folder: string;
// Every test starts with an empty folder of its own, so `openHome` finds a saved home there only
// if the test itself has left one.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'home-'));
});
afterEach(async () => {
  // The spies on the console and on the automation are undone here, or a later test would run with
  // an `error` that stays mute.
  vi.restoreAllMocks();
  await rm(folder, { recursive: true, force: true });
});

/**
 * A reply without a body decodes to empty text, which `JSON.parse` would refuse; it is read as
 * null instead.
 */
const words = ({ body }: HttpReply) => JSON.parse(new TextDecoder().decode(body) || 'null');
/** As the app asks a gateway. */
async function ask(home: Home, ip: string, path: string, values?: object, password = '') {
  const url = `http://${ip}${path}?at=${accessHash(password)}`;
  // Passing values makes it a POST. An empty list counts as values too, and `/getVolume` needs
  // that below: a hub on the LAN answers a plain GET with its web page before it looks at its
  // operations.
  const body = values && new TextEncoder().encode(JSON.stringify(values));
  return words(await home.http({ method: body ? 'POST' : 'GET', url, headers: {}, body, allowRedirect: false }));
}

// One change of each kind goes in through the ways the app uses, then a second home is opened from
// the same folder and compared with the first.
it('goes on with its passwords, devices, states, rules, tasks, files, accounts and networks', async () => {
  const first = await openHome(folder);
  const { home, upstairs, workshop } = first.home.gateways;
  const rule = { name: 'Evening', type: 'rule', active: 1, trigger: [], actions: [] };
  await ask(first.home, home.ip, '/data/rle/', rule);
  await ask(first.home, home.ip, '/cmd', { XC_FNC: 'SendSC', type: 'IT', address: '1A2B008.0', data: 'on' });
  await ask(first.home, home.ip, '/cmd', { XC_FNC: 'AddSensor', type: 'B4', adr: '0B41D0FF' });
  await ask(first.home, home.ip, '/file/config/nubra/config.json', { type: 'primary' });
  await ask(first.home, upstairs.ip, '/config', { pwd: 'secret-8' });
  await ask(first.home, workshop.ip, '/cmd', { XC_FNC: 'delSensor', type: 'ZIGBEE', adr: '00158D01' });
  first.home.services.register('new@example.com', 'new', 'Robin');
  await ask(first.home, '10.23.42.44:1400', '/setVolume', [35]);
  // The phone changes networks last. Devices on the LAN answer only a phone in the home's Wi-Fi,
  // so the volume has to be set before this.
  await first.home.joinWifi(first.home.gateways.new.accessPointName, '');
  await first.close();

  const { home: next, close } = await openHome(folder);
  const { gateways, services } = next;
  expect(gateways.home.records.rle.get('1')).toEqual(rule);
  expect(gateways.home.devices[0]!.states.switchState).toBe('on');
  expect(gateways.home.devices.at(-1)!.about).toMatchObject({ type: 'B4', address: '0B41D0FF' });
  // `workshop` still belongs to the first home, so its length is the number of devices that home
  // had when it was closed.
  expect(gateways.workshop.devices).toHaveLength(workshop.devices.length);
  // JSON has no maps. They are written as `{ $map: [...] }` and revived on reading; without that,
  // `files` would come back as a plain object.
  expect(services.find('new@example.com:new')?.files).toBeInstanceOf(Map);
  expect(next.phoneWifi).toBe(gateways.new.accessPointName);
  // Back to the home's network, as the player at port 1400 would not answer from the access point.
  await next.joinWifi('Home', 'home-sweet-home');
  expect(await ask(next, '10.23.42.44:1400', '/getVolume', [])).toBe(35);
  expect(await ask(next, upstairs.ip, '/info')).toHaveProperty('code', '000007');
  expect(await ask(next, upstairs.ip, '/info', undefined, 'secret-8')).toHaveProperty('XC_SUC.name', 'Upstairs');
  // Its devices still do what they are told.
  await ask(next, home.ip, '/cmd', { XC_FNC: 'SendSC', type: 'IT', address: '1A2B008.0', data: 'off' });
  // Reactions are functions and can't be saved. They are made anew from `about`, so a command
  // shows whether that has worked.
  expect(gateways.home.devices[0]!.states.switchState).toBe('off');
  await close();
});

it('tells no news of what stands in a new home', async () => {
  const { home, close } = await openHome(folder);
  const { home: gateway } = home.gateways;
  const socket = gateway.devices.find(({ about }) => about.name === 'Coffee machine')!;
  const data = [{ value: 'switchState', states: ['on'] }];
  const state = { devices: [{ device: { id: socket.about.sid } }], data };
  gateway.records.rle.set('1', { type: 'rule', active: 1, trigger: [{ state }], actions: [] });
  const run = vi.spyOn(gateway.automation, 'perform');
  // Three reports, one run: the first "on" counts as known already, since `openHome` has called
  // the `resumed` callbacks; "off" doesn't match the rule; the last "on" is news.
  for (const switchState of ['on', 'off', 'on']) {
    socket.set({ switchState });
    gateway.report(socket);
  }
  expect(run).toHaveBeenCalledTimes(1);
  await close();
});

it('writes for its owner only, and only what has changed', async () => {
  const { home, save, close } = await openHome(folder);
  const file = join(folder, 'simulated-home.json');
  await save();
  const { mtimeMs, mode } = await stat(file);
  // The mask keeps the bits of group and others: 0o600 & 0o077 is 0, while 0o644 would leave
  // 0o044. Windows has no such bits.
  if (process.platform !== 'win32') expect(mode & 0o077).toBe(0);
  await save();
  // An unchanged time means the file was not replaced: `save` compares the new text with the last
  // one and stops when they are equal.
  expect((await stat(file)).mtimeMs).toBe(mtimeMs);
  home.gateways.home.pin = '1234';
  await close();
  expect(await readFile(file, 'utf8')).toContain('"pin":"1234"');
});

it('sets a damaged file aside, tells so, and begins anew', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  // The text breaks off inside a key, so parsing throws and `openHome` takes its way for
  // unreadable files.
  await writeFile(join(folder, 'simulated-home.json'), '{"gateways":[{"key":"home","fi');
  const { home, close } = await openHome(folder);
  expect(home.gateways.home.devices.length).toBeGreaterThan(0);
  expect(told).toHaveBeenCalledWith(expect.stringContaining('set aside'));
  await close();
  expect((await readdir(folder)).filter((name) => name.includes('damaged'))).toHaveLength(1);
});

it('knows what a sensor is that the second phone has taught in', async () => {
  const second = join(folder, 'second');
  await mkdir(second);
  const { home, close } = await openHome(folder, second);
  const { about, devices } = home.gateways.cellar;
  await home.gateways.cellar.carryOut('/cmd', 'POST', { XC_FNC: 'LearnSC', type: 'FS20' }, null);
  const { address } = devices.at(-1)!.about;
  const system = {
    gateways: [{ index: 1, info: { mac: about.mac } }],
    devices: [{ index: 2, name: 'Frost', info: { type: 'FS20', data: 'temp', address, gateway: 1 } }],
  };
  // `system` is JSON inside JSON, hence the two calls. The record finds its device by way of
  // gateway index 1, which has the cellar's MAC.
  await writeFile(join(second, 'storage.json'), JSON.stringify({ system: JSON.stringify(system) }));
  // The file appeared after opening, so the states change only when the timer, every 250 ms,
  // notices its new modification time.
  await expect.poll(() => devices.at(-1)!.states).toEqual({ state: 20 });
  await close();
});

it('goes on when the app has stored odd records', async () => {
  const lamp = { index: 2, name: 'Lamp', info: { gateway: 1, type: 'IT', address: '1A2B008.0' } };
  const numbered = { index: 3, name: 'Valve', info: { gateway: 1, type: 'ZWAVE2', address: 4 } };
  const gateway = { index: 1, info: { mac: '5A-10-4C-21-00-01' } };
  const system = {
    gateways: [null, { index: 7 }, gateway],
    rooms: null,
    devices: [null, 5, { index: 1 }, numbered, lamp],
  };
  // Written before opening: the first look takes place within `openHome`, so nothing has to be
  // waited for.
  await writeFile(join(folder, 'storage.json'), JSON.stringify({ system: JSON.stringify(system) }));
  const { home, close } = await openHome(folder);
  expect(home.app.rooms).toEqual([]);
  // Entries without `info` are dropped and the numeric address 4 becomes text; the order stays.
  expect(home.app.devices.map(({ info }) => info.address)).toEqual(['4', '1A2B008.0']);
  await close();
});

it('goes on with rules that phones have stored odd, and runs the others', async () => {
  const odd = [{ trigger: null }, { trigger: [null] }, { trigger: [{ state: { devices: 'x', data: [] } }] }];
  const state = { devices: [{ device: { id: '101' } }], data: [{ value: 'switchState', states: ['on'] }] };
  const first = await openHome(folder);
  const { ip, records, devices } = first.home.gateways.home;
  // The sound rule comes after the odd ones, so it runs only if none of them stops the automation.
  const rules = [...odd, { trigger: [{ state }], actions: [{ command: '/lock' }] }];
  for (const rule of rules) await ask(first.home, ip, '/data/rle/', { type: 'rule', active: 1, ...rule });
  expect(devices[0]!.about.sid).toBe('101');
  await ask(first.home, ip, '/cmd', { XC_FNC: 'SendSC', type: 'IT', address: '1A2B008.0', data: 'on' });
  await vi.waitFor(() => expect(first.home.gateways.home.isLocked).toBe(true));
  await first.close();

  const { home, close } = await openHome(folder);
  // Odd rules are kept as they were stored, neither repaired nor dropped.
  expect(home.gateways.home.records.rle).toEqual(records.rle);
  await close();
});
