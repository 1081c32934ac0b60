/** A new gateway has taken the place of another: it gets that one's role, and the cloud hears where to start its rules. */
import { isWatched, type Task } from '../../../modules/taskmanager';
import { keepRule, rulesOf } from '../../automation/model/rule-keeper';
import { taskManagerFor } from '../../automation/model/task-manager';
import { keepTask } from '../../automation/tasks/keeper';
import { succeeds } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { MGatewayExtenderHandler } from '../../services/primaries';
import { fetchToken } from '../../services/refresh';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

/** Goes on while the user does something else. */
export function succeeded(record: GatewayRecord, wasK2Plus: boolean): void {
  void new MGatewayExtenderHandler()
    .settleSuccessor(record, wasK2Plus)
    .then(() => renewCloudTriggers(MGateway.getGatewayByIndex(record.index) ?? record))
    .then((lost) => lost.length && MNoty.warning(text('cloud_triggers_lost', lost.join(', ')), false));
}

/** The cloud has the former gateway's address and token. Gives the names of rules and tasks that it won't start. */
async function renewCloudTriggers(record: GatewayRecord): Promise<string[]> {
  await fetchToken(record);
  const gateway = MGateway.getUXA(record)!;
  const rules = Object.entries(await rulesOf(gateway, 'rule').catch(() => ({})));
  const tasks = await new Promise<Task[]>((resolve) =>
    taskManagerFor(record).getAllTasks([gateway], (_error, all) => resolve(all)),
  );
  // Saving them has the cloud watch their triggers.
  const watched = [
    ...rules
      .filter(([, { cloudId }]) => cloudId !== undefined)
      .map(([id, rule]) => ({ name: rule.name, save: () => keepRule(gateway, { ...rule, id }).save(rule) })),
    ...tasks
      .filter(({ root }) => root.if.some(isWatched))
      .map((task) => ({ name: task.name, save: () => keepTask(gateway, task).save(task) })),
  ];
  const lost: string[] = [];
  for (const { name, save } of watched) if (!(await succeeds(save()))) lost.push(name);
  return lost;
}
