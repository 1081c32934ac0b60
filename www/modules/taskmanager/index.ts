/** The task manager module: the timer tasks that the home gateways of all generations keep and run. */
import type { Done, GatewayError, GatewayObject, Reply } from '../../script/core/gateway';

/** A trigger, condition or action. Until its details were fetched it has its id alone. */
export interface TaskElement {
  id?: string;
  type?: string;
  [field: string]: unknown;
}

export interface Task {
  id: string;
  name: string;
  active: boolean;
  /** Belongs to the alarm: changed only with its PIN. */
  isAlarmTask: boolean;
  /** Needed for changes of an alarm task, never kept. */
  alarmPin?: string;
  /** The gateway that keeps the task. */
  uxa: GatewayObject;
  root: {
    type: 'root';
    /** Triggers. */
    if: TaskElement[];
    /** One block of conditions and actions. */
    then: [{ type: 'condition'; if: TaskElement[]; then: TaskElement[] }];
  };
}

/** The older alarm is the task with this id. */
export const ALARM_TASK = 'FF';

class TaskManager {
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

  deleteTask({ id, alarmPin, uxa }: Task, done: Done): void {
    uxa._executeRequest('DelGroup', { id, ...(alarmPin && { pin: alarmPin }) }, null, done);
  }
}

/** The K2+ has a function of its own for its list. */
function readEntries(gateway: GatewayObject, done: (error: GatewayError | null, entries?: unknown) => void): void {
  if (gateway._hwv !== 'EA') return gateway._executeRequest('GetAll', {}, null, done);
  gateway.executeRequestK2Plus({ XC_FNC: 'GetTask', at: gateway._at }, ({ error, data }) => done(error ?? null, data));
}

const isList = (entries: unknown): entries is Reply[] => Array.isArray(entries);

/** A gateway lists the elements of its tasks beside them. */
const isTask = ({ sys }: Reply): boolean => sys === undefined || sys === 'GROUP';

const toTask = (entry: Reply, uxa: GatewayObject): Task => ({
  id: String(entry.id),
  name: String(entry.name ?? ''),
  active: String(entry.active) === '1',
  isAlarmTask: !!entry.isAlarmTask,
  uxa,
  root: {
    type: 'root',
    if: elements(entry.triggerids),
    // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
    then: [{ type: 'condition', if: elements(entry.conditionids), then: elements(entry.actionids) }],
  },
});

/** Ids have two digits and stand one after another. */
const elements = (ids: unknown): TaskElement[] => (String(ids ?? '').match(/../g) ?? []).map((id) => ({ id }));

export const taskManager = new TaskManager();
