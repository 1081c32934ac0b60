/*
 * Runs the alarm tile and the repair of stale gateway numbers against one fake gateway, under a
 * clock that the tests move by hand. A test puts replies into `answers` by request name, starts
 * the tile or the repair, and lets time pass until the replies are back. The outcome is then read
 * from `icons`, from the notices on the page, from stubbed routes or from `requests`. These
 * variables are set afresh before every test. A reply has to be in `answers` before its request
 * goes out, since the fake looks it up at that moment.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { CODES } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { forgetFailures } from '../../automation/alarm/arming/told';
import { type Done, type GatewayObject, gatewayError, type Reply } from '../../core/gateway';
import { MRemoteHandler } from '../../core/modes';
import { Scope } from '../../core/scope';
import { armingNote } from '../../services/alarm';
import { MGateway } from '../../services/gateway';
import { readGatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { addRoutes } from '../../ui/routes';
import { AlarmTile } from './alarm';
import { repairRecords } from './repair';

type Answer = Reply | 'failure' | 'refused' | 'silence';
let answers: Record<string, Answer>;
let requests: [target: string, params: unknown][];
let scope: Scope;
let icons: string[];
let isSeen: boolean;

const gateway = {
  _ip: '10.0.0.1',
  _mac: 'm1',
  _executeRequest(target: string, params: unknown, _options: unknown, done: Done) {
    requests.push([target, params]);
    // The answer is taken when the request comes in and delivered 10 ms later, so changing
    // `answers` in between affects the next request, not the one under way. A target without an
    // entry succeeds with an empty reply.
    const answer = answers[target] ?? {};
    if (answer === 'silence') return;
    // An object turns into '[object Object]' and finds no code, which makes it a success.
    const code = { failure: 'FFFFFF', refused: CODES.password }[String(answer)];
    setTimeout(() => (code ? done(gatewayError(code, '')) : done(null, answer as Reply)), 10);
  },
} as unknown as GatewayObject;
/**
 * 100 ms have room for several requests in a row at 10 ms each. The asynchronous form also lets
 * promises settle between the timers, which chained readings need.
 */
