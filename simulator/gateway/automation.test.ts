/** Rules, tasks and the alarm as the home lives with them. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../home';
import { taskOf } from '../test-devices';
import type { Action } from './acting';
import type { SimulatedDevice } from './device';
import type { SimulatedGateway, Values } from './gateway';
import { forgetAll } from './restoring';

/**
 * Plays scenes in a whole simulated home whose clock is faked: a test stores rules or tasks, lets
 * time pass or devices report, and then looks at what was performed, at the journal or at the
 * states of devices. Each test gets a new home at half a minute before 22:00, so that a trigger at
 * 22:00 is close. Many rules are put straight into the records, past the requests by which an app
 * would store them; where they depend on the time, wind() has to follow.
 */
let home: Home;
let gateway: SimulatedGateway;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 5, 3, 21, 59, 30) });
  home = createHome({ patience: 0 });
  gateway = home.gateways.home;
});
afterEach(() => vi.useRealTimers());

/** A key of a remote control. */
const pressed = { type: 'ir', ir: { code: 'A' } };
/**
 * The asynchronous form lets promises settle between the timers. Ten milliseconds are enough for
 * what has been started to end when nothing has to be waited for.
 */
const pass = (milliseconds = 10): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds);
/**
 * The default for at is looked up at each call, so it is the gateway of the running test.
 */
const ask = (name: string, values: Values = {}, at = gateway): Promise<unknown> =>
  at.carryOut('/cmd', 'POST', { XC_FNC: name, ...values }, null);
/**
 * Looks through the devices of all gateways that others() gives, since a device need not belong to
 * the one under test. A name that is missing gives undefined in spite of the exclamation mark.
 */
const named = (name: string): SimulatedDevice =>
  home
    .others()
    .flatMap(({ devices }) => devices)
    .find(({ about }) => about.name === name)!;
/**
 * Entries without a text, such as those that only tell states, are left out. The newest comes
 * first, which matters to the tests that compare the whole list.
 */
const happened = (): string[] => home.journal.happenings.map(({ what }) => what ?? '').filter(Boolean);

describe('a device', () => {
  // The same address is taught in, deleted and taught in again, and must come back under another
  // sid. The second half asks the same of the ids of records below /data/dev/.
  it('has a number that nobody gets after it', async () => {
    const teach = () => ask('addSensor', { type: 'IT', adr: '1234567.8' }) as Promise<Values>;
    const first = await teach();
    await ask('delSensor', { type: 'IT', adr: '1234567.8' });
    expect((await teach()).sid).not.toBe(first.sid);
    const record = { mod: 'fritz', type: 'switch', address: 'A' };
    const add = () => gateway.carryOut('/data/dev/', 'POST', record, null) as Promise<{ id: string }>;
    const { id } = await add();
    await gateway.carryOut(`/data/dev/${id}`, 'POST', null, null);
    expect((await add()).id).not.toBe(id);
  });

  it('stays what and as it is when another gateway takes it over after a reset', async () => {
    const lamp = named('Ceiling light');
    lamp.set({ dimmerState: 40 });
    // Taken down before the reset. The other gateway is told type, address and sid but not the
    // data, so it can know the kind and the states only from the device itself.
    const { type, address: adr, sid, data } = lamp.about;
    forgetAll(gateway);
    await ask('addSensor', { type, adr, sid }, home.gateways.upstairs);
    const found = home.gateways.upstairs.devices.find(({ about }) => about.address === adr)!;
    expect([found.about.data, found.states]).toEqual([data, { ...lamp.states, dimmerState: 40 }]);
  });
});

