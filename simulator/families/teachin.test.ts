/** What simulated devices tell of themselves when they are taught in, and what goes when they are deleted. */
import { beforeEach, expect, it } from 'vitest';
import type { Values } from '../gateway/gateway';
import { createHome, type Home } from '../home';
import { labelOf } from './homematic';

let home: Home;
beforeEach(() => {
  home = createHome({ patience: 0 });
});
const ask = (name: string, values: object): Promise<unknown> =>
  home.gateways.home.carryOut('/cmd', 'POST', { XC_FNC: name, ...values }, null);

it('a sender that is deleted takes its channels along, and can be taught in again', async () => {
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
  const [, sgtin = '', key] = /SG(.{24})DLK(.+)/.exec(qrkey)!;
  const typed = { key, sgtin: sgtin.match(/.{4}/g)!.join('-') };
  const [device] = (await ask('LearnSC', { type: 'HmIP', ...typed })) as Values[];
  expect(device!.data).toBe(kind);
});
