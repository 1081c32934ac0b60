/**
 * The alarm before the alarm rules: a task with the id "FF" that is armed with a PIN, or functions of the K2+. Both
 * handlers offer the same operations, each with one options object; a new one is made for each use.
 */
import { ALARM_TASK, ALARM_TASK_NAME, type Task, taskManager } from '../../../modules/taskmanager';
import { CFG } from '../../core/config';
import { type GatewayError, type Params, type Reply, unlessDone } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import { asSwitch, optional } from '../../core/readers';
import type { GatewayRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import { ask, MGateway, uxaGateways } from '../gateway';
import { readSingle } from '../single-record';
import { storeInfo } from '../stored-gateways';
import { isSilence } from './insisting';

export interface AlarmOptions {
  gw: GatewayRecord;
  // biome-ignore lint/suspicious/noExplicitAny: each operation has a result of its own.
  success?: (result?: any) => void;
  // biome-ignore lint/suspicious/noExplicitAny: an error of the gateway, {msg}, a text, or nothing without an answer.
  failure?: (error?: any, reply?: Reply) => void;
  pin?: string;
  newPin?: string;
  /** Seconds: a number for the K2+, hexadecimal text for all others, where "1E" is 30. */
  delay?: string | number;
  active?: boolean;
  id?: string;
  isAlarmTask?: boolean;
}
type Operation = (options: AlarmOptions) => void;

interface AlarmState {
  id: string;
  active: boolean;
  delay: number;
  actionsids: unknown;
  conditionids: unknown;
  triggerids: unknown;
}

export const NO_ALARM_TASK = 'no alarm task';
const WRONG_PIN = '010000';

abstract class OlderAlarm {
  abstract getState: Operation;

  getIcon({ gw, success, failure }: AlarmOptions): void {
    const tell = (active?: boolean): void =>
      success?.(MUI.icon(`dashboard/alarm_${active ? 'active' : 'inactive'}.png`));
    if (MDemoHandler.isDemo()) tell(true);
    else this.getState({ gw, success: (state: AlarmState) => tell(state.active), failure });
  }
}

/** One function of the K2+, and the options that it is sent. */
const k2Plus =
  (name: string, ...fields: (keyof AlarmOptions)[]): Operation =>
  (options) => {
    const gateway = MGateway.getUXA(options.gw)!;
    const values = Object.fromEntries(fields.map((field) => [field, options[field]]));
    gateway.executeRequestK2Plus({ XC_FNC: name, ...values, at: gateway._at }, (answer) => {
      if (answer?.data) options.success?.(answer.data);
      else options.failure?.(answer?.error);
    });
  };

export class MKxProAlarmHandler extends OlderAlarm {
  getState = k2Plus('GetAlarmInfo');
  setPin = k2Plus('SetAlarmPin', 'pin', 'newPin');
  setDelay = k2Plus('SetAlarmDelay', 'pin', 'delay');
  setActive = k2Plus('SetAlarmActive', 'pin', 'active');
  getTasks = k2Plus('GetTask');
  /** Adds a task to the alarm, or takes it out. */
  selectAlarmTask = k2Plus('SelectAlarmTask', 'id', 'pin', 'isAlarmTask');
}

export class MKxAlarmHandler extends OlderAlarm {
  getState: Operation = (options) => this.getAlarmTask(options);

  getTasks(options: AlarmOptions): void {
    post(options, 'GetAll', {});
  }

  getAlarmTask({ gw, success, failure }: AlarmOptions): void {
    const found = (tasks: Reply[]): void => {
      const task = Array.isArray(tasks) && tasks.find(({ id }) => id === ALARM_TASK);
      if (task) success?.(stateOf(task, gw));
      else failure?.(NO_ALARM_TASK);
    };
    post({ gw, success: found, failure }, 'GetAll', {});
  }

  setPin(options: AlarmOptions): void {
    post(options, 'SetSV', { id: 'PIN', data: `${options.pin}${options.newPin}` });
  }

  /** These gateways are told the delay with every arming. */
  setDelay({ gw, delay, success }: AlarmOptions): void {
    storeInfo(gw, { _alarmDelay: delay });
    success?.();
  }

  setActive(options: AlarmOptions): void {
    const { gw, pin, active } = options;
    const delay = secondsOf(gw).toString(16).toUpperCase().padStart(2, '0');
    post(options, 'saveGroup', { id: ALARM_TASK, pin, active: active ? '1' : '0', ...(active && { delay }) });
  }

  selectAlarmTask(): never {
    throw new Error('Not available for KX');
  }

  createAlarmTaskIfMissing({ gw, success, failure }: AlarmOptions): void {
    listAlarmTask(gw);
    const { defaultPin: pin, unsetPin } = CFG.alarm;
    const setPin = (refused = failure): void =>
      this.setPin({ gw, pin: unsetPin, newPin: pin, success, failure: refused });
    /** Where an answer got lost, it is sent all the same: nobody could ever arm a task that was left without its PIN. */
    const refused: AlarmOptions['failure'] = (error, reply) => (isSilence(error) ? setPin() : failure?.(error, reply));
    const create = async (): Promise<void> => {
      const [unread, known] = await readSingle(MGateway.getUXA(gw)!, 'GetTaskDetails', { id: ALARM_TASK });
      if (unread) return failure?.(unread);
      if (known) return success?.(stateOf(known, gw));
      const task = { id: ALARM_TASK, active: '0', pin, triggerIDs: '', actionIDs: '' };
      post({ gw, success: () => setPin(refused), failure: refused }, 'AddGroup', task);
    };
    const missing = (error: unknown, reply?: Reply): void =>
      error === NO_ALARM_TASK ? void create() : failure?.(error, reply);
    this.getAlarmTask({ gw, success, failure: missing });
  }
}

export type OlderAlarmHandler = MKxAlarmHandler | MKxProAlarmHandler;

/** A gateway may also refuse inside a reply that came without an error. What it has carried out it may confirm with nothing. */
function post({ gw, success, failure }: AlarmOptions, name: string, params: Params): void {
  MGateway.getUXA(gw)!._executeRequest(name, params, null, (error, reply) => {
    const refusal: Partial<GatewayError> | null = error ?? reply?.error ?? (reply?.code ? reply : null);
    if (!refusal) success?.(reply);
    else failure?.(refusal?.code === WRONG_PIN ? { msg: 'pin error' } : refusal, reply);
  });
}

const secondsOf = ({ info }: GatewayRecord): number => Number.parseInt(String(info._alarmDelay ?? ''), 16) || 0;

const stateOf = (task: Reply, gw: GatewayRecord): AlarmState => ({
  id: ALARM_TASK,
  active: !!optional(asSwitch)(task.active),
  delay: secondsOf(gw),
  actionsids: task.actionids ?? null,
  conditionids: task.conditionids ?? null,
  triggerids: task.triggerids ?? null,
});

/** The screens of tasks tell the alarm task apart by this list. */
function listAlarmTask(gw: GatewayRecord): void {
  const tasks = (gw.info.tasks ?? []) as { id: string; name: string }[];
  if (tasks.some(({ id }) => id === ALARM_TASK)) return;
  storeInfo(gw, { tasks: [...tasks, { id: ALARM_TASK, name: ALARM_TASK_NAME }] });
}

/** The older alarm's tasks at all gateways, and whether each gateway has told. */
export async function readAlarmTasks(gateways = uxaGateways()): Promise<{ tasks: Task[]; isComplete: boolean }> {
  const asked = gateways.filter((record) => !MGateway.isK2Plus(record)).map((record) => MGateway.getUXA(record)!);
  return new Promise((resolve) =>
    taskManager.getAllTasks(asked, (error, found) =>
      resolve({ tasks: found.filter(({ id }) => id === ALARM_TASK), isComplete: !error }),
    ),
  );
}

/** A task that starts nothing is left over from before the alarm rules. */
export async function removeEmptyAlarmTask(gw: GatewayRecord): Promise<void> {
  const [task] = (await readAlarmTasks([gw])).tasks;
  if (!task || !isEmptyTask(task)) return;
  const unread = await new Promise((resolve) => taskManager.fetchDetailData(task, resolve));
  if (!unread && isEmptyTask(task)) await removeAlarmTask(task, CFG.alarm.defaultPin);
}

/** A gateway that refuses goes on guarding. */
export async function removeAlarmTask(task: Task, alarmPin: string): Promise<void> {
  const refusal = await new Promise((resolve) => taskManager.deleteTask({ ...task, alarmPin }, resolve));
  const isGone = async (): Promise<boolean> => {
    const [error, known] = await readSingle(task.uxa, 'GetTaskDetails', { id: ALARM_TASK });
    return !error && !known;
  };
  if (!(await unlessDone(refusal, isGone))) await ask(task.uxa, 'disableAlarmTask');
}

export const isEmptyTask = ({ root }: Task): boolean => {
  const [block] = root.then;
  return !root.if.length && !block.if.length && !block.then.length;
};