describe('the clock', () => {
  const strikes = (trigger: object): void => {
    gateway.records.rle.set('1', { type: 'rule', active: 1, trigger: [trigger], actions: [] });
    gateway.automation.wind();
  };
  it('strikes once, also when a timer fires a millisecond early', async () => {
    const run = vi.spyOn(gateway.automation, 'perform');
    strikes({ time: '22:00', days: '1111111' });
    await pass(29_990);
    // The clock stands 10 milliseconds before 22:00 now. This is the faked clock's own function,
    // kept so that the mock does not call itself. From here on a timer due at 22:00:00.000 reads
    // 21:59:59.999; a clock that took this for too early and wound itself up for 22:00 again would
    // strike twice.
    const real = Date.now;
    vi.spyOn(Date, 'now').mockImplementation(() => real() - 1);
    await pass(90_000);
    expect(run).toHaveBeenCalledTimes(1);
  });
  it.each([
    ['01F5', '0057', 'lat=50.11&lon=8.68'],
    ['0190', '0000', 'lat=40&lon=0'],
  ])('knows the sun of its place, %s %s', async (LAT, LONG, place) => {
    // Both are tenths of a degree in hexadecimal: 01F5 is 501, so 50.1, and 0057 is 87, so 8.7.
    // The second row makes sure that a longitude of 0 counts as a place and not as a missing one.
    Object.assign(gateway.settings, { LAT, LONG });
    const { astro } = (await ask('GetSI')) as { astro: Record<string, string> };
    const url = `https://weather.sim/data/2.5/weather?${place}`;
    const { body } = await home.http({ method: 'GET', url, headers: {}, allowRedirect: false });
    const { sunrise } = JSON.parse(new TextDecoder().decode(body)).sys;
    // Four characters, such as "05:1", compare the times to ten minutes, because the place that
    // the weather is asked for has more decimals than the gateway's settings.
    expect(new Date(sunrise * 1000).toTimeString().slice(0, 4)).toBe(astro.sunrise!.slice(0, 4));
  });
  it.each([
    ['is not left out in the night to summer time', '2027-03-28T00:59:30Z'],
    ['comes once in the night to winter time', '2027-10-31T00:29:30Z'],
  ])('half past two %s', async (_name, before) => {
    // The time zone has to be set before the rule is wound up. In March the clock goes from
    // 01:59:59 to 03:00, half a minute after the start, so 02:30 doesn't exist that day. In
    // October 02:30 comes half a minute after the start and once more an hour later. Two hours
    // cover both.
    vi.stubEnv('TZ', 'Europe/Berlin');
    vi.setSystemTime(before);
    const run = vi.spyOn(gateway.automation, 'perform');
    strikes({ time: '02:30', days: '1111111' });
    await pass(2 * 3_600_000);
    // Put back before the check, so that a failure doesn't leave the zone to the tests after it.
    vi.unstubAllEnvs();
    expect(run).toHaveBeenCalledTimes(1);
  });
  it('catches up with a heating period that began while the program was away', async () => {
    const heating = named('Office heating');
    const told = vi.spyOn(heating, 'command');
    // Gives 20 degrees from 00:00 and 21 from 22:01.
    const periods = ['00:00', '22:01'].map((start, place) => ({
      start,
      command: 'temperature',
      value: `${20 + place}`,
    }));
    const devices = [{ device: { id: heating.about.sid } }];
    // Without its own rules this gateway can't tell the heating anything that would be counted
    // below.
    home.gateways.upstairs.records.rle.clear();
    const keeper = home.others().find((one) => one.devices.includes(heating))!;
    keeper.records.rle.set('1', { type: 'heatingschedule', active: 1, devices, periods });
    keeper.automation.wind();
    await pass(30_000);
    // It is 22:00 now. The period of 20 degrees has long been running, and winding up alone must
    // not tell it again.
    expect(told).not.toHaveBeenCalled();
    // Setting the time jumps over 22:01 without firing the timers, as if the program had been
    // away. The two starts in a row must still end with the 21 degrees being told.
    vi.setSystemTime(new Date(2026, 5, 3, 23, 0, 30));
    for (let start = 0; start < 2; start++) keeper.automation.resume();
    await pass();
    expect(told).toHaveBeenCalledWith(expect.objectContaining({ ext: 21 }));
  });
});

