/*
 * Runs both alarms against a simulated home: the older one, which is a task or a set of functions
 * on the gateway, and the newer one, which consists of the rules 9996 to 9999. Each test starts
 * with a new home, a new host and a freshly saved configuration, then calls the handlers as the
 * app does and compares their answers with what the simulated gateway holds afterwards. Many tests
 * change the simulator directly, to lose a request, to refuse one or to act as another phone. The
 * last ones, outside both groups, check what prepareAlarm writes, removes and switches.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { createHome, type Home } from '../../../../simulator/home';
import type { GatewayKey } from '../../../../simulator/household';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { reply } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { MRemoteHandler } from '../../core/modes';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { storage } from '../../core/storage';
import { MGateway } from '../gateway';
import { pass } from '../testing';
import { type AlarmOptions, type AlarmRule, MKxAlarmHandler, MKxAlarmHandler2, prepareAlarm } from '.';

let home: Home;
let host: TestHost;
beforeEach(() => {
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
});
afterEach(() => host.close());

/**
 * Looks the record up anew on each call, so it shows what SystemData holds at that moment. The key
 * must belong to a configured gateway: for a deleted one the result is undefined in spite of the
 * type.
 */
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;

describe('the older alarm', () => {
  type Name = 'getState' | 'setPin' | 'setDelay' | 'setActive' | 'getIcon';
  /** The result, or the failure under that name; each operation answers exactly once. */
  async function run(key: GatewayKey, name: Name, options: Partial<AlarmOptions> = {}): Promise<unknown> {
    const [success, failure] = [vi.fn(), vi.fn()];
    MGateway.getAlarmHandler(record(key))[name]({ gw: record(key), success, failure, ...options });
    // Waits until the two callbacks together have been called once, so it doesn't matter here
    // which of them answers.
    await vi.waitFor(() => expect(success.mock.calls.length + failure.mock.calls.length).toBe(1));
    // A success without a value gives undefined, because then neither side of the expression has
    // anything. That is how the case with nothing in the reply below is told from a refusal, which
    // gives an object with failure in it.
    return success.mock.calls[0]?.[0] ?? (failure.mock.calls[0] && { failure: failure.mock.calls[0][0] });
  }
  // Resolves on failure as well, so a test has to look at the gateway or its record to learn
  // whether the task was created.
  const create = (): Promise<unknown> =>
    new Promise((success) =>
      new MKxAlarmHandler().createAlarmTaskIfMissing({ gw: record('cellar'), success, failure: success }),
    );

  it('is a task that is created with the default PIN and told its delay when it is armed', async () => {
    expect(await run('cellar', 'getState')).toEqual({ failure: 'no alarm task' });
    await create();
    // The second call must find the task of the first: the list below holds a single one.
    await create();
    expect(record('cellar').info.tasks).toEqual([{ id: 'FF', name: 'Alarmtask' }]);
    expect(home.gateways.cellar.alarm.pin).toBe('4861');
    // The delay is written in hexadecimal: 1E is 1 * 16 + 14 = 30, the number that getState gives
    // further down.
    await run('cellar', 'setDelay', { delay: '1E' });

    const answer = vi.spyOn(home.gateways.cellar, 'answer');
    expect(await run('cellar', 'setActive', { pin: '1234', active: true })).toEqual({ failure: { msg: 'pin error' } });
    expect(await run('cellar', 'setActive', { pin: '4861', active: true })).toEqual({});
    // The spy counts from the attempt with the wrong PIN, which is call 0. Call 1 is therefore the
    // arming that succeeds, and it has to carry the delay set before.
    expect(JSON.parse(answer.mock.calls[1]![0].body)).toMatchObject({ active: '1', delay: '1E' });
    expect(await run('cellar', 'getState')).toMatchObject({ active: true, delay: 30 });
    expect(await run('cellar', 'getIcon')).toContain('dashboard/alarm_active.png');
    expect(await run('cellar', 'setPin', { pin: '4861', newPin: '2222' })).toEqual({});
    expect(await run('cellar', 'setActive', { pin: '2222', active: false })).toEqual({});
    // Only arming tells the delay; the last request, which disarms, must be without it.
    expect(JSON.parse(answer.mock.calls.at(-1)![0].body)).not.toHaveProperty('delay');
  });

  // The two cases lose different things. AddGroup is carried out and only its answer is lost, so
  // the group already exists when the handler goes on; SetSV never reaches the gateway. In both
  // the PIN must be set in the end.
  it.each(['AddGroup', 'SetSV'])('has its PIN also when “%s” got lost once', async (name) => {
    const { cellar } = home.gateways;
    const answer = cellar.answer.bind(cellar);
    const spy = vi.spyOn(cellar, 'answer').mockImplementation(async (request) => {
      if (!request.body.includes(name)) return answer(request);
      // Restored before the failure, so that only the first matching request is lost and the next
      // one reaches the real gateway.
      spy.mockRestore();
      if (name === 'AddGroup') await answer(request);
      throw new Error('lost');
    });
    await create();
    expect(cellar.alarm.pin).toBe('4861');
  });

  it('is a set of functions on the K2+', async () => {
    expect(await run('workshop', 'setPin', { pin: '4861', newPin: '1111' })).toEqual({});
    expect(await run('workshop', 'setActive', { pin: '1112', active: true })).toMatchObject({
      failure: { code: '010000' },
    });
    await run('workshop', 'setActive', { pin: '1111', active: true });
    expect(await run('workshop', 'getState')).toMatchObject({ active: true });
  });

  it.each([
    ['a code', { code: '01000C' }, { failure: { code: '01000C' } }],
    ['an error', { error: { code: '01000C' } }, { failure: { code: '01000C' } }],
    ['nothing', undefined, undefined],
  ])('is armed unless the gateway refuses: %s in the reply', async (_case, reply, outcome) => {
    // Stands in for the gateway and reports no transport error, so the outcome depends on the
    // reply alone. A code is found both at the top of the reply and inside its error; a reply of
    // undefined counts as armed.
    const gateway = {
      _executeRequest: (_name: string, _params: unknown, _options: unknown, done: (...answer: unknown[]) => void) =>
        done(null, reply),
    };
    vi.spyOn(MGateway, 'getUXA').mockReturnValue(gateway as never);
    expect(await run('cellar', 'setActive', { pin: '1', active: true })).toEqual(outcome);
    vi.restoreAllMocks();
  });
});

