/** What editors make of this is run by the gateways of the simulated home. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import type { SimulatedDevice } from '../../../../simulator/gateway/device';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { Actions, Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { TaskElement, TaskToSave } from '../../../modules/taskmanager';
import type { GatewayError, GatewayObject } from '../../core/gateway';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { MAccountHandler } from '../../services/account';
import { alarmSkeleton } from '../../services/alarm/rule';
import { MCloudHandler } from '../../services/cloud';
import { MGateway } from '../../services/gateway';
import { type GatewayIds, readGatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { keepTask } from '../tasks/keeper';
import { newAlarmTrigger } from './alarm-triggers';
import { MDeviceCommandHelper } from './device-commands';
import { offersOf } from './offers';
import { referenceTo, targetOf } from './references';
import { writeAction } from './rule-commands';
import { keepRule } from './rule-keeper';
import { commandRule, copyStoredRule, deleteStoredRule } from './rule-model';
import { writeWatch } from './rule-triggers';
import { type ListedRule, MRulesSkeletons, type Rule } from './rules';
import { taskManagerFor } from './task-manager';
import { type StateItem, writeState } from './task-triggers';
import { MTaskSkeletons } from './tasks';

/**
 * All of these are set anew before each test. `primary` is the stored record of the first gateway,
 * `gateway` the object that the services take for the same one, and `ids` how that gateway numbers
 * the others; references in rules are written with `ids`.
 */
let home: Home;
let host: TestHost;
let primary: GatewayRecord;
let gateway: GatewayObject;
let ids: GatewayIds;

beforeAll(() => loadTexts('en'));
// The order counts: the test host is installed for a home that exists, the records are read from
// the configuration just saved, and `readGatewayIds` comes last, when the simulated gateway and
// the record hold the same token.
beforeEach(async () => {
  home = createHome({ patience: 20, isFurnished: true });
  host = installTestHost(home);
  SystemData.save(homeConfig());
  primary = SystemData.getGateways()[0]!;
  home.gateways.home.token = 'token';
  primary.info._token = 'token';
  gateway = MGateway.getUXA(primary)!;
  ids = (await readGatewayIds(gateway))[1]!;
});
// A test that fails half-way never gets to put the clock back itself, so it is done here; a faked
// `setTimeout` would otherwise stall the tests after it.
afterEach(() => {
  vi.useRealTimers();
  host.close();
});

/**
 * Records and simulated devices are joined by name alone, so a name must be the same in
 * `homeConfig` and in the simulation. A name that does not exist gives undefined here, and the
 * test fails only where the record is used.
 */
const named = (name: string): DeviceRecord => SystemData.getDevices((device) => device.name === name)[0]!;
const simulated = (name: string): SimulatedDevice =>
  home
    .others()
    .flatMap(({ devices }) => devices)
    .find(({ about }) => about.name === name)!;

/** As if somebody had done it by hand. */
function happens(name: string, states: Record<string, string | number>): void {
  // The device's states are set before its gateway reports it, so the report is of the new states.
  // The gateway is the one whose list holds this very object.
  const device = simulated(name);
  device.set(states);
  home
    .others()
    .find(({ devices }) => devices.includes(device))!
    .report(device);
}
/**
 * Asks again and again until the states fit, by default for one second. Only the states that are
 * named count; the device may have others.
 */
const comesTo = (name: string, states: object): Promise<void> =>
  vi.waitFor(() => expect(simulated(name).states).toMatchObject(states));

/**
 * Saves under no id, which makes a new rule, and resolves with the id that the gateway gave. An
 * error is dropped here: a failed save shows itself only in what the test does next.
 */
const saved = async (rule: Partial<Rule>): Promise<string> => {
  const record = { ...MRulesSkeletons.rule(), ...rule };
  return new Promise((resolve) => new Rules().save(null, gateway, record, (_error, _reply, id) => resolve(id!)));
};
/**
 * `ext` is the value of commands that need one, as the 40 of `dimTo`. The result goes into
 * `actions`, or into a branch of a block.
 */
const act = (name: string, value: string, ext?: unknown) => writeAction(named(name), { value, ext }, ids)!;
/**
 * Without a hysteresis the watch has no field `hyst` at all, rather than one that is undefined.
 */
const when = (name: string, event: string, value: unknown, operator = '=', hyst?: number) =>
  writeWatch(named(name), { event, operator, value, ...(hyst !== undefined && { hyst }) }, ids)!;

