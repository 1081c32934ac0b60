/** Opens the pages of tasks. */
import type { Task } from '../../../modules/taskmanager';
import type { GatewayRecord } from '../../core/records';
import { gatewayWithMac } from '../../services/gateway';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openOnce } from '../../ui/viewpage';
import { carryOut } from '../editor/carry-out';
import { MTaskSkeletons } from '../model/tasks';
import type { Beginning } from './changes';
import { MEditTaskView } from './editor';
import { TaskHome } from './home';
import { readTask } from './keeper';
import { MTaskListView } from './list';
import { taskName } from './record';

const icon = 'menu/tasks.png';

export function openTasks(): void {
  const view = new MTaskListView();
  const add = { icon: 'icons/add.png', label: MUI.text('add'), callback: () => view.onAdd() };
  openOnce({ id: 'task-list', icon, title: text('tasks'), view, iconRight: add });
}

/**
 * With a task of a list, or without one for a new task on a gateway. It opens only with all of its elements: what is
 * not there would be lost with the first save.
 */
export async function openTask(
  listed: Task | null,
  tasks?: readonly Task[],
  chosen?: GatewayRecord,
  beginning?: Beginning,
): Promise<void> {
  const isWaitedFor = MPageHandler.staying();
  const gateway = listed ? gatewayWithMac(listed.uxa._mac) : chosen;
  if (!gateway) return MNoty.error(text('error_getting_task_data'));
  const gone = (): void => MEvents.trigger(MEvents.TASK_DELETED);
  const read = listed && (await carryOut({ request: () => readTask(listed), failed: 'error_getting_task_data', gone }));
  if ((listed && !read) || !isWaitedFor()) return;
  const task = read?.result ?? null;
  const view = new MEditTaskView(new TaskHome(gateway), task, tasks);
  if (beginning) view.addTrigger({ ...MTaskSkeletons.timer(), ...beginning });
  openOnce({ id: 'task-edit', icon, title: task ? taskName(task) : text('new_task'), view });
}
