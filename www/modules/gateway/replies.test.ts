import { expect, it, vi } from 'vitest';
import type { Done, GatewayObject } from '../../script/core/gateway';
import { OddAnswer } from '../../script/core/readers';
import { GatewayConnection } from './connection';
import { Actions, ruleIn } from './records';
import { contentOf, refusalIn } from './replies';
import { decodeStates } from './wire';

it.each<[string, unknown, unknown]>([
  ['/info', { sid: null, server: { a: 1 }, sn: 12, locked: true }, { sn: '12', locked: true }],
  ['/api/rules', { 1: null, 2: { name: 'A' }, 3: 5 }, { 2: { name: 'A' } }],
  ['getStates', [null, 5, { adr: 'A' }], [{ adr: 'A' }]],
  ['readStates', { state: 21.5, level: 'NaN', mode: null, error: { code: 5 } }, { state: 21.5, level: '?' }],
  ['SendSC', null, undefined],
  ['/file/config/a.json', { sid: null }, { sid: null }],
])('what %s tells is read without what is odd in it', (target, told, expected) => {
  expect(contentOf(target, null, { XC_SUC: told })).toEqual(expected);
  expect(contentOf('/cmd', { XC_FNC: target }, { XC_SUC: told })).toEqual(expected);
});

it('knows "NaN" for an unknown state in the text of a radio device too', () => {
  expect(decodeStates('temp=NaN;hum=45')).toEqual({ temp: '?', hum: 45 });
});

it('takes nothing for no list, and any refusal for one', () => {
  expect(() => contentOf('/api/rules', null, { XC_SUC: null })).toThrow(OddAnswer);
  expect(refusalIn({ XC_ERR: 'busy' })).toEqual({ code: '000001', msg: 'busy' });
  expect(refusalIn({ XC_ERR: null })).toEqual({ code: '000001', msg: '' });
  expect(refusalIn({ XC_SUC: 'done', XC_ERR: null })).toBeNull();
});

it('reads a rule of another writer without the fields that can not be what they say', () => {
  const fine = { name: 'A', start: '2031-01-01', end: null, trigger: [{ time: '12:00' }], later: { kept: [null] } };
  expect(ruleIn(fine)).toEqual(fine);
  const odd = {
    name: 7,
    days: null,
    trigger: [null, 5],
    actions: 'on',
    periods: {},
    onactivation: [null, { id: '1' }],
  };
  const read = { name: undefined, trigger: [{ _held: null }, { _held: 5 }], onactivation: [{}, { id: '1' }] };
  expect(ruleIn({ ...fine, ...odd })).toEqual({ ...fine, ...read });
});

it('asks the cloud for the gateway alone, whatever that calls itself', () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('nobody'));
  const gateway = new GatewayConnection({ sid: '../../service/x?y=' });
  gateway.setRemoteUrl('https://cloud.sim/rapi/live/');
  gateway.setCloudAccess(true);
  gateway._executeRequest('/info', null, null, () => {});
  expect(fetched.mock.calls[0]?.[0]).toBe('https://cloud.sim/rapi/live/..%2F..%2Fservice%2Fx%3Fy%3D/info');
  fetched.mockRestore();
});

it('reads a scene with what is no action, and stores that as it was', () => {
  const told = { 3: [null, { delay: 1000 }, 'x'], 4: {} };
  const gateway = { _executeRequest: (...[, , , done]: unknown[]) => (done as Done)(null, told) };
  const read = vi.fn();
  new Actions().getActionsByGw(gateway as GatewayObject, read);
  expect(read).toHaveBeenCalledWith(null, { 3: [{ _held: null }, { delay: 1000 }, { _held: 'x' }], 4: {} });
  const stored = vi.fn();
  new Actions().save(3, { _executeRequest: stored } as unknown as GatewayObject, read.mock.calls[0]![1][3], () => {});
  expect(stored.mock.calls[0]![1]).toEqual(told[3]);
});
