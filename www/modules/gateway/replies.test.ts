import { expect, it } from 'vitest';
import { ruleIn } from './records';
import { contentOf, refusalIn } from './replies';

it.each<[string, unknown, unknown]>([
  ['/info', { sid: null, server: { a: 1 }, sn: 12, locked: true }, { sn: '12', locked: true }],
  ['/api/rules', { 1: null, 2: { name: 'A' }, 3: 5 }, { 2: { name: 'A' } }],
  ['getStates', [null, 5, { adr: 'A' }], [{ adr: 'A' }]],
  ['SendSC', null, undefined],
  ['/file/config/a.json', { sid: null }, { sid: null }],
])('what %s tells is read without what is odd in it', (target, told, expected) => {
  expect(contentOf(target, null, { XC_SUC: told })).toEqual(expected);
  expect(contentOf('/cmd', { XC_FNC: target }, { XC_SUC: told })).toEqual(expected);
});

it('takes nothing for no list, and any refusal for one', () => {
  expect(() => contentOf('/api/rules', null, { XC_SUC: null })).toThrow('empty reply');
  expect(refusalIn({ XC_ERR: 'busy' })).toEqual({ code: '000001', msg: 'busy' });
});

it('reads a rule of another writer without the fields that can not be what they say', () => {
  const fine = { name: 'A', start: '2031-01-01', end: null, trigger: [{ time: '12:00' }], later: { kept: [null] } };
  expect(ruleIn(fine)).toEqual(fine);
  expect(ruleIn({ ...fine, name: 7, days: null, trigger: [null, 5], actions: 'on', periods: {} })).toEqual({
    ...fine,
    name: undefined,
    trigger: [],
  });
});
