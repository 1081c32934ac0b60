/** What a gateway does by itself: its rules and tasks, when a device reports, at a time, and when somebody asks. */
import { isDeepStrictEqual } from 'node:util';
import { CODES } from '../../www/modules/gateway/wire';
import type { StateValue } from '../../www/script/core/records';
import { type Action, act } from './acting';
import { Clock, MINUTE } from './clock';
import type { SimulatedDevice } from './device';
import type { SimulatedGateway, Values } from './gateway';
import { runLink } from './links';
import { isAlarmTask, isGuarding } from './older-alarm';
import { fail, pause } from './refusal';
import { soundOn } from './sounding';
import { type TaskRecord, taskActions, taskConditionsHold, taskTriggers } from './task-elements';
import { commandNamed } from './telling';
import { unknownInRule, unknownInTask } from './unknown';
import {
  dateOf,
  deviceNamed,
  type Entry,
  fires,
  holds,
  isOn,
  isWithin,
  listensFor,
  type Reference,
  type Report,
  strikes,
  timeOf,
  timesAt,
} from './watching';
import { inOwnWords } from './words';

interface RuleRecord {
  name?: string;
  type?: string;
  active?: unknown;
  days?: string;
  start?: string;
  end?: string | null;
  trigger?: Entry[];
  actions?: Action[];
  checktriggers?: unknown;
  oncheckfail?: Action[];
  onchecksuccess?: Action[];
  onactivation?: Action[];
  ondeactivation?: Action[];
  devices?: Reference[];
  periods?: { start: string; value: string }[];
  [field: string]: unknown;
}

/** A function of a gateway by its name in small letters. */
type Call = (gateway: SimulatedGateway, name: string, values: Values) => unknown;

const isActive = ({ active }: RuleRecord): boolean => Number(active) === 1;
const TIMED = ['astro', 'time'];
const LOCK = '/lock';

/** Phones may have stored anything: a record that can't be run does nothing, and holds no other up. */
function eachByItself<T>(records: readonly T[], run: (record: T) => void): void {
  for (const record of records) {
    try {
      run(record);
    } catch {}
  }
}

export class Automation {
  private readonly told = new WeakMap<SimulatedDevice, Values>();
  private readonly clock = new Clock((now) => this.strike(now));
  /** How often each rule was switched: who comes home and disarms ends the delay of the front door. */
  private readonly switched = new Map<string, number>();

  constructor(
    private readonly gateway: SimulatedGateway,
    private readonly call: Call,
  ) {}

  private get rules(): [id: string, rule: RuleRecord][] {
    return [...this.gateway.records.rle] as [string, RuleRecord][];
  }
  private get tasks(): TaskRecord[] {
    return this.gateway.tasks.filter(({ root }) => root) as unknown as TaskRecord[];
  }

  /** A device of this gateway reports: every gateway of the home may wait for that. */
  reported(device: SimulatedDevice): void {
    const report: Report = { gateway: this.gateway, device, before: this.told.get(device) ?? {} };
    // Also while the gateway is off: what happens then is no news once it is on again.
    this.told.set(device, { ...device.states });
    if (!this.gateway.isRunning) return;
    for (const { automation } of this.gateway.home.others()) automation.hear(report);
  }

  private hear(report: Report): void {
    if (!this.gateway.isRunning) return;
    const now = new Date();
    eachByItself(this.rules, ([id, rule]) => {
      if (rule.type === 'link') runLink(rule, this.gateway, report, this.command.bind(this));
      else this.start(id, rule, now, (entry) => fires(entry, this.gateway, report));
    });
    if (report.gateway !== this.gateway) return;
    eachByItself(this.tasks, (task) => this.startTask(task, now, (entry) => fires(entry, this.gateway, report)));
  }
  /** Somebody presses a key of a remote control that this gateway sees. */
  heard(code: string): void {
    if (!this.gateway.isRunning) return;
    const now = new Date();
    eachByItself(this.rules, ([id, rule]) => this.start(id, rule, now, (entry) => listensFor(entry, code)));
    eachByItself(this.tasks, (task) => this.startTask(task, now, (entry) => listensFor(entry, code)));
  }

  /** A rule or task has been stored. */
  take(record: RuleRecord | TaskRecord): void {
    eachByItself([record], () => {
      const unknown = 'root' in record ? unknownInTask(record as TaskRecord) : unknownInRule(record as RuleRecord);
      for (const entry of unknown)
        this.note(record.name ?? '', `has what the gateway doesn’t know: ${JSON.stringify(entry)}`);
    });
    this.wind();
  }