it('after a new start, what was told before is no news', () => {
  const door = named('Garden door');
  const { address } = door.about;
  const state = { devices: [{ device: { address } }], data: [{ value: 'doorState', states: ['open'] }] };
  gateway.records.rle.set('1', { type: 'rule', active: 1, trigger: [{ state }], actions: [] });
  // Set but not reported: the gateway learns of the open door only by resuming. So the first
  // report of the loop is no news, the second doesn't match, and the third makes the rule run.
  door.set({ doorState: 'open' });
  gateway.automation.resume();
  const run = vi.spyOn(gateway.automation, 'perform');
  for (const doorState of ['open', 'closed', 'open']) {
    door.set({ doorState });
    gateway.report(door);
  }
  expect(run).toHaveBeenCalledTimes(1);
});

describe('a gateway that is switched off', () => {
  // Switches the gateway as the home's own page does, by a request and not by a call, so that all
  // that hangs on it happens too.
  const power = (on: boolean): Promise<unknown> => {
    const body = new TextEncoder().encode(JSON.stringify({ key: 'home', name: 'power', value: on }));
    return home.http({ method: 'POST', url: 'http://home.sim/gateway', headers: {}, body, allowRedirect: false });
  };
  // The id is put in before each test, because it comes from the new home. The trigger below holds
  // this same object and so sees the change.
  const door = { device: { id: '' } };
  const opens = { state: { devices: [door], data: [{ value: 'doorState', states: ['open'] }] } };
  const open = (doorState: string): void => {
    named('Garden door').set({ doorState });
    gateway.report(named('Garden door'));
  };
  beforeEach(() => {
    door.device.id = named('Garden door').about.sid;
    // The door starts as closed, so that the next report of an open one is a change.
    open('closed');
  });

  it('does nothing by itself, and heats as it should once it is on again', async () => {
    const valve = named('Thermostat');
    const { rle } = gateway.records;
    // Either trigger would be enough to make the rule run: the time comes and the door opens while
    // the gateway is off.
    rle.set('1', { name: 'Night', type: 'rule', active: 1, trigger: [{ time: '22:00' }, opens], actions: [] });
    const devices = [{ device: { id: valve.about.sid } }];
    rle.set('2', { type: 'heatingschedule', active: 1, devices, periods: [{ start: '22:00', value: '17' }] });
    gateway.automation.wind();
    const told = vi.spyOn(home, 'tell');
    await power(false);
    await pass(60_000);
    open('open');
    await pass(60_000);
    // It is 22:01:30. Nothing was told, and the valve still has the 21 degrees it began with.
    expect([told.mock.calls, valve.states.state]).toEqual([[], 21]);
    await power(true);
    // The door was opened while the gateway was off, so this report must not count as an opening.
    // The heating period is different: it still lasts, and is made up for.
    open('open');
    await pass(60_000);
    expect([happened(), valve.states.state]).toEqual([[], 17]);
  });

  it('has forgotten what it was about to do', async () => {
    const trigger = [{ ...opens, delay: '30' }];
    gateway.records.rle.set('9997', { type: 'alarm', name: 'Alarm', active: '1', trigger, actions: [] });
    open('open');
    // The alarm would go off 20 seconds from now. Switching off must drop that wait, and switching
    // on must not take it up again.
    await pass(10_000);
    await power(false);
    await power(true);
    await pass(60_000);
    expect(happened()).toEqual([]);
  });
});

it('whoever is seen by the cloud has as much time to disarm as at any other trigger', async () => {
  const state = { sys: 'nuki', data: { connection: '1', id: 'nuki-1', state: 'state' }, comp: { operator: '=' } };
  const trigger = [{ state, delay: '30' }];
  gateway.records.rle.set('5', { type: 'rule', name: 'Intruder', active: 1, trigger, actions: [] });
  // A copy is handed over, so the trigger and its delay have to be found by content and not by
  // being the same object.
  gateway.automation.startFromCloud({ rule: '5' }, structuredClone(state));
  await pass(29_000);
  expect(happened()).toEqual([]);
  await pass(2000);
  expect(happened()).toEqual(['has run']);
});

