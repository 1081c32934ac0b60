/** The tasks of a gateway, each with the triggers that the cloud watches for it. */
import { isWatched, type Task, withCloudIds } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import { type CloudWatch, type Keeper, type Shelf, WatchedKeeper } from '../../services/keeping';
import { readSingle } from '../../services/single-record';
import { taskManagerFor } from '../model/task-manager';
import { MTaskSkeletons } from '../model/tasks';
import { isWhole, type KeptTask, keeping, type Parts as TaskParts } from './record';

const kept = ({ uxa: _uxa, ...task }: Task): KeptTask => task;

/** With all of its elements, as the gateway has them now. Rejects when they can't be had. */
async function withDetails(task: Task): Promise<Task> {
  const copy = { ...task };
  await promised((done) => taskManagerFor(task.uxa._gateway).fetchDetailData(copy, done));
  if (!isWhole(copy.root)) throw new Error('no details');
  return copy;
}

function shelfOf(uxa: GatewayObject): Shelf<KeptTask> {
  const manager = () => taskManagerFor(uxa._gateway);
  return {
    async read() {
      const tasks = await promised<Task[]>((done) => manager().getAllTasks([uxa], done));
      return Object.fromEntries(tasks.map((task) => [task.id, kept(task)]));
    },
    whole: async (task) => kept(await withDetails({ ...task, uxa } as Task)),
    write: (id, { id: _id, ...task }) =>
      new Promise((resolve, reject) =>
        manager().saveTask({ ...task, uxa, ...(id !== null && { id }) }, (error, _reply, given) =>
          error ? reject(error) : resolve(given!),
        ),
      ),
    remove: (id) =>
      promised((done) => manager().deleteTask({ ...MTaskSkeletons.task, id, uxa, cloudTaskIds: [] }, done)),
    async lacks(id) {
      const [error, task] = await readSingle(uxa, 'GetTaskDetails', { id });
      return !error && !task;
    },
  };
}

/** The cloud watches some triggers. What it has set into them, `ruleId`, is no part of what it is asked to watch. */
const cloudFor = (uxa: GatewayObject): CloudWatch<KeptTask> => ({
  eventsOf: ({ root }) => root.if.filter(isWatched).map(({ ruleId: _ruleId, ...trigger }) => trigger),
  entriesOf: ({ cloudTaskIds }) => cloudTaskIds ?? [],
  withEntries: (task, entries) => withCloudIds(task, [...entries]),
  watch: (id, triggers, known) => taskManagerFor(uxa._gateway).watch(uxa, id, triggers, [...known]),
});

/** A listed task, or what a new one begins with. */
export function keepTask(uxa: GatewayObject, opened: Task | KeptTask): Keeper<KeptTask, TaskParts> {
  const task = kept(opened as Task);
  return new WatchedKeeper(cloudFor(uxa), shelfOf(uxa), task.id ?? null, task, keeping);
}

/** A listed task as it is now, with all of its elements. Rejects with `Gone` when it isn't there any more. */
export async function readTask(listed: Task): Promise<Task> {
  const { uxa } = listed;
  return withDetails({ ...(await keepTask(uxa, listed).current()), uxa } as Task);
}