describe('a rule', () => {
  it('hears a telegram, and commands devices of two gateways', async () => {
    const lamp = { ...act('Floor lamp', 'on') };
    await saved({ trigger: [when('Garden door', 'state', 'open')], actions: [lamp, act('Office light', 'dimTo', 40)] });
    happens('Garden door', { doorState: 'open' });
    await comesTo('Floor lamp', { switchState: 'on' });
    await comesTo('Office light', { level: 40 });
  });

  it('follows its conditions, and runs only while it is active', async () => {
    const isOn = when('Floor lamp', 'state', 'on');
    // A condition is written by `writeWatch` just as a trigger is; only its place under `if.and`
    // makes it one. With the desk lamp on, the block dims to 10, otherwise to 90.
    const block = {
      if: { and: [writeWatch(named('Desk lamp'), { event: 'state', operator: '=', value: 'on' }, ids)!] },
    };
    const actions = [
      // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
      { ...block, then: [act('Ceiling light', 'dimTo', 10)], else: [act('Ceiling light', 'dimTo', 90)] },
    ];
    const id = await saved({ trigger: [isOn], actions });
    // The condition is set before the trigger fires, since the rule looks at the desk lamp when
    // the floor lamp reports.
    happens('Desk lamp', { state: 'off' });
    happens('Floor lamp', { switchState: 'on' });
    await comesTo('Ceiling light', { dimmerState: 90 });
    // The floor lamp goes off in between, so that its next "on" is a change again.
    happens('Floor lamp', { switchState: 'off' });
    happens('Desk lamp', { state: 'on' });
    happens('Floor lamp', { switchState: 'on' });
    await comesTo('Ceiling light', { dimmerState: 10 });
    // Of a listed rule, only what this command needs is given, hence the cast.
    const listed = { id, mac: gateway._mac, trigger: [isOn] } as ListedRule;
    expect(await commandRule(listed, 'deactivate')).toBe(true);
    happens('Floor lamp', { switchState: 'off' });
    // With the desk lamp off, a run would dim to 90. A level that stays at 10 therefore proves
    // that the rule did not run, and not merely that it ran with the same result.
    happens('Desk lamp', { state: 'off' });
    happens('Floor lamp', { switchState: 'on' });
    // Nothing can be awaited where nothing should happen, so some real time is given to a run that
    // must not come.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(simulated('Ceiling light').states.dimmerState).toBe(10);
  });

  it('passes a threshold once, until the value was far enough on its other side', async () => {
    // The rule has no actions, so its runs are counted at `perform` instead of by what they would
    // do to a device.
    const run = vi.spyOn(home.gateways.home.automation, 'perform');
    await saved({ trigger: [when('Ceiling light', 'dimmerState', 50, '>=', 5)], actions: [] });
    // This is the gateway's own record, not a copy: the trigger assigned below replaces the one
    // that was saved.
    const entry = [...home.gateways.home.records.rle.values()][0] as Rule;
    // The lamp speaks in telegrams: its level stands in for a sensor's value.
    entry.trigger = [
      {
        state: {
          devices: [{ device: { id: named('Ceiling light').info.sid } }],
          data: [{ value: 'dimmerState', comp: { operator: '>=', value: 50, hyst: 5 } }],
        },
      },
    ];
    // Level 60 passes 50 and runs the rule; 70 is no new pass. 48 is below 50 but not by the
    // hysteresis of 5, so the next 60 does not count. 45 is far enough, and 55 runs it a second
    // time.
    for (const dimmerState of [20, 60, 70, 48, 60, 45, 55]) happens('Ceiling light', { dimmerState });
    expect(run).toHaveBeenCalledTimes(2);
  });

  it('is copied beside its original, and deleted', async () => {
    // Another writer's trigger may be incomplete.
    const id = await saved({ name: 'Evening', order: 3, trigger: [{ state: { data: null } } as never] });
    // A stored record has neither its id nor the gateway's MAC address as lists give them, so both
    // are added for the functions that look for the gateway by them.
    const rule = { ...(home.gateways.home.records.rle.get(id) as Rule), id, mac: gateway._mac };
    // A deep copy, taken first, shows whether copying changes the rule that it was given, its
    // nested trigger included.
    const before = structuredClone(rule);
    // "Evening copy" and "Evening copy 2" are taken, so the copy must become "Evening copy 3". Its
    // order is the original's 3 plus one.
    const names = ['Evening', 'Evening copy', 'Evening copy 2'];
    const copy = await copyStoredRule(rule, names);
    expect(rule).toEqual(before);
    expect(home.gateways.home.records.rle.get(copy)).toMatchObject({ name: 'Evening copy 3', order: 4 });
    // What was added for the list must not get into the gateway's store with the copy.
    expect(home.gateways.home.records.rle.get(copy)).not.toHaveProperty('mac');
    await deleteStoredRule(rule);
    expect([...home.gateways.home.records.rle.keys()]).toEqual([copy]);
    // With a MAC address that no gateway has, the promise is rejected with an error that has a
    // message, rather than being fulfilled as if the rule were gone.
    await expect(deleteStoredRule({ ...rule, mac: 'x' })).rejects.toMatchObject({ message: expect.any(String) });
  });
});

