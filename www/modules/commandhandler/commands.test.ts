/*
 * Drives the command handler against a gateway made up here and checks in which order commands
 * leave, which are dropped, repeated or failed, and how reads of states fare beside them. The
 * gateway puts what it is given into `sent` together with the callback for its answer, so a test
 * chooses when, and in which order, answers come; `told` holds what callers have heard. Time is
 * faked, so waits pass only when a test moves the clock. Later blocks give the gateway answers to
 * reads and to questions about groups as well.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Done, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import type { DeviceCommand, DeviceRecord, StateMap } from '../../script/core/records';
import { SystemData } from '../systemdata';
import { CommandHandler, mayRepeat } from '.';

let device: DeviceRecord;
/**
 * In the order of sending, so `sent[1]` is the second command that went out, whichever is answered
 * first.
 */
let sent: { value: string; answer: Done }[];
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  SystemData.reset();
  const info = { sys: 'uxa', type: 'HU', data: 'blind', address: '1', gateway: 1 };
  device = SystemData.addDevice({ name: 'Blind', info }) as DeviceRecord;
  sent = [];
  told = [];
  // Nothing is answered by itself: a command stays under way until the test calls its `answer`.
  CommandHandler.gatewayOf = () =>
    ({
      executeCommandCravlon: (_info: unknown, { value }: DeviceCommand, answer: Done) =>
        void sent.push({ value, answer }),
    }) as never;
});
afterEach(() => vi.useRealTimers());

/**
 * A command that no finger gave, such as one from a scene. `then` runs inside the callback, so
 * what it gives is queued before the handler turns to the next waiting command.
 */
const give = (value: string, then?: () => void, ext?: number): void =>
  CommandHandler.execute(device.index, { value, ext }, false, (error) => {
    told.push(`${value} ${error ? 'failed' : 'done'}`);
    then?.();
  });
/** By a finger. */
const wish = (value: string, ext?: number): void =>
  CommandHandler.execute(device.index, { value, ext }, false, () => told.push(`${value} ${ext ?? ''}`.trim()), true);
const values = (): string[] => sent.map(({ value }) => value);

