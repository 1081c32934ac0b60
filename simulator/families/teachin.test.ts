/** What simulated devices tell of themselves when they are taught in, and what goes when they are deleted. */
import { beforeEach, expect, it } from 'vitest';
import type { Values } from '../gateway/gateway';
import { prepareTrouble } from '../gateway/trouble';
import { createHome, type Home } from '../home';
import { labelOf, takeInHand } from './homematic';

/**
 * Sends a fresh home the same requests that an app would send, and compares the answers with the
 * gateway's list of devices. Patience is 0, so that no test waits for somebody to press a button.
 * Several tests go round in a circle: teach in, be refused or delete, teach in again.
 */
let home: Home;
beforeEach(() => {
  home = createHome({ patience: 0 });
});
const ask = (name: string, values: object): Promise<unknown> =>
  home.gateways.home.carryOut('/cmd', 'POST', { XC_FNC: name, ...values }, null);

it('a sender that is deleted takes its channels along, and can be taught in again', async () => {
  // The same object serves for adding and deleting. Three entries come from one sender, and the
  // count is back at its old value only if all three have gone.
  const sender = { type: 'ENOCEAN', adr: '05A10000', data: 'eltako_fms61' };
  const before = home.gateways.home.devices.length;
  expect(await ask('addENOCEAN', sender)).toHaveLength(3);
  await expect(ask('addENOCEAN', sender)).rejects.toThrow('already exists');
  await ask('delSensor', sender);
  expect(home.gateways.home.devices).toHaveLength(before);
  expect(await ask('addENOCEAN', sender)).toHaveLength(3);
});

it.each(['ip_shading', 'ip_smoke', 'ip_heater'])('the sticker of %s says what it is', async (kind) => {
  const qrkey = labelOf(kind, 7);
  expect(await ask('LearnSC', { type: 'HmIP', qrkey })).toEqual([expect.objectContaining({ data: kind })]);
  // Takes the sticker apart as somebody would who types it: the 24 characters after SG become six
  // groups of four with hyphens, and what follows DLK is the key. Both ways must lead to the same
  // kind.
  const [, sgtin = '', key] = /SG(.{24})DLK(.+)/.exec(qrkey)!;
  const typed = { key, sgtin: sgtin.match(/.{4}/g)!.join('-') };
  const [device] = (await ask('LearnSC', { type: 'HmIP', ...typed })) as Values[];
  expect(device!.data).toBe(kind);
});

it.each([
  ['switch', 2],
  ['siren', 1],
  ['button', 1],
])('a classic %s is known as a switch, with %i channels', async (held, count) => {
  takeInHand(home, held);
  const learned = (await ask('LearnSC', { type: 'HM' })) as Values[];
  expect(learned.map(({ data }) => data)).toEqual(Array(count).fill('switch'));
});

it('a device that is taught in again keeps its number and its states, also when the numbers after it are taken', async () => {
  const { devices } = home.gateways.home;
  const label = { type: 'HmIP', qrkey: labelOf('ip_dimmer', 7) };
  const [first] = (await ask('LearnSC', label)) as Values[];
  await ask('LearnSC', { type: 'IT' });
  const { length } = devices;
  // The dimmer is the last but one, since the IT device was taught in after it.
  devices.at(-2)!.set({ dimmerLevel: 40 });
  expect(await ask('LearnSC', label)).toEqual([expect.objectContaining({ sid: first!.sid })]);
  expect([devices.length, devices.at(-2)!.states.dimmerLevel]).toEqual([length, 40]);
});

it.each([
  ['ENOCEAN', 'eltako_switch'],
  ['IT', ''],
])('a known device of %s is refused until its entry is deleted', async (type, data) => {
  const { devices } = home.gateways.home;
  prepareTrouble(home.gateways.home, 'the device is known');
  const refusals = await Promise.allSettled([1, 2].map(() => ask('LearnSC', { type, data })));
  // Both requests fail, and the set of the addresses they name has one member only if the second
  // refusal names the same device as the first.
  const [address, ...others] = new Set(refusals.map((one) => /address (\S+)/.exec(String(Object(one).reason))?.[1]));
  expect([address, others]).toEqual([expect.any(String), []]);
  await ask('delSensor', { type, adr: address });
  await ask('LearnSC', { type, data });
  const addresses = devices.map(({ about }) => `${about.type} ${about.address}`);
  expect(addresses.length).toBe(new Set(addresses).size);
});

it('a known device of Homematic IP is one that can be deleted', async () => {
  prepareTrouble(home.gateways.home, 'the device is known');
  const label = { type: 'HmIP', qrkey: labelOf('ip_dimmer', 7) };
  // The refusal is caught as a value, because its text holds the address to delete.
  const refusal = String(await ask('LearnSC', label).catch((error) => error));
  await ask('delSensor', { type: 'HM', adr: /address (\S+)/.exec(refusal)?.[1] });
  expect(await ask('LearnSC', label)).toHaveLength(1);
});

it('a new node of the Z-Wave network gets a number that none has had', async () => {
  const { workshop } = home.gateways;
  const zwave = (name: string) => workshop.carryOut('/cmd', 'POST', { XC_FNC: `ZWave${name}` }, null);
  const ids = async () => ((await zwave('Nodes')) as { id: string }[]).map(({ id }) => id);
  const before = await ids();
  // The home starts with nodes 1 to 5. Excluding takes 5 away, and the next must be 6: a second 5
  // would be among the ids from before, and the filter would find nothing.
  await zwave('Exclude');
  await zwave('Include');
  expect((await ids()).filter((id) => !before.includes(id))).toHaveLength(1);
});

it('run times that a request leaves out stay as they are', async () => {
  const { address: adr } = home.gateways.home.devices.find(({ about }) => about.data === 'ip_blind')!.about;
  // Only up is sent, so down must still have the value it had before.
  await ask('setHMConfig', { adr, data: { runtime: { up: 25_000 } } });
  expect(await ask('getHMConfig', { adr })).toEqual({ runtime: { up: 25_000, down: 21_500 } });
});
