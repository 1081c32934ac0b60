/** The gateways' own tasks, among them the older alarm with its PIN. */
import { CODES } from '../../www/modules/gateway/wire';
import type { SimulatedGateway, Values } from './gateway';
import { ALARM_TASK, beginDelay, checkAlarmPin as checkPin, isAlarmTask as isAlarm, setAlarmPin } from './older-alarm';
import { fail } from './refusal';
import type { TaskRecord } from './task-elements';

type Run = (gateway: SimulatedGateway, values: Values) => unknown;

/**
 * Found by its fixed id at each call, since saving puts a new object in the list; without such a
 * group the call ends in an error.
 */
const alarmTask = ({ tasks }: SimulatedGateway): Values =>
  tasks.find(({ sys, id }) => sys === 'GROUP' && id === ALARM_TASK) ?? fail('000001', 'no such group');

/** The newest is listed first, and "triggerIDs" as "triggerids". */
const add =
  (sys: string): Run =>
  ({ tasks }, { sys: _sys, pin: _pin, ...values }) => {
    // `sys` and `pin` are left out: the kind comes from the function that was called, and the PIN
    // must not show up in the list.
    const task = Object.fromEntries(Object.entries(values).map(([name, value]) => [name.toLowerCase(), value]));
    task.id ??= String(tasks.length + 1);
    // The same id may occur once in each kind, so both have to match.
    const known = tasks.findIndex((other) => other.sys === sys && other.id === task.id);
    // A known task is replaced where it stands; for a new one -1 becomes 0 and nothing is removed,
    // which puts it first.
    tasks.splice(Math.max(0, known), known < 0 ? 0 : 1, { sys, ...task });
    return { id: task.id };
  };

/**
 * Each key ends a function's name and each value is the kind stored: "addsensorevent" adds a
 * "SEVENT".
 */
const KINDS = { event: 'EVENT', sensorevent: 'SEVENT', action: 'ACTION', deviceaction: 'DEVICEACTION', group: 'GROUP' };

const setPin: Run = (gateway, { pin, newPin }) => {
  checkPin(gateway, pin);
  setAlarmPin(gateway, String(newPin));
  return {};
};

/** The app's own tasks are kept whole; those of older apps as ids of elements that are listed beside them. */
const saveTask: Run = (gateway, { task, pin }) => {
  const record = task as Values;
  const known = gateway.tasks.findIndex(({ sys, id }) => sys === 'GROUP' && id === record.id);
  // The stored task counts as well as the new one; otherwise a record without the alarm's marks
  // could replace the alarm task without a PIN.
  if (isAlarm(record) || isAlarm(gateway.tasks[known] ?? {})) checkPin(gateway, pin);
  const id = record.id ?? freeId(gateway);
  // The listed copy goes without `uxa`, while the automation below gets the record with it.
  const { uxa: _uxa, ...kept } = record;
  gateway.tasks.splice(Math.max(0, known), known < 0 ? 0 : 1, {
    ...kept,
    sys: 'GROUP',
    id,
    active: record.active ? '1' : '0',
  });
  gateway.automation.take(record);
  return { id };
};
/**
 * The lowest number that no task of any kind has: with 1, 2 and 4 taken it is "3".
 */
function freeId({ tasks }: SimulatedGateway): string {
  let id = 1;
  while (tasks.some((task) => task.id === String(id))) id++;
  return String(id);
}
const taskBy = ({ tasks }: SimulatedGateway, id: unknown): Values =>
  tasks.find((task) => task.sys === 'GROUP' && task.id === id) ?? fail('000001', 'no such task');

const taskCommand: Run = (gateway, { id, command, pin }) => {
  const task = taskBy(gateway, id);
  if (isAlarm(task)) checkPin(gateway, pin);
  // Running leaves `active` as it is; any command but "activate" then switches the task off.
  if (command === 'run') return gateway.automation.runTask(task as unknown as TaskRecord);
  task.active = command === 'activate' ? '1' : '0';
  return {};
};

export const taskFunctions: Record<string, Run> = {
  ...Object.fromEntries(Object.entries(KINDS).map(([name, sys]) => [`add${name}`, add(sys)])),
  savetask: saveTask,
  gettaskdetails: (gateway, { id }) => taskBy(gateway, id),
  taskcommand: taskCommand,
  getall: ({ tasks }) => tasks,
  delgroup: (gateway, { id, pin }) => {
    if (gateway.tasks.some((task) => task.id === id && task.sys === 'GROUP' && isAlarm(task))) checkPin(gateway, pin);
    // An unknown id is no error, and tasks of other kinds with this id stay.
    gateway.tasks = gateway.tasks.filter((task) => task.sys !== 'GROUP' || task.id !== id);
    return {};
  },
  savegroup: (gateway, { pin, active, delay = '0' }) => {
    const task = alarmTask(gateway);
    checkPin(gateway, pin);
    task.active = active;
    // The delay comes in hexadecimal here, so "1E" means 30; `setalarmdelay` reads decimal digits.
    beginDelay(gateway, Number.parseInt(String(delay), 16));
    return {};
  },
  // Both PINs come as one text, the old one in the first four characters: "12345678" changes 1234
  // to 5678.
  setsv: (gateway, { data }) => setPin(gateway, { pin: String(data).slice(0, 4), newPin: String(data).slice(4) }),

  gettask: ({ tasks }) => tasks,
  getalarminfo: ({ alarm: { active, delay } }) => ({ active: active ? '1' : '0', delay }),
  setalarmpin: setPin,
  setalarmdelay: (gateway, { pin, delay }) => {
    checkPin(gateway, pin);
    gateway.alarm.delay = Number(delay);
    return {};
  },
  setalarmactive: (gateway, { pin, active }) => {
    checkPin(gateway, pin);
    gateway.alarm.active = !!active;
    beginDelay(gateway, gateway.alarm.delay ?? 0);
    return {};
  },
  selectalarmtask: (gateway, { id, pin, isAlarmTask }) => {
    checkPin(gateway, pin);
    // Even with the right PIN, the choice can't change while the alarm is active.
    if (gateway.alarm.active) fail(CODES.invalid, 'alarm task active');
    const task = gateway.tasks.find((other) => other.id === id) ?? fail('000001', 'no such task');
    task.isAlarmTask = isAlarmTask;
    return {};
  },
};