describe('the commands of one device', () => {
  // A refusal ends just the one command. Its callback gives "dimTo", which goes ahead of "off"
  // although "off" has waited longer.
  it('go out one after another, each followed by what it entails', () => {
    give('on', () => give('dimTo'));
    give('off');
    expect(values()).toEqual(['on']);
    sent[0]!.answer(gatewayError('000001', 'refused'));
    expect(values()).toEqual(['on', 'dimTo']);
    sent[1]!.answer(null);
    sent[2]!.answer(null);
    expect(values()).toEqual(['on', 'dimTo', 'off']);
    expect(told).toEqual(['on failed', 'dimTo done', 'off done']);
  });

  // A refused connection means that the waiting commands would fare no better, so they fail
  // without being sent. The queue is empty afterwards, and the next command goes out at once.
  it('fail together when nobody is at the other end, and the next one is tried', () => {
    for (const value of ['moveUp', 'moveDown', 'stepDown']) give(value);
    sent[0]!.answer(gatewayError(NO_ANSWER, 'connect ECONNREFUSED 10.0.0.1:80'));
    expect(told).toEqual(['moveUp failed', 'moveDown failed', 'stepDown failed']);
    give('moveUp');
    expect(values()).toEqual(['moveUp', 'moveUp']);
  });

  it('are not carried out in the morning when the phone has slept since', () => {
    give('on', () => give('dimTo'));
    give('off');
    // Moves the clock without firing timers, as when a phone sleeps. The wish after it goes out
    // although "on" is still unanswered, while what waited from the evening, and what "on"
    // entails, fails unsent.
    vi.setSystemTime(Date.now() + 8 * 3_600_000);
    wish('stepDown');
    sent[0]!.answer(gatewayError(NO_ANSWER, 'timeout'));
    expect(told).toEqual(['on failed', 'dimTo failed', 'off failed']);
    expect(values()).toEqual(['on', 'stepDown']);
  });

  // The second command has overtaken "moveDown", which then succeeds last and may have undone it.
  // "moveUp" was reported as failed and isn't tried again; "stop" is sent once more in spite of
  // its failure.
  it.each([
    ['moveUp', ['moveDown', 'moveUp']],
    ['stop', ['moveDown', 'stop', 'stop']],
  ])('"%s" has failed when it was told so; only a "stop" goes out again', (value, expected) => {
    give('moveDown');
    give(value);
    vi.advanceTimersByTime(4000);
    sent[1]!.answer(gatewayError('000001', 'status 503'));
    sent[0]!.answer(null);
    expect(values()).toEqual(expected);
  });

  // "moveUp" names where to go and overtakes after 4000 ms, not at 3999. "stepDown" counts from
  // where the blind is, so it waits until the answer to "moveDown" is there or has timed out. It
  // is still unanswered at the end and therefore missing in `told`.
  it('go on when only an answer is lost: soon where they say where to go, after the time-out where they are steps', () => {
    for (const value of ['moveDown', 'moveUp', 'stepDown']) give(value);
    vi.advanceTimersByTime(3999);
    expect(values()).toEqual(['moveDown']);
    vi.advanceTimersByTime(1);
    expect(values()).toEqual(['moveDown', 'moveUp']);
    sent[1]!.answer(null);
    sent[0]!.answer(gatewayError(NO_ANSWER, 'timeout'));
    expect(values()).toEqual(['moveDown', 'moveUp', 'stepDown']);
    expect(told).toEqual(['moveUp done', 'moveDown failed']);
  });

  // Both answers are good, but the gateway may have carried out "moveUp" first and "moveDown"
  // last. Sending "moveUp" a third time makes the newer command the final one. "unlock" doesn't
  // overtake "stepUp" even after nine seconds.
  it('go out once more when they may have overtaken the one before, unless that would do it twice', () => {
    give('moveDown');
    give('moveUp');
    vi.advanceTimersByTime(4000);
    sent[1]!.answer(null);
    sent[0]!.answer(null);
    sent[2]!.answer(null);
    expect(values()).toEqual(['moveDown', 'moveUp', 'moveUp']);
    give('stepUp');
    give('unlock');
    vi.advanceTimersByTime(9000);
    expect(values().slice(3)).toEqual(['stepUp']);
  });

  // While "on" is under way, "dimTo 20" and "off" are replaced by "dimTo 60". The step and the
  // scene's dimming to 30 keep their places, so the two "dimTo" sent are 30 and 60. Callers of
  // replaced wishes are told only when the last wish has ended, just before its own caller.
  it('give way to a newer wish, but for steps and what a scene sends', () => {
    wish('on');
    wish('dimTo', 20);
    wish('stepUp');
    give('dimTo', undefined, 30);
    wish('off');
    wish('dimTo', 60);
    // Answers the newest command until no more are sent than told: four answers are enough here,
    // as the fourth also settles the two replaced wishes.
    while (sent.length > told.length) sent[sent.length - 1]!.answer(null);
    expect(values()).toEqual(['on', 'stepUp', 'dimTo', 'dimTo']);
    expect(told).toEqual(['on', 'stepUp', 'dimTo done', 'dimTo 20', 'off', 'dimTo 60']);
  });

  // Three taps on such a key mean three presses. They neither replace one another nor overtake:
  // after five seconds the second still waits for the answer to the first.
  it.each([
    ['a remote control', { type: 'CODE', ircodes: { codes: [{ key: 'up', code: '1' }] } }, 'up'],
    ['a garage relay', { type: 'HM', data: 'ip_garagedoor' }, 'onFor'],
  ])('of %s all go out, and none twice', (_name, info, value) => {
    device.info = { ...device.info, ...info };
    for (let taps = 0; taps < 3; taps++) wish(value, 3);
    vi.advanceTimersByTime(5000);
    expect(values()).toEqual([value]);
    while (sent.length > told.length) sent[sent.length - 1]!.answer(null);
    expect(values()).toEqual([value, value, value]);
  });

  // "stop" takes the waiting "moveDown" out of the queue, and its caller hears "done" although it
  // was never sent. After 500 ms "stop" leaves without the answer to "moveUp". A later "moveDown"
  // then waits until both have been answered.
  it('make way for "stop", which waits for nothing but a short head start', () => {
    give('moveUp');
    give('moveDown');
    give('stop');
    expect([values(), told]).toEqual([['moveUp'], ['moveDown done']]);
    vi.advanceTimersByTime(500);
    expect(values()).toEqual(['moveUp', 'stop']);
    give('moveDown');
    sent[1]!.answer(null);
    expect(values()).toEqual(['moveUp', 'stop']);
    sent[0]!.answer(null);
    expect(values()).toEqual(['moveUp', 'stop', 'moveDown']);
  });

  // The lost "moveDown" may arrive after "stop", so "stop" goes out again. The second "moveDown",
  // given from the callback of the first, would set the blind moving once more: its callback runs,
  // but it isn't sent, not even within the next minute.
  it('end with "stop", also when the network has turned the two round', () => {
    let secondTry = 0;
    give('moveDown', () => give('moveDown', () => secondTry++));
    give('stop');
    vi.advanceTimersByTime(500);
    sent[1]!.answer(null);
    sent[0]!.answer(gatewayError(NO_ANSWER, 'timeout'));
    sent[2]!.answer(null);
    vi.advanceTimersByTime(60_000);
    expect([values(), secondTry]).toEqual([['moveDown', 'stop', 'stop'], 1]);
  });

  it('are stopped by whatever their system calls it', () => {
    const dpts = { 38: { type: 'SwitchMultilevel' } };
    const fields = { type: 'ZWAVE2', genericType: 17, specificType: 6, address: '5', instance: '0', dpts };
    device.info = { ...device.info, ...fields };
    for (const value of ['up@5.0.38', 'down@5.0.38', 'off@5.0.38']) give(value);
    vi.advanceTimersByTime(500);
    expect(values()).toEqual(['up@5.0.38', 'off@5.0.38']);
  });

  // After a minute without an answer the command counts as failed and no longer blocks the queue.
  it('are not held up for ever by one whose answer never comes', () => {
    give('moveUp');
    vi.advanceTimersByTime(60_000);
    expect(told).toEqual(['moveUp failed']);
    give('moveDown');
    expect(values()).toEqual(['moveUp', 'moveDown']);
  });
});

