/*
 * Feeds literal replies to the readers and checks what is kept, what is dropped and what is
 * refused. The tables call contentOf, refusalIn and answerIn directly; later tests reach them
 * through a GatewayConnection with a mocked fetch, or go through Actions with a small object as
 * the gateway. An odd entry is left out of its list or held for later, while a reply that can't be
 * taken for what was asked throws OddAnswer. The global fetch is shared, so the tests that mock it
 * put it back at their end.
 */
import { expect, it, vi } from 'vitest';
import type { Done, GatewayObject } from '../../script/core/gateway';
import { OddAnswer } from '../../script/core/readers';
import type { GatewayRecord } from '../../script/core/records';
import { GatewayConnection } from './connection';
import { Actions, ruleIn } from './records';
import { answerIn, contentOf, refusalIn } from './replies';
import { decodeStates } from './wire';

// In the second row for "/api/rules" the entries get the ids 0, 1 and 7: the first two by their
// place, the last by its own id. Entry 0 is null and drops out. toEqual counts a field that is
// undefined as absent, so the null sid of "/info" needs no mention in what is expected.
it.each<[string, unknown, unknown]>([
  ['/info', { sid: null, server: { a: 1 }, sn: 12, locked: 'true' }, { sn: '12', locked: true }],
  ['/api/rules', { 1: null, 2: { name: 'A' }, 3: 5 }, { 2: { name: 'A' } }],
  ['/api/rules', [null, { name: 'A' }, { id: 7 }], { 1: { name: 'A' }, 7: { id: 7 } }],
  ['getStates', [null, 5, { adr: 'A' }], [{ adr: 'A' }]],
  ['getStates', { 4: { adr: 'A' }, 5: null }, [{ adr: 'A' }]],
  ['GetTask', [{ id: 5, isAlarmTask: 'false' }], [{ id: 5, isAlarmTask: false }]],
  ['GetUSBDevices', [null, { type: 'zwave' }], [{ type: 'zwave' }]],
  ['ruleStates', { 9997: { active: '1' }, 9999: false }, { 9997: { active: true }, 9999: { active: false } }],
  ['readStates', { state: 21.5, level: 'NaN', mode: null, error: { code: 5 } }, { state: 21.5, level: '?' }],
  ['readStates', { smoke: 'undefined' }, { smoke: '?' }],
  ['SendSC', null, undefined],
  ['/file/config/a.json', { sid: null }, { sid: null }],
])('what %s tells is read without what is odd in it', (target, told, expected) => {
  expect(contentOf(target, null, { XC_SUC: told })).toEqual(expected);
  // The name in XC_FNC goes before the target, so a request to "/cmd" must be read just like the
  // direct one.
  expect(contentOf('/cmd', { XC_FNC: target }, { XC_SUC: told })).toEqual(expected);
});

it('knows the words for an unknown state in the text of a radio device too', () => {
  expect(decodeStates('temp=NaN;water=undefined;hum=45')).toEqual({ temp: '?', water: '?', hum: 45 });
});

it('refuses a text of some megabytes in the place of a record before it looks at each letter', () => {
  const begun = performance.now();
  expect(() => contentOf('/info', null, { XC_SUC: 'x'.repeat(5_000_000) })).toThrow(OddAnswer);
  // The error alone would not prove it: a reader that first walked through all five million
  // letters could throw the same one, only later.
  expect(performance.now() - begun).toBeLessThan(300);
});

const PIN = { code: '000003', msg: 'wrong pin' };
// Outside XC_ERR, a code counts only with six hexadecimal digits that begin with 00 or 01 and are
// not all zeros. The twelve digits of the infrared code and "000000" fail that, so refusalIn gives
// null and the code is undefined.
it.each<[string, unknown, string | undefined]>([
  ['its own place', { XC_ERR: PIN }, '000003'],
  ['the reply', PIN, '000003'],
  ['the reply\u2019s error', { error: PIN }, '000003'],
  ['the answer', { XC_SUC: PIN }, '000003'],
  ['the answer\u2019s error', { XC_SUC: { error: PIN } }, '000003'],
  ['no place, but an infrared code is told', { XC_SUC: { code: '26005C0000A1' } }, undefined],
  ['no place, as all went well', { code: '000000' }, undefined],
])('a refusal whose code stands in %s', (_place, told, code) => {
  expect(refusalIn(told)?.code).toBe(code);
});

// The last column is either what must be thrown, a class or a pattern for the message, or the
// value that is read. The 404 with a reason but no code first gets "000001" from refusalIn, which
// answerIn then turns into "000101" because of the status.
it.each<[string, number, string, unknown]>([
  ['POST SendSC', 200, '', null],
  ['GET /info', 200, '', OddAnswer],
  ['POST GetAll', 200, '', OddAnswer],
  ['POST /pwd', 400, JSON.stringify(PIN), { XC_ERR: PIN }],
  ['GET /info', 404, '<h1>Not found</h1>', /status 404/],
  ['GET /api/rules', 404, '{"XC_ERR":{"msg":"none"}}', { XC_ERR: { code: '000101', msg: 'none' } }],
  ['GET /api/rules', 200, `{"XC_SUC":${'['.repeat(5000)}${']'.repeat(5000)}}`, OddAnswer],
  ['GET /file/config.json', 200, '<h1>Login</h1>', undefined],
  ['GET /file/config.json', 200, '{"type":"prim', undefined],
  ['GET /file/config.json', 200, '"{\\"type\\":\\"primary\\"}"', { type: 'primary' }],
  ['GET /file/config.json', 200, '{"XC_SUC":"{\\"type\\":\\"primary\\"}"}', { type: 'primary' }],
])('%s, answered with status %i and %.60s', (asked, status, text, expected) => {
  const read = () => answerIn({ status, text }, asked);
  if (expected === OddAnswer || expected instanceof RegExp) expect(read).toThrow(expected as RegExp);
  else expect(read()).toEqual(expected);
});