const pass = (milliseconds = 100): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds);
const asked = (target: string): number => requests.filter(([name]) => name === target).length;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  vi.useFakeTimers();
  document.body.replaceChildren();
  MUI.init();
  SystemData.save({});
  SystemData.addGateway('Home', { sys: 'uxa', hwv: 'CA', firmware: '1.0.22', ip: '10.0.0.1', _primary: true });
  vi.spyOn(MGateway, 'getUXA').mockReturnValue(gateway);
  answers = {};
  requests = [];
  icons = [];
  isSeen = true;
  scope = new Scope();
});
afterEach(() => {
  scope.end();
  forgetFailures();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const tile = (): AlarmTile => {
  // `spin` and `show` write to one list, so their order can be checked. `isSeen` reads the
  // variable at each call: a test can cover or uncover the tile after it was made.
  const picture = { show: (icon: string) => icons.push(icon), spin: () => icons.push('spins'), isSeen: () => isSeen };
  const made = new AlarmTile(scope, picture);
  made.start();
  return made;
};
const RULES = [9996, 9997, 9998, 9999];
/**
 * Every rule is listed, active or not: `armed(9999)` gives false for 9996, 9997 and 9998 and true
 * for 9999. `armed()` is thus a full answer that says disarmed.
 */
const armed = (...ids: number[]): Reply => Object.fromEntries(RULES.map((id) => [id, { active: ids.includes(id) }]));

describe('the alarm tile', () => {
  it.each([
    ['presence', [9996, 9997], 'dashboard/alarm_active_presence.png'],
    ['both', [9997, 9999], 'dashboard/alarm_active.png'],
    ['the pre-alarm alone, which does not ring', [9998], 'dashboard/alarm_part.png'],
    ['neither', [], 'dashboard/alarm_inactive.png'],
  ])('shows what is armed: %s', async (_case, ids, icon) => {
    answers.ruleStates = armed(...ids);
    tile();
    await pass();
    expect(icons).toEqual(['spins', icon]);
  });

  // For a gateway with hwv CA the limit is 1.0.23, itself included: 1.0.22 gets the hint about
  // firmware, 1.0.23 the plain failure.
  it.each([
    ['1.0.22', 'needs firmware version 1.0.23'],
    ['1.0.23', 'Failed to retrieve the alarm status'],
  ])('tells once why the state of a gateway with firmware %s is unknown', async (firmware, told) => {
    answers.ruleStates = 'failure';
    SystemData.getGateways()[0]!.info.firmware = firmware;
    const notice = (): string | undefined => document.querySelector('.noty')?.textContent ?? undefined;
    tile();
    await pass();
    expect(icons.at(-1)).toBe('icons/undefined.png');
    expect(notice()).toContain(told);
    expect(notice()).toContain('IP: 10.0.0.1');
    // After 20 s the first notice has gone. The heartbeat brings another failure, but `isUnknown`
    // is still true from the first one, so no new notice may appear.
    await pass(20_000);
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await pass();
    expect(notice()).toBeUndefined();
  });

  it('tells no reason over another page, but to whoever comes back', async () => {
    answers.ruleStates = 'failure';
    // While the tile is covered, `isUnknown` stays false in spite of the failure. The failure at
    // the next heartbeat, with the tile in sight, therefore counts as a new one and is told.
    isSeen = false;
    tile();
    await pass();
    expect(document.querySelector('.noty')).toBeNull();
    isSeen = true;
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await pass();
    expect(document.querySelector('.noty')).not.toBeNull();
  });

  it('leaves the reason in sight when the gateway wants its password', async () => {
    // `tellFailure` returns as soon as `tellProtected` reports a password, so no notice about the
    // alarm status follows.
    Object.assign(answers, { '/info': 'refused', ruleStates: 'refused' });
    tile();
    await pass();
    expect(document.querySelector('.noty')?.textContent).toContain('Home: The Gateway is password protected');
  });

  it('greets nobody with a failure whose gateway is new', async () => {
    answers['/api/rules'] = {};
    tile();
    await pass();
    expect(icons.at(-1)).toBe('dashboard/alarm_inactive.png');
    expect(document.querySelector('.noty')).toBeNull();
  });

  it('waits 30 s for an answer', async () => {
    answers.ruleStates = 'silence';
    tile();
    await pass(29_000);
    expect(icons).toEqual(['spins']);
    await pass(1000);
    expect(icons).toEqual(['spins', 'icons/undefined.png']);
  });

  it('reads once more what changed during a reading', async () => {
    tile();
    await pass();
    const before = asked('ruleStates');
    // The first update starts a reading and the other three are gathered into a single further
    // one: `before + 2`, not `before + 4`. After 5 of its 10 ms the first still carries the old
    // answer, so 9999 can come from the second alone.
    for (let count = 0; count < 4; count++) MEvents.trigger(MEvents.ALARM_UPDATE);
    await pass(5);
    answers.ruleStates = armed(9999);
    await pass();
    expect(asked('ruleStates')).toBe(before + 2);
    expect(icons.at(-1)).toBe('dashboard/alarm_active.png');
  });

  it.each([MEvents.APP_RESUME, MEvents.HEARTBEAT_OK, MEvents.HEARTBEAT_FAILED])('looks anew at %s', async (event) => {
    tile();
    await pass();
    answers.ruleStates = armed(9999);
    MEvents.trigger(event);
    await pass();
    expect(icons.at(-1)).toBe('dashboard/alarm_active.png');
  });

  it('looks regularly by way of the cloud, where there is no heartbeat', async () => {
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    tile();
    await pass();
    answers.ruleStates = armed(9999);
    await pass(30_100);
    expect(icons.at(-1)).toBe('dashboard/alarm_active.png');
  });

  it('looks at once when the user changes to the cloud', async () => {
    answers.ruleStates = 'failure';
    tile();
    await pass(20_000);
    answers.ruleStates = armed(9999);
    MRemoteHandler.toggleRemote();
    await pass();
    expect(icons.at(-1)).toBe('dashboard/alarm_active.png');
    MRemoteHandler.toggleRemote();
    await pass();
  });

  it('says nothing of a failure that comes after the user has changed to the cloud', async () => {
    answers.ruleStates = 'silence';
    tile();
    await pass(20_000);
    answers.ruleStates = armed(9999);
    MRemoteHandler.toggleRemote();
    // The silent request had used 20 of its 30 s before the change, so it runs out 10 s into this
    // wait, when the cloud has long answered. That must alter neither the picture nor the notices.
    await pass(30_000);
    expect([icons.at(-1), document.querySelector('.noty')]).toEqual(['dashboard/alarm_active.png', null]);
    MRemoteHandler.toggleRemote();
    await pass();
  });

  it.each([
    ['is asked before it is said that it stayed off', [9999], undefined],
    ['that stayed off when the app ended meanwhile is told', [], 'could not be activated'],
    ['that another phone has armed in the other mode is told', [9997], 'could not be activated'],
  ])('the alarm %s', async (_case, ids, told) => {
    armingNote.set('absence');
    answers.ruleStates = 'failure';
    tile();
    // A failed reading proves nothing about the alarm, so the note is kept. The 20 s also let the
    // notice of that failure go, which would otherwise be found further down.
    await pass(20_000);
    expect(armingNote.isFor('absence')).toBe(true);
    // Once the rules are known the note is cleared, whatever they say. Of the three cases only
    // 9999 counts as armed for absence; no active rule, or 9997 for presence, leads to the notice.
    answers.ruleStates = armed(...ids);
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await pass();
    expect(armingNote.isFor('absence')).toBe(false);
    const notice = document.querySelector('.noty')?.textContent;
    if (told) expect(notice).toContain(told);
    else expect(notice).toBeUndefined();
    answers.ruleStates = armed(9999);
    MEvents.trigger(MEvents.HEARTBEAT_OK);
    await pass(400);
    expect(document.querySelector('.noty')).toBeNull();
  });

  it.each<[string, Record<string, Answer>, boolean, string | null]>([
    ['the alarm of the primary at once', { GetAll: 'silence' }, true, 'alarm-selection'],
    ['that of the rules without an older one', { GetAll: [] }, false, 'alarm-selection'],
    ['nothing while no gateway answers', { GetAll: 'failure' }, false, null],
  ])('opens %s', async (_case, tasks, isPrimary, screen) => {
    const opened = vi.fn();
    for (const name of ['alarm', 'alarm-selection'])
      addRoutes({ [name]: (...args: unknown[]) => opened(name, ...args) });
    Object.assign(answers, tasks);
    // With a local primary `open` leaves before it asks any gateway, so a silent `GetAll` can't
    // hold it up. The other two cases go through `MAlarmWatch.ask`.
    SystemData.getGateways()[0]!.info._primary = isPrimary;
    const made = tile();
    await pass();
    // Not awaited: the replies depend on the clock that the next line moves, so waiting here would
    // never end.
    void made.open();
    await pass();
    if (screen) expect(opened).toHaveBeenCalledExactlyOnceWith(screen, SystemData.getGateways()[0]);
    else expect(opened).not.toHaveBeenCalled();
  });
});

describe('rules and scenes of gateways that are gone', () => {
  const on = (index: number) => ({ state: { devices: [{ device: { id: 'x', gateway: String(index) } }] } });
  const to = (index?: number) => ({ command: '/cmd', ...(index && { gateway: index }) });
  // The lists fill `then` and `else` in this order. One that isn't given leaves its key undefined,
  // which `toEqual` treats as absent.
  const block = (and: Reply[], ...lists: Reply[][]): Reply => ({
    if: { and },
    ...Object.fromEntries(['then', 'else'].map((name, index) => [name, lists[index]])),
  });
  const link = (source: number, ...targets: number[]): Reply => ({
    type: 'link',
    devices: targets.map((target) => ({ device: { id: 'x', gateway: target } })),
    link: { device: { device: { id: 'y', gateway: source } } },
  });
  /** The primary itself, one that only other phones know, and one that the user has taken out of this phone. */
  const [OWN, OTHER, GONE] = [901, 902, 909];
  // Rules 1 to 5 have to change, 6 to 8 must not be written. Between them they hold the number of
  // a gone gateway in conditions, nested blocks, shared triggers and both ends of a link.
  const rules: Record<string, Reply> = {
    1: {
      type: 'rule',
      trigger: [on(GONE), on(OWN)],
      actions: [to(GONE), to(GONE), to(OTHER), to(), block([on(GONE), on(OWN)], [to(GONE)], [to()])],
    },
    2: {
      type: 'alarm',
      trigger: [on(GONE), { delay: '5', state: { devices: [...on(GONE).state.devices, ...on(OWN).state.devices] } }],
      onactivation: [{ delay: 0 }, to(GONE), to(GONE), to()],
      ondeactivation: [{ delay: 0 }, to(GONE)],
    },
    3: link(OWN, GONE, OTHER),
    4: link(OWN, GONE),
    5: link(GONE, OWN),
    6: { type: 'alarmactivation', actions: [to(GONE)] },
    7: { type: 'rule', trigger: [on(OTHER)], actions: [to()] },
    // Without its only condition it would run always.
    8: { type: 'rule', trigger: [], actions: [block([on(GONE)], [to()])] },
  };
  const saved = () =>
    Object.fromEntries(requests.filter(([target]) => target.startsWith('/data/') && !target.startsWith('/data/gtw')));
  /** As they were read, and as they still are on the gateway. */
  const repair = (read: Record<string, Reply>, scenes: Record<string, Reply> = {}): void => {
    // A test that has put its own lists in place before keeps them; that is how a record edited
    // since the reading is played.
    answers['/api/rules'] ??= read;
    answers['/api/actions'] ??= scenes;
    void repairRecords(primary(), read, scenes);
  };
  const primary = () => ({ ...gateway, _gateway: SystemData.getGateways()[0]! });
  beforeEach(async () => {
    const [home, attic] = ['home', 'attic'].map((mac) => ({ sys: 'uxa', mac }));
    SystemData.save({
      gateways: [
        { index: OWN, name: 'Home', info: { ...home!, _primary: true } },
        { index: 2, name: 'Attic', info: attic! },
      ],
    });
    // The phone learns from the primary that 909 is the gateway with the mac 'attic', and only
    // then loses that gateway. In the other order 909 would be as unknown as 902, and nothing
    // would be repaired.
    answers['/api/gateways'] = { [GONE]: { type: 'uxa', mac: 'attic' } };
    void readGatewayIds(primary());
    await pass();
    SystemData.deleteGateways(({ name }) => name === 'Attic');
    answers['/api/gateways'] = {};
    requests = [];
  });

  it('are repaired; what this phone never knew is left alone', async () => {
    repair(rules, { 3: [to(GONE), to(OTHER)], 4: [to(GONE)], 5: { notification: {} } });
    await pass(1000);
    // Rule 1 loses 909 in its trigger, its actions and the block, whose `then` may end up empty.
    // Link 3 keeps its target 902; link 4 has no target left and link 5 no source, so null is
    // written for both. Scene 4 would become empty and is not written.
    expect(saved()).toEqual({
      '/data/rle/1': { type: 'rule', trigger: [on(OWN)], actions: [to(OTHER), to(), block([on(OWN)], [], [to()])] },
      // What is left behind the signal doesn't take its place.
      '/data/rle/2': { ...rules[2], trigger: [{ delay: '5', ...on(OWN) }], onactivation: [{ delay: 0 }, {}, to()] },
      '/data/rle/3': link(OWN, OTHER),
      '/data/rle/4': null,
      '/data/rle/5': null,
      '/data/act/3': [to(OTHER)],
    });
  });

  // One sign that 909 may still be in use is enough to write nothing: an entry in the list, a
  // record of its own, or a list that can't be read.
  it.each<[string, Record<string, Answer>]>([
    ['still has the gateway', { '/api/gateways': { [GONE]: { type: 'uxa', mac: 'attic' } } }],
    ['has left it out of its list', { [`/data/gtw/${GONE}`]: { type: 'uxa', mac: 'attic' } }],
    ['does not tell which gateways it has', { '/api/gateways': 'failure' }],
  ])('stay while the primary %s', async (_case, told) => {
    Object.assign(answers, told);
    repair(rules, { 3: [to(GONE), to()] });
    await pass(1000);
    expect(saved()).toEqual({});
  });

  it('a command to the primary’s own device needs no number, unless that is another gateway’s', async () => {
    SystemData.addDevice({ name: 'Lamp', info: { sys: 'uxa', address: 'A1', sid: 'x', gateway: OWN } });
    const command = { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', id: 'x' } };
    const rule = { type: 'rule', trigger: [], actions: [{ ...command, gateway: String(OWN) }] };
    repair({ 3: rule });
    await pass(1000);
    expect(saved()).toEqual({ '/data/rle/3': { ...rule, actions: [command] } });
    requests = [];
    // Before, 901 meant the primary itself and could be dropped. Now the primary lists 901 as
    // another gateway, so the same rule has to stay as it is.
    answers['/api/gateways'] = { [OWN]: { type: 'uxa' } };
    repair({ 3: rule });
    await pass(1000);
    expect(saved()).toEqual({});
  });

  it('leave the alarm armed when that was done meanwhile, and alone what was edited', async () => {
    const alarm = { type: 'alarm', active: '0', trigger: [on(GONE), on(OWN)] };
    const scene = [to(GONE), to()];
    // The gateway's lists differ from those handed to the repair. Rule 1 differs in `active` alone
    // and is repaired with the newer '1'; rule 2 has another name and scene 3 a third command, so
    // both are left.
    answers['/api/rules'] = { 1: { ...alarm, active: '1' }, 2: { ...alarm, name: 'New name' } };
    answers['/api/actions'] = { 3: [...scene, to()] };
    repair({ 1: alarm, 2: alarm }, { 3: scene });
    await pass(1000);
    expect(saved()).toEqual({ '/data/rle/1': { type: 'alarm', active: '1', trigger: [on(OWN)] } });
  });
});