describe('a command whose answer got lost', () => {
  // Loses the answer and gives the handler three seconds to judge by the states. The async form
  // lets promises settle between timers.
  const lose = async (): Promise<void> => {
    sent[0]!.answer(gatewayError(NO_ANSWER, 'timeout'));
    await vi.advanceTimersByTimeAsync(3000);
  };
  // Taken while the tests are being collected, before a hook has replaced it, so this is the
  // handler's own function.
  const { gatewayOf } = CommandHandler;
  beforeEach(() => {
    // The outer hook has run already, so this is its made-up gateway. It must be kept in a
    // constant: calling `CommandHandler.gatewayOf` inside the new function would call that
    // function itself.
    const make = CommandHandler.gatewayOf;
    // Reads fail too, which leaves the states set by the test as the only evidence.
    const getStates = (_sink: unknown, _device: unknown, done: Done): void => done(gatewayError(NO_ANSWER, 'timeout'));
    CommandHandler.gatewayOf = (one) => Object.assign(make(one)!, { getStates });
  });
  afterEach(() => {
    CommandHandler.gatewayOf = gatewayOf;
  });

  // A lost answer counts as done only if a state told since the command shows its effect. An "on"
  // that was on before proves nothing, nor does a toggle without a known state before it. For
  // "moveTo" 80 from 20, a level of 35 is on the way and enough; 10 is the wrong way.
  it.each<[command: string, ext: number | undefined, kind: string, before: StateMap, since: StateMap, is: string]>([
    ['on', undefined, 'IT switch', { switchState: 'off' }, { switchState: 'on' }, 'done'],
    ['on', undefined, 'IT switch', { switchState: 'off' }, { switchState: 'off' }, 'failed'],
    ['on', undefined, 'IT switch', { switchState: 'on' }, {}, 'failed'],
    ['toggle', undefined, 'HM ip_powerswitch', { switchState: 'on' }, { switchState: 'off' }, 'done'],
    ['toggle', undefined, 'HM ip_powerswitch', {}, { switchState: 'off' }, 'failed'],
    ['moveTo', 80, 'HM ip_blind', { blindLevel: 20 }, { blindLevel: 35 }, 'done'],
    ['moveTo', 80, 'HM ip_blind', { blindLevel: 20 }, { blindLevel: 10 }, 'failed'],
  ])('"%s" %s to %s, which told %o and since then %o, is %6$s', async (value, ext, kind, before, since, is) => {
    const [type, data] = kind.split(' ');
    device.info = { ...device.info, type, data };
    // What is set before the command is the starting point, what is set after it the evidence; the
    // order of these calls matters.
    CommandHandler.setStates(device, before);
    give(value, undefined, ext);
    CommandHandler.setStates(device, since);
    await lose();
    expect([told, values()]).toEqual([[`${value} ${is}`], [value]]);
  });

  it.each([
    ['done', 'on'],
    ['failed', 'off'],
  ])('for a group is %s when a member tells "%s"', async (is, state) => {
    const info = { sys: 'uxa', type: 'IT', data: 'switch', address: '1A2B008.0', sid: '7', gateway: 1 };
    const lamp = SystemData.addDevice({ name: 'Lamp', info }) as DeviceRecord;
    // Replaces the blind by a group. Its member has the id 7, which the lamp carries as its `sid`,
    // so the lamp's state can speak for the group.
    device.info = {
      sys: 'uxa',
      common_type: 'grp',
      type: 'switch',
      id: '5',
      gateway: 1,
      _members: [{ device: { id: 7 } }],
    };
    CommandHandler.setStates(lamp, { switchState: 'off' });
    give('on');
    CommandHandler.setStates(lamp, { switchState: state });
    await lose();
    expect(told).toEqual([`on ${is}`]);
  });
});