it('a threshold that was passed together with another one is not passed again by the next report', async () => {
  const air = named('Bathroom air');
  const data = [
    { value: 'temperature', comp: { operator: '>=', value: 25 } },
    { value: 'humidity', comp: { operator: '>=', value: 70 } },
  ];
  const devices = [{ device: { id: air.about.sid } }];
  // Two triggers of one rule, each with one threshold.
  const trigger = data.map((test) => ({ state: { devices, data: [test] } }));
  gateway.records.rle.set('1', { name: 'Air', type: 'rule', active: 1, trigger, actions: [] });
  // At 75 both thresholds are passed in one report, and the rule runs once. At 76 both are still
  // exceeded: if just the first trigger had been noted as met, the humidity would seem newly
  // passed and the rule would run again.
  for (const humidity of [60, 75, 76]) {
    air.set({ temperature: humidity > 60 ? 26 : 20, humidity });
    gateway.report(air);
  }
  expect(happened()).toEqual(['has run']);
});

describe('the alarm', () => {
  const open = (doorState: string): void => {
    const door = named('Garden door');
    door.set({ doorState });
    gateway.report(door);
  };
  // The fields given come last, so a test can override anything here, such as whether the alarm is
  // armed.
  const guard = (fields: object): void => {
    const state = {
      devices: [{ device: { address: named('Garden door').about.address } }],
      data: [{ value: 'doorState', states: ['open'] }],
    };
    const trigger = [{ state, delay: '30' }];
    gateway.records.rle.set('9997', { type: 'alarm', name: 'Alarm', active: '1', trigger, actions: [], ...fields });
  };

  it('forgets who came home once it is disarmed, also when it is armed again', async () => {
    open('closed');
    guard({});
    open('open');
    await pass(10_000);
    // Ten of the 30 seconds have gone. Disarming has to end the wait for good: if arming again let
    // it go on, the alarm would go off 20 seconds later.
    gateway.automation.switchRule('9997', false);
    gateway.automation.switchRule('9997', true);
    await pass(60_000);
    expect(happened()).not.toContain('has gone off');
  });

  it('that was not armed locks nobody out', async () => {
    open('open');
    guard({ checktriggers: '1', active: '0' });
    // Arms first, then locks. With the door open arming fails, and what follows in the scene must
    // not happen, or somebody would stand before a locked gateway with the alarm off.
    const key: Action[] = [{ rule: 9997, command: 'activate' }, { command: '/lock' }];
    gateway.records.act.set('1', key);
    await ask('runAction', { action: 1 });
    await pass();
    expect(gateway.isLocked).toBe(false);
    open('closed');
    await ask('runAction', { action: 1 });
    await pass();
    expect(gateway.isLocked).toBe(true);
  });

  it('is heard for as long as it was told, whatever ended meanwhile', async () => {
    const about = { type: 'HM', adr: 'HmIP.1', data: 'ip_siren', _ver: 'k2+' };
    await ask('addSensor', about);
    const siren = gateway.devices.at(-1)!;
    const sound = (data: string): Promise<unknown> => ask('SendSC', { type: 'HM', address: 'HmIP.1', data });
    // Two sounds, two seconds apart. The end of the first must not silence the second, which is
    // still on 100 seconds after it was told and off after 125. Resuming in between must neither
    // cut it short nor make it endless.
    await sound('triggerAlarm12,0,3,0');
    await pass(2000);
    await sound('triggerAlarm1,1,2,1');
    await pass(100_000);
    expect(siren.states.state).toBe('on');
    gateway.automation.resume();
    await pass(25_000);
    expect(siren.states.state).toBe('off');
    await sound('triggerAlarm:alarmAudio=FREQUENCY_RISING,alarmDur=1,alarmDurUnit=M');
    // A duration of 0 ends the sound at once, although the one before was to last a minute.
    await sound('triggerAlarm:alarmAudio=FREQUENCY_RISING,alarmDur=0,alarmDurUnit=S');
    expect(siren.states.state).toBe('off');
  });

  it.each([
    ['workshop', 'setAlarmActive', { pin: '4861', active: true }],
    ['cellar', 'saveGroup', { id: 'FF', pin: '4861', active: '1', delay: '1E' }],
  ] as const)('of the older %s guards with its tasks once whoever armed it has left', async (key, name, values) => {
    const at = home.gateways[key];
    at.alarm = { delay: 30, ...(key === 'cellar' && { pin: '4861' }) };
    // The two gateways mark the task of the alarm differently: one by the id FF, the other by a
    // field. The delay differs as well, since the cellar's request gives 30 seconds as 1E.
    const own = key === 'cellar' ? { id: 'FF', active: '0' } : { isAlarmTask: true };
    at.tasks = [{ sys: 'GROUP', ...taskOf([pressed]), ...own }];
    const run = vi.spyOn(at.automation, 'perform');
    // Each call presses the key and gives the number of runs so far, so asking is itself part of
    // the test: 0 before arming, 0 after 29 seconds, 1 after 31.
    const rings = (): number => {
      at.automation.heard('A');
      return run.mock.calls.length;
    };
    expect(rings()).toBe(0);
    await ask(name, values, at);
    await pass(29_000);
    expect(rings()).toBe(0);
    await pass(2000);
    expect(rings()).toBe(1);
    if (key === 'workshop')
      await expect(ask('selectAlarmTask', { id: '1', pin: '4861' }, at)).rejects.toThrow('alarm task active');
  });
});