describe('the alarm rules', () => {
  const sensor = (...ids: string[]) => ({ state: { devices: ids.map((id) => ({ device: { id } })) } });
  // The simulated gateway's own rules, keyed by the id as a string. Changing an entry changes the
  // gateway without the app taking part.
  const rules = () => home.gateways.home.records.rle as Map<string, AlarmRule>;
  const primary = () => MGateway.getUXA(record('home'))!;
  const smartGuard = {
    name: 'Window',
    info: { sys: 'uxa', type: 'ENOCEAN', data: 'SmartGuard2', sid: '77', address: 'A' },
  };

  it('are armed with the PIN, the pre-alarm only where something can give it', async () => {
    await prepareAlarm(record('home'));
    // Resolves with the first argument of the callback: null when all went well, otherwise the ids
    // of the rules that failed.
    const switched = (pin: string, on = true): Promise<unknown> =>
      new Promise((resolve) => MKxAlarmHandler2.activateAlarm(primary(), on, pin, 'absence', resolve));
    const state = (): Promise<unknown> =>
      new Promise((resolve) =>
        MKxAlarmHandler2.getAlarmState(record('home'), (_errors, found) => resolve(found), true),
      );
    expect(await switched('4861')).toBeNull();
    expect(await state()).toEqual({
      presence: { prealarm: false, alarm: false },
      absence: { prealarm: false, alarm: true },
    });
    expect(MKxAlarmHandler2.alarmIsActivated).toBe(true);
    // Copied, so that nothing done to the stored device can alter the constant that a later test
    // uses as well.
    SystemData.addDevice(structuredClone(smartGuard));
    // The wrong PIN makes each attempted rule fail, so the list shows which were tried. With the
    // SmartGuard2 in the home the pre-alarm 9998 has joined the alarm 9999.
    expect(await switched('0000')).toEqual([9999, 9998]);
  });

  it.each([
    ['armed', 'the request'],
    ['armed', 'its answer'],
    ['disarmed', 'the request'],
    ['disarmed', 'its answer'],
  ])('are soon %s, and only once, when %s gets lost', async (word, lost) => {
    const on = word === 'armed';
    await prepareAlarm(record('home'));
    // Starts from the opposite state, so that the rule really has to be switched.
    rules().get('9999')!.active = on ? '0' : '1';
    const { home: gateway } = home.gateways;
    const answer = gateway.answer.bind(gateway);
    const carriedOut = vi.spyOn(gateway.automation, 'switchRule');
    const spy = vi.spyOn(gateway, 'answer').mockImplementation(async (request) => {
      if (!request.body.includes('activate')) return answer(request);
      spy.mockRestore();
      // Here the rule has already been switched when the answer gets lost. The handler has to
      // notice that, or the count at the end would be two.
      if (lost === 'its answer') await answer(request);
      // A promise that never settles: the handler hears neither an answer nor an error, and only
      // its own time limit can take it further.
      return new Promise(() => {});
    });
    // Faked only now, so that prepareAlarm above runs in real time. Timers not named here stay
    // real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    const told = vi.fn();
    void MKxAlarmHandler2.activateAlarm(primary(), on, '4861', 'absence', told);
    await pass(4000);
    vi.useRealTimers();
    expect(told).toHaveBeenCalledWith(null, true, []);
    // Counts the alarm rule alone; other rules may be switched without changing the result.
    expect(carriedOut.mock.calls.filter(([id]) => id === '9999')).toHaveLength(1);
  });

  const read = (): Promise<unknown> =>
    new Promise((resolve) => MKxAlarmHandler2.getAlarmState(record('home'), (...answer) => resolve(answer)));

  it('tell a gateway that does not answer, which may still be armed', async () => {
    await prepareAlarm(record('home'));
    rules().get('9998')!.active = '1';
    // This reading tells the app that a rule is armed. Once the gateway is gone, alarmIsActivated
    // can rest only on it, although the state given then says false for both.
    await read();
    home.removeHost('10.23.42.20');
    expect(await read()).toEqual([{ '10.23.42.20': true }, { presence: false, absence: false }]);
    expect(MKxAlarmHandler2.alarmIsActivated).toBe(true);
    // Broken for good: the home's other gateways can be deleted too.
    SystemData.deleteGateways(({ index }) => index === record('home').index);
    expect(MKxAlarmHandler2.alarmIsActivated).toBe(false);
  });

  it('disarm a pre-alarm too that another phone has armed', async () => {
    await prepareAlarm(record('home'));
    // Set on the gateway itself, as another phone would have done. This home has nothing that
    // gives a pre-alarm, so arming would leave 9998 out; disarming must not.
    for (const id of ['9998', '9999']) rules().get(id)!.active = '1';
    await read();
    await new Promise((resolve) => MKxAlarmHandler2.activateAlarm(primary(), false, '4861', 'absence', resolve));
    expect(['9998', '9999'].map((id) => rules().get(id)!.active)).toEqual(['0', '0']);
  });

  const update = (add: boolean, type: 'alarm' | 'alarmactivation', removed?: DeviceRecord): Promise<boolean> =>
    new Promise((resolve) => MKxAlarmHandler2.updateAlarmRules(primary(), add, resolve, type, removed));

  it('get the pre-alarm into their keys once, and out again', async () => {
    const key = { type: 'alarmactivation', actions: [{ rule: 9999, command: 'activate' }] } as AlarmRule;
    rules().set('20', key);
    await update(true, 'alarmactivation');
    await update(true, 'alarmactivation');
    // Added twice but present once, and placed before the alarm's own action.
    expect(rules().get('20')!.actions).toEqual([{ rule: 9998, command: 'activate' }, ...key.actions!]);
    await update(false, 'alarmactivation');
    expect(rules().get('20')).toEqual(key);
    home.gateways.home.isLocked = true;
    expect(await update(true, 'alarmactivation')).toBe(true);
  });

  it('lose a deleted sensor everywhere, but none that has its id on another gateway', async () => {
    // An entry without a gateway belongs to the one that holds the rule. The other has the same id
    // on gateway 2 and must survive; in sensorThere that number is a string inside the device.
    const [mine, other] = [{ value: { id: '77' } }, { value: { id: '77' }, gateway: 2 }];
    const sensorThere = { state: { devices: [{ device: { id: '77', gateway: '2' } }] } };
    const rule = {
      type: 'alarm',
      trigger: [sensor('77'), sensor('78'), sensorThere, sensor('77', '79')],
      actions: [mine, other],
      onactivation: [{ delay: 0 }, mine, mine, { delay: 5 }],
    };
    rules().set('9997', rule as unknown as AlarmRule);
    await update(false, 'alarm', { index: 1, ...smartGuard });
    // A trigger with no other sensor goes entirely, while the one with 77 and 79 keeps 79. In
    // onactivation the two neighbouring entries leave one empty record behind, so the delays of 0
    // and 5 stay separate steps.
    expect(rules().get('9997')).toEqual({
      type: 'alarm',
      trigger: [sensor('78'), sensorThere, sensor('79')],
      actions: [other],
      onactivation: [{ delay: 0 }, {}, { delay: 5 }],
    });
  });
});

