/** What a gateway does by itself: its rules and tasks, when a device reports, at a time, and when somebody asks. */
import { CODES } from '../../www/modules/gateway/wire';
import type { StateValue } from '../../www/script/core/records';
import type { SimulatedDevice } from './device';
import { carryOut } from './drives';
import type { SimulatedGateway, Values } from './gateway';
import { follow } from './links';
import { fail, pause } from './refusal';
import { type TaskRecord, taskActions, taskConditionsHold, taskTriggers } from './task-elements';
import {
  deviceNamed,
  type Entry,
  fires,
  gatewayNamed,
  holds,
  isMet,
  isOn,
  isWithin,
  listensFor,
  type Reference,
  type Report,
  strikes,
  timeOf,
} from './watching';
import { inOwnWords } from './words';

/** One thing that a rule, an action scene or the alarm does. */
export interface Action {
  delay?: number;
  command?: unknown;
  value?: unknown;
  gateway?: unknown;
  id?: unknown;
  group?: unknown;
  rule?: unknown;
  action?: unknown;
  device?: Values;
  if?: { and?: Entry[]; or?: Entry[] };
  then?: Action[];
  else?: Action[];
  [field: string]: unknown;
}
interface RuleRecord {
  type?: string;
  active?: unknown;
  days?: string;
  start?: string;
  end?: string | null;
  trigger?: Entry[];
  actions?: Action[];
  checktriggers?: unknown;
  oncheckfail?: Action[];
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
const MINUTE = 60_000;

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
  private clock: ReturnType<typeof setTimeout> | undefined;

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
    this.told.set(device, { ...device.states });
    for (const { automation } of this.gateway.home.others()) automation.hear(report);
  }

  private hear(report: Report): void {
    const now = new Date();
    eachByItself(this.rules, ([id, rule]) => {
      if (rule.type === 'link') follow(rule, this.gateway, report, this.command.bind(this));
      else this.start(id, rule, now, (entry) => fires(entry, this.gateway, report));
    });
    if (report.gateway !== this.gateway) return;
    eachByItself(this.tasks, (task) => this.startTask(task, now, (entry) => fires(entry, this.gateway, report)));
  }
  /** Somebody presses a key of a remote control that this gateway sees. */
  heard(code: string): void {
    const now = new Date();
    eachByItself(this.rules, ([id, rule]) => this.start(id, rule, now, (entry) => listensFor(entry, code)));
    eachByItself(this.tasks, (task) => this.startTask(task, now, (entry) => listensFor(entry, code)));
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
    clearTimeout(this.clock);
    if (!isWaiting) return;
    this.clock = setTimeout(() => this.strike(new Date()), MINUTE - (Date.now() % MINUTE));
    this.clock.unref?.();
  }
  private strike(now: Date): void {
    eachByItself(this.rules, ([id, rule]) => {
      if (rule.type === 'heatingschedule') this.heat(rule, now);
      else this.start(id, rule, now, (entry) => strikes(entry, now));
    });
    eachByItself(this.tasks, (task) => this.startTask(task, now, (entry) => strikes(entry, now)));
    this.wind();
  }

  // Rules

  private start(id: string, rule: RuleRecord, now: Date, has: (entry: Entry) => boolean): void {
    if (!isActive(rule) || !isOn(rule.days, now) || !isWithin(rule.start, rule.end, now)) return;
    const trigger = (rule.trigger ?? []).filter(has)[0];
    if (!trigger) return;
    // Who comes home has time to disarm, and hears that it runs.
    const seconds = Number(trigger.delay) || 0;
    if (!seconds) return void this.execute(id, rule);
    void this.perform(trigger.state?.ontrigger as Action[] | undefined);
    void pause(seconds * 1000).then(() => {
      const now = this.gateway.records.rle.get(id) as RuleRecord | undefined;
      if (now && isActive(now)) this.execute(id, now);
    });
  }
  private execute(id: string, { actions }: RuleRecord): void {
    this.gateway.home.report(this.gateway, { kind: 'RULE', message: { type: 'RULE', id: Number(id) } });
    void this.perform(actions);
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
    const { trigger = [], checktriggers, oncheckfail, onactivation, ondeactivation } = rule;
    if (on && Number(checktriggers) === 1 && trigger.some((entry) => this.isOpen(entry))) {
      void this.perform(oncheckfail);
      return fail(CODES.invalid, 'trigger active');
    }
    rule.active = on ? '1' : '0';
    this.gateway.home.report(this.gateway, { kind: 'RULE', message: { type: 'RULE', id: Number(id) } });
    for (const { state } of trigger) this.tellSensors(state, on ? 'onactivate' : 'ondeactivate');
    void this.perform(on ? onactivation : ondeactivation);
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

  /** The temperature of the period that begins. */
  private heat({ active, days, start, end, devices = [], periods = [] }: RuleRecord, now: Date): void {
    const period = periods.find((one) => one.start === timeOf(now));
    if (!period || !isActive({ active }) || !isOn(days, now) || !isWithin(start, end, now)) return;
    for (const reference of devices) this.command(reference, 'temperature', Number(period.value));
  }

  // Tasks

  private startTask(task: TaskRecord, now: Date, has: (entry: Entry) => boolean): void {
    if (!isActive(task) || !taskTriggers(task, this.gateway).some(has)) return;
    if (taskConditionsHold(task, this.gateway, now)) this.runTask(task);
  }
  runTaskBy(id: string): void {
    const task = this.tasks.find((one) => one.id === id);
    if (task && isActive(task)) this.runTask(task);
  }
  runTask(task: TaskRecord): unknown {
    void this.perform(taskActions(task, this.gateway));
    return {};
  }

  // What is done

  /** One after another. What fails doesn't keep the rest from being done. */
  async perform(actions: Action[] = []): Promise<void> {
    for (const action of Array.isArray(actions) ? actions : []) {
      // Rules that start each other must not keep everybody else from their turn.
      await pause(0);
      try {
        await this.carryOut(action);
      } catch {}
    }
  }

  private async carryOut(action: Action): Promise<void> {
    const { delay, command, rule, action: scene, id, group, value } = action;
    if (action.if) return this.perform(this.holds(action.if) ? action.then : action.else);
    if (delay) await pause(delay);
    if (rule !== undefined) {
      if (command === 'execute') this.runRule(String(rule));
      else this.switchRule(String(rule), command === 'activate');
    } else if (scene !== undefined && scene !== null) {
      await this.perform(this.gateway.records.act.get(String(scene)) as Action[]);
    }
    const target = gatewayNamed(this.gateway, action.gateway);
    if (!target || typeof command !== 'string') return;
    if (action.device?.mod === 'cloud') return this.tellCloud(action, command);
    if (command === '/lock') target.isLocked = true;
    else if (command.startsWith('/cmd')) {
      const query = Object.fromEntries(new URLSearchParams(command.slice('/cmd?'.length)));
      const { XC_FNC, ...values } = (value as Values | undefined) ?? query;
      await this.call(target, String(XC_FNC).toLowerCase(), values);
    } else if (id !== undefined || group !== undefined) {
      await this.call(target, 'command', { ...(group === undefined ? { id } : { group }), value: command, ext: value });
    }
  }
  private tellCloud({ device, value }: Action, command: string): Promise<void> {
    const { sys, data } = device as { sys: string; data: Values };
    return this.gateway.home.commandCloud(this.gateway, sys, { ...data, command, value });
  }
  private holds({ and, or }: NonNullable<Action['if']>): boolean {
    const now = new Date();
    const met = (entry: Entry): boolean => isMet(entry, this.gateway, now);
    return or ? or.some(met) : (and ?? []).every(met);
  }

  private command(reference: Reference, name: string, ext?: unknown): void {
    const { group, gateway } = reference as { group?: unknown; gateway?: unknown };
    const at = gatewayNamed(this.gateway, reference.device?.gateway ?? gateway);
    if (group !== undefined && at) return void this.call(at, 'command', { group, value: name, ext });
    const device = deviceNamed(this.gateway, reference);
    if (!device || !at) return;
    carryOut(at, device, inOwnWords(device, { value: name, ext: ext as StateValue }));
  }
}

const isTimed = (entry: Entry): boolean => TIMED.some((name) => typeof entry[name] === 'string');