// Each row has a condition, times of 3 June at which it is met, and times at which it isn't. The
// first span goes over midnight. The other two fail at a fitting time of day, because one ended
// the day before and the other begins the day after.
it.each([
  [{ type: 'timespan', startTime: '22:00', endTime: '06:00' }, ['23:30', '05:00'], ['07:00', '21:00']],
  [{ type: 'timespan', startTime: '09:00', endTime: '15:00', end: '2026-06-02' }, [], ['12:00']],
  [{ type: 'timer', op: '>=', time: '12:00', start: '2026-06-04' }, [], ['13:00']],
])('a task’s condition %o', async (condition, met, unmet) => {
  const task = taskOf([pressed]);
  task.root.then[0].if.push(condition);
  gateway.tasks = [{ sys: 'GROUP', ...task }];
  const run = vi.spyOn(gateway.automation, 'perform');
  const runsAt = (time: string): boolean => {
    // Earlier runs are wiped, so the answer is about this time alone.
    run.mockClear();
    vi.setSystemTime(new Date(`2026-06-03T${time}:00`));
    gateway.automation.startFromCloud({ task: '1' });
    return run.mock.calls.length > 0;
  };
  expect([met.map(runsAt), unmet.map(runsAt)]).toEqual([met.map(() => true), unmet.map(() => false)]);
});

it('what leaves the house, or is not there, stands in the journal', async () => {
  const send = { type: 'action', subtype: 'EMAIL', message: { message: 'Rain!', recipients: 'a@example.com' } };
  const led = { type: 'action', subtype: 'command', gwRgb: true, command: { ref: { value: 'ledYellow' } } };
  const sound = {
    type: 'action',
    subtype: 'audio',
    device: { ip: '10.23.42.44' },
    command: { file: 'public/alert1.mp3' },
  };
  const gone = {
    type: 'action',
    subtype: 'command',
    device: { type: 'IT', address: '9' },
    command: { ref: { value: 'on' } },
  };
  // The device that is missing comes last. Its failure is noted, while the mail, the light and the
  // sound before it have had their effect.
  gateway.tasks = [{ sys: 'GROUP', ...taskOf([], [send, led, sound, gone]) }];
  await ask('TaskCommand', { id: '1', command: 'run' });
  await pass(100);
  expect(happened()).toEqual(['could not do all: device does not answer', 'would send “Rain!” to a@example.com']);
  expect(gateway.light).toBe('04');
  // The address is that of the kitchen's Sonos player. Its entry tells a state and no text, which
  // is why happened() doesn't show it.
  expect(home.journal.happenings.map(({ states }) => states)).toContainEqual({ plays: 'alert1.mp3' });
});