/**
 * All four rule ids are taken, but without a type they can't be recognised as alarm rules.
 */
const untyped = Object.fromEntries([9996, 9997, 9998, 9999].map((id) => [id, { name: 'Mine' }]));
it.each([
  ['has not told which it has', ''],
  ['answers without saying what', '{}'],
  ['has some without their type', JSON.stringify({ XC_SUC: untyped })],
])('writes no alarm rules onto a gateway that %s', async (_name, told) => {
  const written = vi.fn();
  // Answers every request with the same text, whatever was asked, and notes each attempt to write
  // data. While it is unclear which rules exist, writing could replace some of the user's.
  home.addHost('10.23.42.20', ({ method, path }) => {
    if (method === 'POST' && path.startsWith('/data/')) written();
    return reply(told, 'application/json');
  });
  await prepareAlarm(record('home'));
  expect(written).not.toHaveBeenCalled();
});

it.each([
  ['an empty task of the older alarm', {}, []],
  ['none that starts something', { actionids: '0102' }, ['FF']],
])('removes %s', async (_name, content, left) => {
  const gateway = home.gateways.home;
  Object.assign(gateway, { alarm: { pin: '4861' }, tasks: [{ sys: 'ACTION', id: 'FF' }] });
  // The case's content comes last and so replaces the empty actionids. The ACTION task has the id
  // FF too, which is why the check below looks at tasks of the kind GROUP only.
  gateway.tasks.push({ sys: 'GROUP', id: 'FF', active: '0', triggerids: '', actionids: '', ...content });
  await prepareAlarm(record('home'));
  expect(gateway.tasks.filter(({ sys }) => sys === 'GROUP').map(({ id }) => id)).toEqual(left);
});

it.each([true, false])('goes by the cloud after a failure only with access to it: %s', async (hasAccess) => {
  // Replaced by a function that does nothing: the test counts the switch to the cloud without
  // making it.
  const switched = vi.spyOn(MRemoteHandler, 'toggleRemote').mockImplementation(() => {});
  storage.setItem('auto_use_cloud_access', true);
  record('home').info._cloudAccessActive = hasAccess;
  home.removeHost(record('home').info.ip!);
  await prepareAlarm(record('home'));
  expect(switched).toHaveBeenCalledTimes(hasAccess ? 1 : 0);
  storage.removeItem('auto_use_cloud_access');
  switched.mockRestore();
});