// In the first row the value 95 passes the threshold of 90; in the second the command `on` brings
// the state that is waited for. All else is the same for both.
it.each([
  ['a threshold', 'hue-1', { event: 'brightness', operator: '>=', value: 90 }, { command: 'brightness', value: 95 }],
  ['a word', 'hue-2', { event: 'state', operator: '=', value: 'on' }, { command: 'on' }],
])('the cloud waits for %s of an outside device, as long as a rule does', async (_what, device, watch, command) => {
  const account = new MAccountHandler();
  // Only success resolves this promise; a failed login would end in the test's time limit.
  await new Promise((success) => account.loginWithCredentials('home@example.com', 'home', true, { success }, true));
  const info = { sys: 'cloudservice', module: 'hue', connection: '1', id: device };
  const lamp = SystemData.addDevice({ name: 'Reading lamp', room: 1, info }) as DeviceRecord;
  const trigger = [writeWatch(lamp, watch, ids)!];
  // The rule is stored plainly first, so that `rule` below is a state without any cloud to compare
  // with at the end.
  const id = await saved({ trigger, actions: [act('Floor lamp', 'on')] });
  const rule = home.gateways.home.records.rle.get(id) as Rule;
  // Reads the store anew at each call, because a save may put another object in the record's
  // place.
  const kept = (): Rule => home.gateways.home.records.rle.get(id) as Rule;
  // The keeper's save is what tells the cloud of the trigger; the `cloudId` in the stored rule is
  // the trace of it.
  await keepRule(gateway, { ...rule, id }).save(rule);
  expect(kept().cloudId).toBeDefined();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  const cloud = new MCloudHandler('hue').getService();
  await new Promise((resolve) => cloud.executeModuleCommand('hue', { device, ...command }, resolve));
  // Five seconds are allowed here in place of the usual one.
  await vi.waitFor(() => expect(simulated('Floor lamp').states.switchState).toBe('on'), 5000);
  // Without its trigger the rule has nothing left to wait for in the cloud. `cloudId` must go, and
  // every other field must be as it was before the cloud knew the rule.
  await keepRule(gateway, { ...kept(), id }).save({ ...kept(), trigger: [] });
  expect(kept()).toMatchObject({ ...rule, trigger: [] });
  expect(kept()).not.toHaveProperty('cloudId');
});

it('the alarm is armed with closed doors alone, and then guards them', async () => {
  const rules = new Rules();
  const trigger = [newAlarmTrigger(named('Garden door'), ids)];
  const alarm = { ...alarmSkeleton(), trigger, actions: [act('Floor lamp', 'on')] };
  // The alarm is saved under a fixed id, the same 9997 that the command below names as a number.
  await new Promise((resolve) => rules.save('9997', gateway, alarm, resolve));
  // Resolves with the callback's first argument: null when the alarm was armed, an error when it
  // was refused.
  const arm = (): Promise<unknown> =>
    new Promise((resolve) =>
      rules.executeRuleCommand(gateway, { rule: 9997, command: 'activate', pin: home.gateways.home.pin }, resolve),
    );
  happens('Garden door', { doorState: 'open' });
  expect(await arm()).toBeTruthy();
  happens('Garden door', { doorState: 'closed' });
  expect(await arm()).toBeNull();
  // Closing the door and arming must not set off the actions themselves; only the opening after
  // that may.
  expect(simulated('Floor lamp').states.switchState).toBe('off');
  happens('Garden door', { doorState: 'open' });
  await comesTo('Floor lamp', { switchState: 'on' });
});

