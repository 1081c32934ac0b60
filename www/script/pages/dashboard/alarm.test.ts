import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import type { Done, GatewayObject, Reply } from '../../core/gateway';
import { Scope } from '../../core/scope';
import { MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { addRoutes } from '../../ui/routes';
import { AlarmTile } from './alarm';
import { repairRecords } from './repair';

type Answer = Reply | 'failure' | 'silence';
let answers: Record<string, Answer>;
let requests: [target: string, params: unknown][];
let scope: Scope;
let icons: string[];

const gateway = {
  _ip: '10.0.0.1',
  _mac: 'm1',
  _executeRequest(target: string, params: unknown, _options: unknown, done: Done) {
    requests.push([target, params]);
    const answer = answers[target] ?? {};
    if (answer === 'silence') return;
    setTimeout(() => (answer === 'failure' ? done({ code: 'FFFFFF', msg: '', message: '' }) : done(null, answer)), 10);
  },
} as unknown as GatewayObject;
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
  scope = new Scope();
});
afterEach(() => {
  scope.end();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const tile = (): AlarmTile => {
  const made = new AlarmTile(scope, { show: (icon) => icons.push(icon), spin: () => icons.push('spins') });
  made.start();
  return made;
};
const armed = (...ids: number[]): Record<string, Reply> =>
  Object.fromEntries(
    [9996, 9997, 9998, 9999].map((id) => [id, { type: 'alarm', active: ids.includes(id) ? '1' : '0' }]),
  );

describe('the alarm tile', () => {
  it.each([
    ['presence', [9997], 'dashboard/alarm_active_presence.png'],
    ['both', [9997, 9999], 'dashboard/alarm_active.png'],
    ['neither', [], 'dashboard/alarm_inactive.png'],
  ])('shows %s armed', async (_case, ids, icon) => {
    answers['/api/rules'] = armed(...ids);
    tile();
    await pass();
    expect(icons).toEqual(['spins', icon]);
  });

  it.each([
    ['1.0.22', 'needs firmware version 1.0.23'],
    ['1.0.23', 'Failed to retrieve the alarm status'],
  ])('tells why the state of a gateway with firmware %s is unknown', async (firmware, notice) => {
    Object.assign(answers, { '/api/rules': 'failure', ruleStates: 'failure' });
    SystemData.getGateways()[0]!.info.firmware = firmware;
    tile();
    await pass();
    expect(icons.at(-1)).toBe('icons/undefined.png');
    expect(document.querySelector('.noty')?.textContent).toContain(notice);
    expect(document.querySelector('.noty')?.textContent).toContain('IP: 10.0.0.1');
  });

  it('greets nobody with a failure whose gateway is new', async () => {
    answers['/api/rules'] = {};
    tile();
    await pass();
    expect(icons.at(-1)).toBe('dashboard/alarm_inactive.png');
    expect(document.querySelector('.noty')).toBeNull();
  });

  it('waits 30 s for an answer, and no watchdog of an answered request strikes later', async () => {
    answers['/api/rules'] = 'silence';
    tile();
    await pass(29_000);
    expect(icons).toEqual(['spins']);
    await pass(1000);
    expect(icons).toEqual(['spins', 'icons/undefined.png']);

    answers['/api/rules'] = armed();
    MEvents.trigger(MEvents.ALARM_UPDATE);
    await pass(25_000);
    answers['/api/rules'] = 'silence';
    MEvents.trigger(MEvents.ALARM_UPDATE);
    await pass(10_000);
    expect(icons.slice(2)).toEqual(['dashboard/alarm_inactive.png']);
  });

  it('reads once more what changed during a reading', async () => {
    answers['/api/rules'] = armed();
    tile();
    await pass(5);
    answers['/api/rules'] = armed(9999);
    for (let count = 0; count < 3; count++) MEvents.trigger(MEvents.ALARM_UPDATE);
    expect(asked('/api/rules')).toBe(1);
    await pass();
    expect(asked('/api/rules')).toBe(2);
    expect(icons.at(-1)).toBe('dashboard/alarm_active.png');
  });

  it('looks anew after the app has slept, and when the gateway is back', async () => {
    const offline = vi.spyOn(MHeartbeat, 'getOfflineGateways').mockReturnValue([]);
    const shownAfter = async (event: string, ...ids: number[]): Promise<string | undefined> => {
      answers['/api/rules'] = armed(...ids);
      MEvents.trigger(event);
      await pass();
      return icons.at(-1);
    };
    tile();
    await pass();
    expect(await shownAfter(MEvents.APP_RESUME, 9999)).toBe('dashboard/alarm_active.png');
    offline.mockReturnValue(SystemData.getGateways());
    expect(await shownAfter(MEvents.HEARTBEAT_FAILED)).toBe('dashboard/alarm_inactive.png');
    offline.mockReturnValue([]);
    expect(await shownAfter(MEvents.HEARTBEAT_OK, 9997)).toBe('dashboard/alarm_active_presence.png');
    const before = asked('/api/rules');
    await shownAfter(MEvents.HEARTBEAT_OK);
    expect(asked('/api/rules')).toBe(before);
  });

  it.each<[string, Record<string, Answer>, boolean, string | null]>([
    ['the alarm of the primary at once', { GetAll: 'silence' }, true, 'alarm-selection'],
    ['that of the rules without an older one', { GetAll: [] }, false, 'alarm-selection'],
    ['nothing while no gateway answers', { GetAll: 'failure' }, false, null],
  ])('opens %s', async (_case, tasks, isPrimary, screen) => {
    const opened = vi.fn();
    for (const name of ['alarm', 'alarm-selection']) addRoutes({ [name]: (...args) => opened(name, ...args) });
    Object.assign(answers, { '/api/rules': armed(9997) }, tasks);
    SystemData.getGateways()[0]!.info._primary = isPrimary;
    const made = tile();
    await pass();
    void made.open();
    await pass();
    if (screen) expect(opened).toHaveBeenCalledExactlyOnceWith(screen, SystemData.getGateways()[0]);
    else expect(opened).not.toHaveBeenCalled();
  });
});

describe('rules and scenes of gateways that are gone', () => {
  const on = (index: number) => ({ state: { devices: [{ device: { id: 'x', gateway: String(index) } }] } });
  const to = (index?: number) => ({ command: '/cmd', ...(index && { gateway: index }) });
  const block = (and: Reply[], ...lists: Reply[][]): Reply => ({
    if: { and },
    ...Object.fromEntries(['then', 'else'].map((name, index) => [name, lists[index]])),
  });
  const link = (source: number, ...targets: number[]): Reply => ({
    type: 'link',
    devices: targets.map((target) => ({ device: { id: 'x', gateway: target } })),
    link: { device: { device: { id: 'y', gateway: source } } },
  });
  /** Known here, known to the primary, and gone. */
  const [OWN, OTHER, GONE] = [901, 902, 909];
  const signals = [{ delay: 0 }, {}];
  const rules: Record<string, Reply> = {
    1: {
      type: 'rule',
      trigger: [on(GONE), on(OWN)],
      actions: [to(GONE), to(GONE), to(OTHER), to(), block([on(GONE), on(OWN)], [to(GONE)], [to()])],
    },
    2: { type: 'alarm', onactivation: [...signals, to(GONE)], ondeactivation: [{ delay: 0 }, to(GONE)] },
    3: link(OWN, GONE, OTHER),
    4: link(OWN, GONE),
    5: link(GONE, OWN),
    6: { type: 'alarmactivation', actions: [to(GONE)] },
    7: { type: 'rule', trigger: [on(OTHER)], actions: [to()] },
    // Without its only condition it would run always.
    8: { type: 'rule', trigger: [], actions: [block([on(GONE)], [to()])] },
  };
  const saved = () => Object.fromEntries(requests.filter(([target]) => target.startsWith('/data/')));
  /** As they were read, and as they still are on the gateway. */
  const repair = (read: Record<string, Reply>, scenes: Record<string, Reply> = {}, of = gateway): void => {
    answers['/api/rules'] ??= read;
    answers['/api/actions'] ??= scenes;
    void repairRecords(of, read, scenes);
  };
  beforeEach(() => {
    SystemData.save({ gateways: [{ index: OWN, name: 'Home', info: { sys: 'uxa' } }] });
  });

  it('are repaired; what other phones know is left alone', async () => {
    answers['/api/gateways'] = { [OTHER]: { type: 'uxa' } };
    repair(rules, { 3: [to(GONE), to(OTHER)], 4: [to(GONE)], 5: { notification: {} } });
    await pass(1000);
    expect(saved()).toEqual({
      '/data/rle/1': { type: 'rule', trigger: [on(OWN)], actions: [to(OTHER), to(), block([on(OWN)], [], [to()])] },
      '/data/rle/2': { ...rules[2], onactivation: signals },
      '/data/rle/3': link(OWN, OTHER),
      '/data/rle/4': null,
      '/data/rle/5': null,
      '/data/act/3': [to(OTHER)],
    });
  });

  it('stay under a number that another phone has for the primary itself', async () => {
    answers['/api/gateways'] = { [OTHER]: { type: 'uxa' } };
    answers.getStates = [{ sid: 'x', adr: 'A1' }];
    repair(rules, { 3: [to(GONE)] });
    await pass(1000);
    expect(saved()).toEqual({});
  });

  it('a command to the primary’s own device needs no number, unless that is another gateway’s', async () => {
    SystemData.save({ gateways: [{ index: OWN, name: 'Home', info: { sys: 'uxa', _primary: true } }] });
    SystemData.addDevice({ name: 'Lamp', info: { sys: 'uxa', address: 'A1', sid: 'x', gateway: OWN } });
    const command = { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', id: 'x' } };
    const rule = { type: 'rule', trigger: [], actions: [{ ...command, gateway: String(OWN) }] };
    repair({ 3: rule }, {}, { ...gateway, _gateway: SystemData.getGateways()[0] } as GatewayObject);
    await pass(1000);
    expect(saved()).toEqual({ '/data/rle/3': { ...rule, actions: [command] } });
    requests = [];
    answers['/api/gateways'] = { [OWN]: { type: 'uxa' } };
    repair({ 3: rule }, {}, { ...gateway, _gateway: SystemData.getGateways()[0] } as GatewayObject);
    await pass(1000);
    expect(saved()).toEqual({});
  });

  it('leave the alarm armed when that was done meanwhile, and alone what was edited', async () => {
    const alarm = { type: 'alarm', active: '0', trigger: [on(GONE), on(OWN)] };
    const scene = [to(GONE), to()];
    answers['/api/gateways'] = {};
    answers['/api/rules'] = { 1: { ...alarm, active: '1' }, 2: { ...alarm, name: 'New name' } };
    answers['/api/actions'] = { 3: [...scene, to()] };
    repair({ 1: alarm, 2: alarm }, { 3: scene });
    await pass(1000);
    expect(saved()).toEqual({ '/data/rle/1': { type: 'alarm', active: '1', trigger: [on(OWN)] } });
  });

  it('stay while the primary does not tell which gateways it has', async () => {
    answers['/api/gateways'] = 'failure';
    repair(rules);
    await pass(1000);
    expect(saved()).toEqual({});
  });
});
