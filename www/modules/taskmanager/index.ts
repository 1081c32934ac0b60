/** The task manager module: the timer tasks that the home gateways of all generations keep and run. */
import {
  type Done,
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Reply,
} from '../../script/core/gateway';
import { asSwitch, isRecord, optional } from '../../script/core/readers';
import { held, released } from '../gateway/held';
import { CODES } from '../gateway/wire';
import { CloudTasks } from './cloud';
import { withMessage } from './messages';
import { withPublicInfo } from './public';

export { publicInfo } from './public';

/** A trigger, condition or action. Until its details were fetched it has its id alone. */
export interface TaskElement {
  id?: string;
  type?: string;
  subtype?: string;
  /** Made by the app for itself, and never shown. */
  internal?: boolean;
  [field: string]: unknown;
}
export interface TaskRoot {
  type: 'root';
  /** Triggers. */
  if: TaskElement[];
  /** One block of conditions and actions. */
  then: [{ type: 'condition'; if: TaskElement[]; then: TaskElement[] }];
}

export interface Task {
  id: string;
  name: string;
  active: boolean;
  /** Belongs to the alarm: changed only with its PIN. */
  isAlarmTask: boolean;
  /** Needed for changes of an alarm task, never kept. */
  alarmPin?: string;
  /** What the cloud keeps for this task. */
  cloudTaskIds: (string | number)[];
  espActionIds?: unknown;
  /** The gateway that keeps the task. */
  uxa: GatewayObject;
  root: TaskRoot;
}
/** One without an id is new. */
export type TaskToSave = Omit<Task, 'id'> & { id?: string };

/** The older alarm is the task with this id. Its gateway gives it no name. */
export const ALARM_TASK = 'FF';
export const ALARM_TASK_NAME = 'Alarmtask';

type Finished = (error: GatewayError | null, reply?: Reply, id?: string) => void;

class TaskManager {
  readonly _cloudTM = new CloudTasks();

  // Callers set all that they have before each use; whatever was set last counts. Some of it isn't needed here.

  setSystemData(_store: unknown): this {
    return this;
  }
  setWebserviceUrl(_url: string): this {
    return this;
  }
  setAuth(authorization: string | null | undefined): this {
    this._cloudTM.authorization = authorization ?? null;
    return this;
  }
  setCloudAccessUrl(host: string): this {
    this._cloudTM.host = host;
    return this;
  }
  setCloudService(_service: unknown): this {
    return this;
  }

  /** An error of some gateways comes with the tasks of the others. */
  getAllTasks(gateways: GatewayObject[], done: (error: GatewayError | null, tasks: Task[]) => void): void {
    const readings = gateways.map(
      (gateway) =>
        new Promise<{ error: GatewayError | null; tasks: Task[] }>((resolve) =>
          readEntries(gateway, (error, entries) =>
            resolve({
              error,
              tasks: isList(entries) ? entries.filter(isTask).map((entry) => toTask(entry, gateway)) : [],
            }),
          ),
        ),
    );
    void Promise.all(readings).then((answers) => {
      const failed = answers.find(({ error }) => error);
      done(
        failed?.error ?? null,
        answers.flatMap(({ tasks }) => tasks),
      );
    });
  }

  /** Another phone may have changed the task since it was listed: an editor begins with what the gateway has now. */
  fetchDetailData(task: Task, done: (error: GatewayError | null) => void): void {
    task.uxa._executeRequest('GetTaskDetails', { id: task.id }, null, (error, entry) => {
      if (error || !entry) return done(error ?? gatewayError(NO_ANSWER, 'no details'));
      task.root = rootOf(entry, task.uxa);
      done(null);
    });
  }

  /** The task alone, whatever the cloud watches for it. */
  saveTask(task: TaskToSave, done: Finished): void {
    const refusal = refusalOf(task);
    if (refusal) done(refusal);
    else void store(task).then((answer) => done(...answer));
  }
  /** Has the cloud start a task at some of its triggers, and gives the ids of what it keeps for that. */
  watch(uxa: GatewayObject, id: string, triggers: readonly unknown[], known: CloudIds): Promise<CloudIds> {
    return this._cloudTM.watch(uxa, known, triggers, { cmd: 'api/task', data: { task: id, command: 'run' } });
  }

  deleteTask(task: Task, done: Done): void {
    const { id, alarmPin, uxa, cloudTaskIds } = task;
    const refusal = refusalOf(task);
    if (refusal) return done(refusal);
    // What the cloud keeps would start another task that gets this id later.
    this.watch(uxa, id, [], cloudTaskIds ?? []).then(
      () => uxa._executeRequest('DelGroup', { id, ...(alarmPin && { pin: alarmPin }) }, null, done),
      done,
    );
  }
  setTaskActive(task: Task, active: boolean, done: Done): void {
    command(task, active ? 'activate' : 'deactivate', done);
  }
  runTask(task: Task, done: Done): void {
    command(task, 'run', done);
  }
}