it('what a gateway doesn’t know of a rule or a task stands in the journal as soon as it is stored', async () => {
  const season = { season: 'winter' };
  // Of the two conditions the span of time is known and the season is not, and only the latter may
  // be complained of. The same goes for the task, whose key is known.
  const block = { if: { and: [{ time: { from: '07:00', until: '09:00' } }, season] } };
  await gateway.carryOut('/data/rle/', 'POST', { name: 'Frost', trigger: [{ time: '07:00' }], actions: [block] }, null);
  await ask('saveTask', { task: taskOf([{ type: 'season' }, pressed]) });
  expect(happened()).toEqual([
    'has what the gateway doesn’t know: {"type":"season"}',
    'has what the gateway doesn’t know: {"season":"winter"}',
  ]);
});

it('devices behind clouds are members of groups, schedules and links', async () => {
  const told = vi.spyOn(home, 'commandCloud').mockResolvedValue();
  const member = { device: { mod: 'cloud', sys: 'hue', data: { device: 'hue-1' } } };
  const gone = { device: { type: 'switch', sys: 'IT', address: '9' } };
  // The missing device stands first on purpose: the two after it must be told all the same.
  gateway.records.grp.set('1', { devices: [gone, member, { device: { id: named('Floor lamp').about.sid } }] });
  await ask('command', { group: 1, value: 'on' });
  expect(told).toHaveBeenLastCalledWith(gateway, 'hue', { device: 'hue-1', command: 'on', value: undefined });
  expect(named('Floor lamp').states.switchState).toBe('on');
  const link = {
    device: { device: { id: named('Garden door').about.sid } },
    values: [{ command: 'toggle', value: 'doorState', states: ['open'] }],
  };
  // A link works without a group or a command: the report of the open door is what sends toggle to
  // its member.
  gateway.records.rle.set('1', { type: 'link', devices: [member], link });
  named('Garden door').set({ doorState: 'open' });
  gateway.report(named('Garden door'));
  expect(told).toHaveBeenLastCalledWith(gateway, 'hue', { device: 'hue-1', command: 'toggle', value: undefined });
});

it('devices behind clouds do what they are told, or refuse it', async () => {
  // The account has to be connected to the service before its devices can be told anything.
  home.services.accounts[0]!.connections.add('novoferm');
  const tell = (command: string) => home.commandCloud(gateway, 'novoferm', { device: 'novoferm-1', command });
  await expect(tell('on')).rejects.toThrow('knows no “on”');
  await tell('up');
  // The door takes its time, so its state is looked at when it has arrived.
  await pass(10_000);
  expect(home.services.cloud.novoferm![0]!.states.state).toBe('opened');
});

it('a locked gateway still drives all kinds of devices, and tells how they are', async () => {
  gateway.isLocked = true;
  const { address: adr } = gateway.devices.find(({ about }) => about.type === 'IN')!.about;
  // These three need no check of their own, since a refusal would reject and fail the test.
  // Deleting, which changes what the gateway has, is refused.
  await ask('Send2', { code: 'A' });
  await ask('inGetState', { adr });
  await ask('zwavePoll', { nodes: [] });
  await expect(ask('delSensor', { type: 'IN', adr })).rejects.toThrow('gateway locked');
});

it('rules are switched from outside only when the owner allows it', async () => {
  gateway.records.rle.set('1', { type: 'rule', active: 0 });
  const url = new URL('https://remote.cloud.sim/cmd');
  const body = JSON.stringify({ XC_FNC: 'RuleCommand', rule: 1, command: 'activate' });
  const request = { method: 'POST', url, path: '/cmd', query: new URLSearchParams(), headers: {}, body };
  const active = async (): Promise<unknown> => {
    // The answer itself is not looked at; what counts is whether the rule in the records has
    // changed. The number 0 means that it was left alone, and the text '1' that the command got
    // through.
    await gateway.answer(request);
    return (gateway.records.rle.get('1') as Values).active;
  };
  expect(await active()).toBe(0);
  await gateway.carryOut('/config', 'POST', { rcs: 1 }, null);
  expect(await active()).toBe('1');
});
