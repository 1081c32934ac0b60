/** A new gateway has taken the place of another: it gets that one's role, and the cloud hears where to start its rules. */
import { Rules } from '../../../modules/gateway';
import type { Task } from '../../../modules/taskmanager';
import { saveCloudTriggers } from '../../automation/model/rule-model';
import type { Rule } from '../../automation/model/rules';
import { taskManagerFor } from '../../automation/model/task-manager';
import type { GatewayObject } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { MGatewayExtenderHandler } from '../../services/primaries';
import { fetchToken } from '../../services/refresh';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

/** Goes on while the user does something else. */
export function succeeded(record: GatewayRecord): void {
  void new MGatewayExtenderHandler()
    .settleSuccessor(record)
    .then(() => renewCloudTriggers(MGateway.getGatewayByIndex(record.index) ?? record))
    .then((lost) => lost.length && MNoty.warning(text('cloud_triggers_lost', lost.join(', ')), false));
}

/** The cloud has the former gateway's address and token. Gives the names of rules and tasks that it won't start. */
async function renewCloudTriggers(record: GatewayRecord): Promise<string[]> {
  await fetchToken(record);
  const gateway = MGateway.getUXA(record)!;
  return [...(await renewRules(gateway)), ...(await renewTasks(gateway, record))];
}

async function renewRules(gateway: GatewayObject): Promise<string[]> {
  const rules = await new Promise<Record<string, Rule>>((resolve) =>
    new Rules().getRulesbyGw(gateway, null, (_error, found) => resolve((found ?? {}) as Record<string, Rule>)),
  );
  const lost: string[] = [];
  for (const [id, rule] of Object.entries(rules)) {
    if (rule.cloudId === undefined) continue;
    const [error, renewed] = await saveCloudTriggers(rule, id, gateway);
    const isSame = renewed?.cloudId === rule.cloudId;
    const refused = error ?? (!isSame && (await new Promise((done) => new Rules().save(id, gateway, renewed, done))));
    if (refused) lost.push(rule.name);
  }
  return lost;
}

/** Saving a task tells the cloud as well. The alarm's own want a PIN, and have no such triggers. */
async function renewTasks(gateway: GatewayObject, record: GatewayRecord): Promise<string[]> {
  const manager = taskManagerFor(record);
  const tasks = await new Promise<Task[]>((resolve) => manager.getAllTasks([gateway], (_error, all) => resolve(all)));
  const lost: string[] = [];
  for (const task of tasks.filter(({ root }) => root.if.some(({ cloud }) => cloud))) {
    if (await new Promise((done) => manager.saveTask(task, done))) lost.push(task.name);
  }
  return lost;
}