// Repeating is allowed where the command can't have arrived, or where carrying it out twice ends
// the same. After a time-out "moveUp" may go again but "StepUp" may not; with a refused connection
// both could. A refusal by the device is an answer and isn't repeated.
it.each([
  ['moveUp', NO_ANSWER, 'timeout', true],
  ['StepUp', NO_ANSWER, 'timeout', false],
  ['lightToggle', NO_ANSWER, 'timeout', false],
  ['StepUp', NO_ANSWER, 'connect ECONNREFUSED 10.0.0.1:80', true],
  ['StepUp', NO_ANSWER, 'no connection', true],
  ['next', NO_ANSWER, 'timeout', false],
  ['StepUp', '000001', 'refused by the device', false],
])('repeats %s after "%s %s": %s', (value, code, message, expected) => {
  expect(mayRepeat(device.info, { value }, gatewayError(code, message))).toBe(expected);
});

it('takes states from a read that succeeded, and only for devices that an entry names', () => {
  const nameless = SystemData.addDevice({ name: 'Speaker', info: { sys: 'uxa', gateway: 1 } }) as DeviceRecord;
  // The first entry names no device and must not land on the speaker, which has no address either;
  // the null is skipped. "?" stands for a state that isn't known.
  CommandHandler.storeStates(1, [
    { state: { level: 1 } },
    null as never,
    { type: 'HU', adr: '1', state: { level: 2 } },
  ]);
  const level = (index: number) => CommandHandler.getCurrentState(`${index}:level`);
  expect([level(nameless.index), level(device.index)]).toEqual(['?', 2]);

  const failed = vi.fn();
  CommandHandler.drivers.set('sonos', {
    execute: () => {},
    // Hands over states together with an error: the error reaches the caller, the states are
    // neither passed on nor stored.
    getStates: (_device, done) => done(gatewayError('010002', 'off'), { code: '010002' }),
  });
  const player = SystemData.addDevice({ name: 'Player', info: { sys: 'sonos', mod: 'sonos' } }) as DeviceRecord;
  CommandHandler.getStatesForDevice(player, failed);
  expect(failed).toHaveBeenCalledWith(expect.objectContaining({ code: '010002' }), undefined);
  expect(CommandHandler.getCurrentState(`${player.index}:code`)).toBe('?');
});