  // Times

  /** Runs only while something waits for a time. */
  wind(): void {
    let isWaiting = false;
    eachByItself(this.rules, ([, { trigger = [], periods }]) => {
      isWaiting ||= !!periods || trigger.some(isTimed);
    });
    eachByItself(this.tasks, (task) => {
      isWaiting ||= taskTriggers(task, this.gateway).some(isTimed);
    });
    if (!isWaiting) return this.clock.stop();
    // What began before there was anything to wait for is not caught up with.
    if (!this.clock.isRunning) this.gateway.lastStrike = Date.now();
    this.clock.start();
  }
  private strike(now: Date): void {
    if (this.gateway.isRunning) this.startTimed(now);
    this.wind();
  }
  private startTimed(now: Date): void {
    const { gateway } = this;
    this.heatRooms(now);
    for (const time of timesAt(now)) {
      const has = (entry: Entry): boolean => strikes(entry, gateway, now, time);
      eachByItself(this.rules, ([id, rule]) => this.start(id, rule, now, has));
      eachByItself(this.tasks, (task) => this.startTask(task, now, has));
    }
  }
  /** The program was away: what was told before is no news, and a heating period may have begun meanwhile. */
  resume(): void {
    for (const device of this.gateway.devices) this.told.set(device, { ...device.states });
    soundOn(this.gateway);
    this.heatRooms(new Date());
    this.wind();
  }
  /** Also by the periods that have begun while the program was away or the gateway was off. */
  private heatRooms(now: Date): void {
    const { lastStrike } = this.gateway;
    const last = new Date(lastStrike || now.getTime() - MINUTE);
    eachByItself(this.rules, ([, rule]) => this.heat(rule, last, now));
    this.gateway.lastStrike = now.getTime();
  }

  // Rules

  private isMeant(rule: RuleRecord, now: Date): boolean {
    return isActive(rule) && isOn(rule.days, now) && isWithin(rule.start, rule.end, now);
  }
  private start(id: string, rule: RuleRecord, now: Date, has: (entry: Entry) => boolean): void {
    if (!this.isMeant(rule, now)) return;
    const trigger = firstOf(rule.trigger ?? [], has);
    if (trigger) this.trigger(id, rule, trigger);
  }
  /** Who comes home has time to disarm, and hears that it runs. */
  private trigger(id: string, rule: RuleRecord, { delay, state }: Entry): void {
    const seconds = Number(delay) || 0;
    if (!seconds) return this.execute(id, rule);
    const round = this.switched.get(id);
    const isOnStill = this.watchPower();
    void this.perform(state?.ontrigger as Action[] | undefined, rule.name);
    void pause(seconds * 1000).then(() => {
      const now = this.gateway.records.rle.get(id) as RuleRecord | undefined;
      if (now && isActive(now) && this.switched.get(id) === round && isOnStill()) this.execute(id, now);
    });
  }
  /** A gateway that was off or has started again since doesn't go on with what it was about to do. */
  private watchPower(): () => boolean {
    const { started } = this.gateway;
    return () => this.gateway.isRunning && this.gateway.started === started;
  }
  private execute(id: string, { actions, name }: RuleRecord): void {
    this.gateway.home.report(this.gateway, { kind: 'RULE', message: { type: 'RULE', id: Number(id) } });
    void this.perform(actions, name);
  }

  runRule(id: string): unknown {
    this.execute(id, this.ruleBy(id));
    return {};
  }
  private ruleBy(id: string): RuleRecord {
    return (this.gateway.records.rle.get(id) ?? fail(CODES.invalid, 'no such rule')) as RuleRecord;
  }