type CloudIds = Task['cloudTaskIds'];
/** An outside device's state, which only the cloud sees. */
export const isWatched = ({ cloud }: TaskElement): boolean => !!cloud;

/** Lists tell by `ruleId` that the cloud starts a task. */
export function withCloudIds<T extends Pick<Task, 'root'>>(task: T, cloudTaskIds: CloudIds): T {
  const [ruleId] = cloudTaskIds;
  const triggers = task.root.if.map((trigger) => (isWatched(trigger) ? { ...trigger, ruleId } : trigger));
  return { ...task, root: { ...task.root, if: triggers }, cloudTaskIds };
}

/** Not every gateway asks for the PIN by itself. */
const refusalOf = ({ isAlarmTask, alarmPin }: TaskToSave): GatewayError | null =>
  isAlarmTask && !alarmPin ? gatewayError(CODES.pin, 'pin error') : null;

function command(task: Task, name: string, done: Done): void {
  const { id, uxa, alarmPin } = task;
  const refusal = refusalOf(task);
  if (refusal) return done(refusal);
  const pin = alarmPin && { pin: alarmPin };
  uxa._executeRequest('TaskCommand', { id, command: name, ...pin }, { method: 'POST' }, done);
}

function store({ uxa, alarmPin, ...task }: TaskToSave): Promise<Parameters<Finished>> {
  const record = { ...task, root: released(withPublicInfo(task.root)) };
  return new Promise((resolve) => {
    const params = { task: record, ...(alarmPin && { pin: alarmPin }) };
    uxa._executeRequest('SaveTask', params, { method: 'POST' }, (error, reply) => {
      const id = reply?.id ?? task.id;
      if (error) resolve([error, reply]);
      else if (id === undefined) resolve([gatewayError(NO_ANSWER, 'no id')]);
      else resolve([null, reply, String(id)]);
    });
  });
}

/** The K2+ has a function of its own for its list. */
function readEntries(gateway: GatewayObject, done: (error: GatewayError | null, entries?: unknown) => void): void {
  if (gateway._hwv !== 'EA') return gateway._executeRequest('GetAll', {}, null, done);
  gateway.executeRequestK2Plus({ XC_FNC: 'GetTask', at: gateway._at }, ({ error, data }) => done(error ?? null, data));
}

const isList = (entries: unknown): entries is Reply[] => Array.isArray(entries);

/** A gateway lists the elements of its older tasks beside them. */
const isTask = ({ sys }: Reply): boolean => sys === undefined || sys === 'GROUP';

/** Older gateways give their tasks no names: the app has them in the gateway's record, by id. */
function namesAt({ _gateway }: GatewayObject): Map<string, string> {
  const listed = recordsOf(_gateway?.info.tasks).map(({ id, name }) => [String(id), String(name)] as const);
  return new Map([[ALARM_TASK, ALARM_TASK_NAME], ...listed]);
}

function toTask(entry: Reply, uxa: GatewayObject): Task {
  const id = String(entry.id);
  return {
    id,
    name: String(entry.name ?? namesAt(uxa).get(id) ?? ''),
    active: !!optional(asSwitch)(entry.active),
    isAlarmTask: !!entry.isAlarmTask || id === ALARM_TASK,
    // Some gateways write an empty list as an empty record.
    cloudTaskIds: Array.isArray(entry.cloudTaskIds) ? entry.cloudTaskIds : [],
    ...(entry.espActionIds !== undefined && { espActionIds: entry.espActionIds }),
    uxa,
    root: rootOf(entry, uxa),
  };
}

/** Older tasks have the ids of their elements only. */
function rootOf({ root, triggerids, conditionids, actionids }: Reply, uxa: GatewayObject): TaskRoot {
  const known = isRecord(root) ? root : null;
  const [block] = recordsOf(known?.then);
  const lists = known
    ? [known.if, block?.if, block?.then].map(heldIn)
    : [triggerids, conditionids, actionids].map(elements);
  const [triggers, conditions, actions] = lists as [TaskElement[], TaskElement[], TaskElement[]];
  return {
    ...known,
    type: 'root',
    if: triggers,
    // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
    then: [{ ...block, type: 'condition', if: conditions, then: actions.map((action) => withMessage(action, uxa)) }],
  };
}
/** One odd task must not keep the calendar from showing the others. */
const heldIn = (list: unknown): TaskElement[] => (Array.isArray(list) ? list.map(held) : []);
const recordsOf = (list: unknown): TaskElement[] => (Array.isArray(list) ? list.filter(isRecord) : []);

/** Ids have two digits and stand one after another. */
const elements = (ids: unknown): TaskElement[] => (String(ids ?? '').match(/../g) ?? []).map((id) => ({ id }));

export const taskManager = new TaskManager();