describe('a read', () => {
  // One function per read, in the order in which the reads began. Called with states it stores
  // them and then ends the read; called without, the read fails with a time-out.
  let answers: ((states?: StateMap) => void)[];
  const level = (): unknown => CommandHandler.getCurrentState(`${device.index}:level`);
  beforeEach(() => {
    answers = [];
    CommandHandler.gatewayOf = () =>
      ({
        executeCommandCravlon: (_info: unknown, { value }: DeviceCommand, answer: Done) =>
          void sent.push({ value, answer }),
        getStates: (sink: typeof CommandHandler, _device: unknown, done: Done) =>
          answers.push((state) => {
            if (state) sink.storeStates(1, [{ type: 'HU', adr: '1', state }]);
            done(state ? null : gatewayError(NO_ANSWER, 'timeout'));
          }),
      }) as never;
  });

  // The second read answers first and sets 20; the first is older, so its 10 is ignored, while the
  // third brings 30. The alarm was told after all three had begun, so the "ok" of the third
  // doesn't cover it.
  it('doesn’t take back what was told after it, nor what a later one has brought', () => {
    for (const _read of [1, 2, 3]) CommandHandler.getStatesForDevices([device]);
    answers[1]!({ level: 20, smoke: 'ok' });
    CommandHandler.setStates(device, { smoke: 'alarm' });
    answers[0]!({ level: 10, smoke: 'ok' });
    answers[2]!({ level: 30, smoke: 'ok' });
    expect([level(), CommandHandler.getCurrentState(`${device.index}:smoke`)]).toEqual([30, 'alarm']);
  });

  // A level read while the blind is being moved may be outdated: the 5 is thrown away and 10
  // stays. The new read waits for the command's answer, as one made earlier would meet the same
  // command.
  it('that met a command is made once more when the command has ended', () => {
    CommandHandler.setStates(device, { level: 10 });
    CommandHandler.getStatesForDevices([device]);
    give('moveDown');
    answers[0]!({ level: 5 });
    expect([level(), answers.length]).toEqual([10, 1]);
    sent[0]!.answer(null);
    expect(answers.length).toBe(2);
    answers[1]!({ level: 100 });
    expect(level()).toBe(100);
  });

  // "moveUp" has overtaken "moveDown" and is under way a second time when the read begins. That
  // repetition counts as a command too, so the 100 is dropped and the level comes from the read
  // after it.
  it('is made once more, too, when it has met a command that was sent again', () => {
    give('moveDown');
    give('moveUp');
    vi.advanceTimersByTime(4000);
    sent[1]!.answer(null);
    sent[0]!.answer(null);
    CommandHandler.getStatesForDevices([device]);
    answers.at(-1)!({ level: 100 });
    expect(level()).toBe('?');
    sent[2]!.answer(null);
    answers.at(-1)!({ level: 0 });
    expect(level()).toBe(0);
  });

  // The promise gives the devices whose read failed; it doesn't reject.
  it('tells which devices it hasn’t reached', async () => {
    const missed = CommandHandler.getStatesForDevices([device]);
    answers[0]!();
    expect(await missed).toEqual([device]);
  });
});

describe('a command for a sensor group', () => {
  const group = { index: 4, name: 'Blinds', type: 'SGROUP', adr: '7', sid: '9' };
  const entry = (adr: string) => ({ type: 'SGROUP', adr, sid: '9' });

  // Each list is what the gateway of that model answers; null means that it doesn't answer. The id
  // alone isn't enough: E1 has an entry with the same `sid` but another address. In the third case
  // EA has answered without the group, so the choice is between the two silent ones.
  it.each<[string, Record<string, object[] | null>, string]>([
    ['the gateway that has it, whatever its model', { C3: [], CA: [entry('7')] }, 'CA'],
    ['and not to one with the same id', { E1: [entry('8')], E6: [entry('7')] }, 'E6'],
    ['an older model when nobody tells', { C3: null, EA: [], E6: null }, 'E6'],
    ['the only gateway, which is not asked first', { C3: null }, 'C3'],
  ])('goes to %s', async (_name, lists, keeper) => {
    const told: string[] = [];
    for (const hwv of Object.keys(lists)) SystemData.addGateway(hwv, { sys: 'uxa', hwv });
    CommandHandler.gatewayOf = ({ info }) => {
      // Finds out which gateway is meant, so that it can answer with its own list and appear by
      // name in `told`.
      const { name } = SystemData.getGateways(({ index }) => index === info.gateway)[0]!;
      return {
        _executeRequest: (_path: string, _values: unknown, _options: unknown, answer: Done) =>
          lists[name] ? answer(null, lists[name]) : answer(gatewayError(NO_ANSWER, 'timeout')),
        executeCommandCravlon: (_info: unknown, { value }: DeviceCommand) => void told.push(`${name} ${value}`),
      } as never;
    };
    CommandHandler.executeGroup(group, { value: 'up' });
    // Moves no time, but lets the promises behind the questions settle before the result is
    // checked.
    await vi.advanceTimersByTimeAsync(0);
    expect(told).toEqual([`${keeper} up`]);
  });
});