  /** An alarm with open windows isn't armed. */
  switchRule(id: string, on: boolean): unknown {
    const rule = this.ruleBy(id);
    const { name, trigger = [], onactivation, ondeactivation } = rule;
    if (on && Number(rule.checktriggers) === 1) {
      const isOpen = trigger.some((entry) => this.isOpen(entry));
      void this.perform(isOpen ? rule.oncheckfail : rule.onchecksuccess, name);
      if (isOpen) return fail(CODES.invalid, 'trigger active');
    }
    rule.active = on ? '1' : '0';
    this.switched.set(id, (this.switched.get(id) ?? 0) + 1);
    const message = { type: 'RULE', id: Number(id) };
    this.gateway.home.report(this.gateway, { kind: 'RULE', message }, on ? 'on' : 'off');
    for (const { state } of trigger) this.tellSensors(state, on ? 'onactivate' : 'ondeactivate');
    void this.perform(on ? onactivation : ondeactivation, name);
    return {};
  }
  /** A trigger may say what its sensor must tell; else what sets the alarm off counts as open. */
  private isOpen({ state: { devices = [], check = [], data = [] } = {} }: Entry): boolean {
    return devices.some((reference) => {
      const { states = {} } = deviceNamed(this.gateway, reference) ?? {};
      if (!check.length) return data.some((test) => holds(test, states));
      return check.some((test) => test.value in states && !holds(test, states));
    });
  }
  private tellSensors(state: Entry['state'], event: string): void {
    const { command } = (state?.[event] ?? {}) as { command?: string };
    if (!command) return;
    for (const reference of state?.devices ?? []) this.command(reference, command);
  }

  /** The temperature of the last period that has begun since then. One lasts until the next, and at most until midnight. */
  private heat(
    { name, active, days, start, end, devices = [], periods = [] }: RuleRecord,
    last: Date,
    now: Date,
  ): void {
    const before = dateOf(last) === dateOf(now) ? timeOf(last) : '';
    const period = periods.findLast((one) => before < one.start && one.start <= timeOf(now));
    if (!period || !isActive({ active }) || !isOn(days, now) || !isWithin(start, end, now)) return;
    for (const reference of devices) this.command(reference, 'temperature', Number(period.value), name);
  }

  // Tasks

  private startTask(task: TaskRecord, now: Date, has: (entry: Entry) => boolean): void {
    if (firstOf(taskTriggers(task, this.gateway), has)) this.runIfMeant(task, now);
  }
  private runIfMeant(task: TaskRecord, now: Date): void {
    if (!isActive(task) || (isAlarmTask(task) && !isGuarding(this.gateway, now))) return;
    if (taskConditionsHold(task, this.gateway, now)) this.runTask(task);
  }
  runTask(task: TaskRecord): unknown {
    void this.perform(taskActions(task, this.gateway), task.name);
    return {};
  }

  /** The cloud has seen what a rule or task waits for: rules have the same event as the state of one of their triggers. */
  startFromCloud(id: { rule?: string; task?: string }, event?: object): void {
    if (!this.gateway.isRunning) return;
    const now = new Date();
    const task = this.tasks.find((one) => one.id === id.task);
    if (task) this.runIfMeant(task, now);
    const rule = this.gateway.records.rle.get(String(id.rule)) as RuleRecord | undefined;
    if (!rule || !this.isMeant(rule, now)) return;
    this.trigger(String(id.rule), rule, rule.trigger?.find(({ state }) => isDeepStrictEqual(state, event)) ?? {});
  }

  // What is done

  /** One after another. What fails doesn't keep the rest from being done, and the journal tells why. */
  async perform(actions: Action[] = [], who = ''): Promise<void> {
    const actor = { gateway: this.gateway, automation: this, who, call: this.call };
    const isOnStill = this.watchPower();
    let isRefused = false;
    for (const action of Array.isArray(actions) ? actions : []) {
      // At least a moment: rules that start each other must not keep everybody else from their turn.
      await pause(Number(action?.delay) || 0);
      if (!isOnStill()) return;
      // Nobody is locked out by an alarm that was not armed.
      if (isRefused && action?.command === LOCK) continue;
      const isArming = action?.rule !== undefined && action.command === 'activate';
      try {
        await act(action, actor);
        if (isArming) isRefused = false;
      } catch (error) {
        if (isArming) isRefused = true;
        this.note(who, `could not do all: ${(error as Error).message}`);
      }
    }
  }
  note(who: string, what: string): void {
    this.gateway.home.journal.add({ gateway: this.gateway, rule: who, what });
  }

  private command(reference: Reference, value: string, ext?: unknown, who = 'Link'): void {
    commandNamed(this.gateway, reference, { value, ext: ext as StateValue }, inOwnWords).catch((error: Error) =>
      this.note(who, `could not do all: ${error.message}`),
    );
  }
}

/** All of them are asked, since thresholds remember that they were passed. */
const firstOf = (triggers: readonly Entry[], has: (entry: Entry) => boolean): Entry | undefined =>
  triggers.filter(has)[0];

const isTimed = (entry: Entry): boolean => TIMED.some((name) => typeof entry[name] === 'string');