it('links follow their source, and heating schedules the time', async () => {
  // Months count from 0, so this is 3 June, half a minute before the period at 08:00. Only these
  // three functions are faked; promises go on as usual.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2026, 5, 3, 7, 59, 30) });
  const { records, automation } = home.gateways.home;
  const [source, heating] = [named('Garden door'), named('Office heating')];
  // The link toggles its devices when the source's `doorState` becomes one of `states`.
  const link = {
    device: referenceTo(source, ids),
    values: [{ command: 'toggle', value: 'doorState', states: ['open'] }],
  };
  const devices = [targetOf(named('Desk lamp'), ids)];
  records.rle.set('1', { type: 'link', devices, link });
  const periods = [{ start: '08:00', command: 'temperature', value: '23.5' }];
  records.rle.set('2', { type: 'heatingschedule', active: 1, devices: [referenceTo(heating, ids)], periods });
  // The records were put straight into the store, past any save, so the automation is wound by
  // hand, once they and the faked clock are in place.
  automation.wind();
  // Takes the value itself before the event, for the toggled state to be compared with.
  const { state } = simulated('Desk lamp').states;
  happens('Garden door', { doorState: 'open' });
  // Nothing is awaited between the event and this line: the link has acted by the time `happens`
  // returns.
  expect(simulated('Desk lamp').states.state).toBe(state === 'on' ? 'off' : 'on');
  await vi.advanceTimersByTimeAsync(30_000);
  // The period holds the text "23.5", but the device must have got the number, since `toContain`
  // tells the two apart.
  expect(Object.values(simulated('Office heating').states)).toContain(23.5);
});

it('an action scene runs with its pauses, and runs another one', async () => {
  const save = (list: object[]) =>
    new Promise<string>((resolve) => new Actions().save(null, gateway, list, (_error, _reply, id) => resolve(id!)));
  // The inner scene is saved first, because the outer one refers to it by its id.
  const inner = await save([{ delay: 10 }, act('Terrace shutter', 'moveTo', 60)]);
  const outer = await save([act('Floor lamp', 'on'), { action: Number(inner) }]);
  await new Promise((resolve) => new Actions().executeAction(outer, gateway, resolve));
  await comesTo('Floor lamp', { switchState: 'on' });
  await comesTo('Terrace shutter', { state: 60 });
});