it('a list that is filled or looks like one needs no envelope, and only a clear no is a disarmed alarm', () => {
  // Without XC_SUC, a list must be an array or have at least one entry after reading. So this
  // record and the bare [] pass, but {} doesn't.
  expect(contentOf('/api/rules', null, { 1: { name: 'A' } })).toEqual({ 1: { name: 'A' } });
  expect(contentOf('getStates', null, [])).toEqual([]);
  expect(() => contentOf('/api/rules', null, {})).toThrow(OddAnswer);
  const armed = (active: unknown) => contentOf('/cmd', { XC_FNC: 'GetAlarmInfo' }, { XC_SUC: { active } })?.active;
  expect(['1', 'true', true, 'on', '0', 'false', false, 0].map(armed)).toEqual([
    ...[true, true, true, true],
    ...[false, false, false, false],
  ]);
  expect(() => armed(undefined)).toThrow(OddAnswer);
  // Rule 9999 could be read, but 9997 doesn't tell its state, and that fails the whole reply.
  expect(() => contentOf('ruleStates', null, { XC_SUC: { 9997: {}, 9999: { active: 0 } } })).toThrow(OddAnswer);
});

it('takes nothing for no list, and any refusal for one', () => {
  expect(() => contentOf('/api/rules', null, { XC_SUC: null })).toThrow(OddAnswer);
  expect(refusalIn({ XC_ERR: 'busy' })).toEqual({ code: '000001', msg: 'busy' });
  expect(refusalIn({ XC_ERR: null })).toEqual({ code: '000001', msg: '' });
  // The null counts as a refusal only where XC_SUC is absent, as in the line above.
  expect(refusalIn({ XC_SUC: 'done', XC_ERR: null })).toBeNull();
});

it('reads a rule of another writer without the fields that can not be what they say', () => {
  // Fields that the reader doesn't know, such as "later", must come through untouched, even with a
  // null inside.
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
  // Odd triggers keep their place, wrapped in _held. The days, actions and periods are expected to
  // be undefined, which toEqual takes as equal to their absence here.
  const read = { name: undefined, trigger: [{ _held: null }, { _held: 5 }], onactivation: [{}, { id: '1' }] };
  expect(ruleIn({ ...fine, ...odd })).toEqual({ ...fine, ...read });
});

it('asks the cloud for the gateway alone, whatever that calls itself', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('nobody'));
  const gateway = new GatewayConnection({ sid: '../../service/x?y=' });
  gateway.setRemoteUrl('https://cloud.sim/rapi/live/');
  gateway.setCloudAccess(true);
  // The fetch is rejected, so this waits for the callback whatever its outcome; only the address
  // that was asked for matters.
  await new Promise<void>((answered) => gateway._executeRequest('/info', null, null, () => answered()));
  // The slashes and the question mark are encoded, so the whole sid stays one step of the path.
  expect(fetched.mock.calls[0]?.[0]).toBe('https://cloud.sim/rapi/live/..%2F..%2Fservice%2Fx%3Fy%3D/info');
  fetched.mockRestore();
});

it('a gateway that has never begun a list of devices has none', async () => {
  const refusal = JSON.stringify({ XC_ERR: { code: '000001', msg: 'failed to open file' } });
  // A response's body can be read only once, so each call gets a new one.
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(refusal));
  const ask = (params: object | null) =>
    new Promise((told) =>
      new GatewayConnection({ ip: '10.0.0.5' })._executeRequest('getStates', params as null, null, (error, list) =>
        told(error?.code ?? list),
      ),
    );
  // Both requests get the same refusal. Without an adr it means an empty list; with one it stays
  // an error, as a certain device was asked for.
  expect([await ask({ config: 1 }), await ask({ adr: 'A1' })]).toEqual([[], '000001']);
  fetched.mockRestore();
});

it('goes on with the password that the user gives while an editor is open', () => {
  const info = { ip: '10.0.0.5', at: 'OLD' } as GatewayRecord['info'];
  const gateway = new GatewayConnection(info);
  gateway._gateway = { index: 1, name: 'Home', info };
  expect(gateway._at).toBe('OLD');
  // The connection holds this same object, so the new value must show without another call to it.
  info.at = 'NEW';
  expect(gateway._at).toBe('NEW');
});

it('reads a scene with what is no action, and stores that as it was', () => {
  const told = { 3: [null, { delay: 1000 }, 'x'], 4: {} };
  // Skips the first three arguments and answers at once through the fourth, the callback.
  const gateway = { _executeRequest: (...[, , , done]: unknown[]) => (done as Done)(null, told) };
  const read = vi.fn();
  new Actions().getActionsByGw(gateway as GatewayObject, read);
  expect(read).toHaveBeenCalledWith(null, { 3: [{ _held: null }, { delay: 1000 }, { _held: 'x' }], 4: {} });
  const stored = vi.fn();
  // Hands the entries back just as they were read, with their _held wrappers, which save must take
  // off again before it sends them.
  new Actions().save(3, { _executeRequest: stored } as unknown as GatewayObject, read.mock.calls[0]![1][3], () => {});
  expect(stored.mock.calls[0]![1]).toEqual(told[3]);
});