describe('a task', () => {
  // A function, since `primary` does not exist yet when the tests are collected.
  const manager = () => taskManagerFor(primary);
  // The skeleton is shared and `push` changes it in place; without the deep copy, each test would
  // hand its triggers and actions on to the next.
  const task = (triggers: TaskElement[], actions: TaskElement[]): TaskToSave => {
    const copy = structuredClone(MTaskSkeletons.task);
    copy.root.if.push(...triggers);
    copy.root.then[0].then.push(...actions);
    return { ...copy, name: 'Night', uxa: gateway };
  };
  // Goes the way of the editor: the command is looked up among what tasks are offered of the
  // device, and the element is made from that offer.
  const element = (name: string, command: string, value?: unknown): TaskElement => {
    const device = named(name);
    const offers = offersOf(device, 'action', { for: 'task', gateway: primary });
    const offer = offers.find(({ ref }) => ref.value === command);
    return MDeviceCommandHelper.createCommand(primary, device, offer, { value });
  };
  // Resolves with the error instead of rejecting, so null means that the task was saved.
  const save = (record: TaskToSave) =>
    new Promise<GatewayError | null>((resolve) => manager().saveTask(record, (error) => resolve(error)));
  const list = () =>
    new Promise<TaskToSave[]>((resolve) => manager().getAllTasks([gateway], (_error, tasks) => resolve(tasks)));

  it('runs on a telegram and at a time', async () => {
    const door = named('Garden door');
    const state = {
      ...MTaskSkeletons.trigger(primary.info),
      device: door.info,
      status: 'state',
      op: '=',
      value: 'open',
    };
    const trigger = writeState(state as StateItem, door, primary);
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2026, 5, 3, 11, 59, 30) });
    const evening = task([trigger], [element('Floor lamp', 'on')]);
    // The timer is left as its skeleton has it, and the clock above begins half a minute before
    // noon.
    const noon = task([MTaskSkeletons.timer()], [element('Ceiling light', 'dimTo', 30)]);
    for (const record of [evening, noon]) {
      // The save is not awaited at once: what it waits for may hang on the faked `setTimeout`,
      // which moves only when the clock is advanced.
      const done = save(record);
      await vi.advanceTimersByTimeAsync(10);
      expect(await done).toBeNull();
    }
    happens('Garden door', { doorState: 'open' });
    await vi.advanceTimersByTimeAsync(10);
    expect(simulated('Floor lamp').states.switchState).toBe('on');
    // Only some milliseconds have passed since 11:59:30, so the task at noon must not have run
    // with the other one.
    expect(simulated('Ceiling light').states.dimmerState).not.toBe(30);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(simulated('Ceiling light').states.dimmerState).toBe(30);
  });

  it('is read, changed and switched, and comes back as it was stored', async () => {
    // The token gets a text that is easy to find, and the copy of `primary.info` in the next line
    // carries it into the task.
    Object.assign(primary.info, { _token: 'secret-token' });
    const unknown = { type: 'action', subtype: 'SMS', gateway: { ...primary.info }, other: { a: 1 } };
    expect(await save(task([], [unknown, element('Floor lamp', 'on')]))).toBeNull();
    // Some gateways write an empty list like this.
    Object.assign(home.gateways.home.tasks[0]!, { cloudTaskIds: {} });
    const [listed] = (await list()) as Parameters<ReturnType<typeof manager>['runTask']>[0][];
    expect(JSON.stringify(home.gateways.home.tasks)).not.toContain('secret');
    expect(listed).toMatchObject({
      name: 'Night',
      active: true,
    });
    // An action of a kind that the editors do not know keeps its place and its fields. The empty
    // object fits whatever stands second, so of that one only its presence is checked.
    expect(listed!.root.then[0].then).toMatchObject([{ other: { a: 1 } }, {}]);
    await new Promise((resolve) => manager().setTaskActive(listed!, false, resolve));
    // Switching a task off stops its triggers only: run by hand, it still acts.
    await new Promise((resolve) => manager().runTask(listed!, resolve));
    await comesTo('Floor lamp', { switchState: 'on' });
    // Saved with the id it was listed with, the task is replaced; the list below still has one
    // entry.
    expect(await save({ ...listed!, name: 'Day', active: false })).toBeNull();
    expect(await list()).toMatchObject([{ id: listed!.id, name: 'Day', active: false }]);
    await new Promise((resolve) => manager().deleteTask(listed!, resolve));
    expect(await list()).toEqual([]);
  });

  it('with a trigger of an outside cloud is known there, until it is deleted', async () => {
    const account = new MAccountHandler();
    // Without an account the cloud cannot be told of the trigger. The save must then fail as a
    // whole and leave no task behind that would wait in vain.
    account.logout();
    const keep = (record: TaskToSave) => keepTask(gateway, record).save(record);
    await expect(keep(task([{ type: 'device.status', cloud: true }], []))).rejects.toBeTruthy();
    expect(await list()).toEqual([]);
    await new Promise((success) => account.loginWithCredentials('home@example.com', 'home', true, { success }, true));
    const info = { module: 'hue', id: 'hue-1' };
    const trigger = { type: 'device.status', cloud: true, device: info, status: 'brightness', op: '>=', value: 90 };
    await keep(task([trigger], []));
    const [listed] = (await list()) as Parameters<ReturnType<typeof manager>['deleteTask']>[0][];
    // The cloud's id is kept twice: in the task's `cloudTaskIds`, and as `ruleId` in the trigger
    // it belongs to.
    const [known] = listed!.cloudTaskIds;
    expect(known).toBeDefined();
    expect(listed!.root.if).toMatchObject([{ ...trigger, ruleId: known }]);
    expect(await new Promise((resolve) => manager().deleteTask(listed!, resolve))).toBeNull();
    expect(await list()).toEqual([]);
  });

  it('of the alarm is changed only with its PIN', async () => {
    const record = { ...task([], []), isAlarmTask: true };
    // The error comes back through the callback, and the list stays empty: nothing is stored
    // before the PIN was accepted.
    expect(await save({ ...record, alarmPin: '0000' })).toMatchObject({ msg: 'pin error' });
    expect(await list()).toEqual([]);
  });
});
