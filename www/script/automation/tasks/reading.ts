/** Reads the tasks of all gateways and the rules of the primary, which lists and calendar show together. */
import { Rules } from '../../../modules/gateway';
import type { Task } from '../../../modules/taskmanager';
import type { GatewayObject } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { MGateway, uxaGateways } from '../../services/gateway';
import { completed, type ListedRule, type Rule } from '../model/rules';
import { taskManagerFor } from '../model/task-manager';

export interface Automations {
  tasks: Task[];
  rules: ListedRule[];
  /** Something could not be read, and may be missing. */
  hasFailed: boolean;
}

export const gatewayObjects = (records: GatewayRecord[]): GatewayObject[] =>
  records.map((record) => MGateway.getUXA(record)).filter((gateway) => gateway !== null);

/** The primary, or null without one. Rejects when it can't be told which one it is. */
export const findPrimary = (): Promise<GatewayRecord | null> =>
  new Promise((resolve, reject) => MGateway.getPrimary((error, record) => (error ? reject(error) : resolve(record))));

export const readTasks = (gateways: GatewayObject[]): Promise<{ tasks: Task[]; hasFailed: boolean }> =>
  new Promise((resolve) =>
    taskManagerFor().getAllTasks(gateways, (error, tasks) =>
      resolve({ tasks: Array.isArray(tasks) ? tasks : [], hasFailed: !!error }),
    ),
  );

/** In the order in which the user has put them. Rules without a place stay where they are. */
const inOrder = (rules: ListedRule[]): ListedRule[] =>
  rules.sort((one, other) => (one.order && other.order ? one.order - other.order : 0));

async function readRules(): Promise<{ rules: ListedRule[]; hasFailed: boolean }> {
  const primary = await findPrimary();
  return new Promise((resolve) =>
    new Rules().getAll(gatewayObjects(primary ? [primary] : []), 'rule', (errors, found) => {
      const rules = Object.entries(found).flatMap(([mac, byId]) =>
        Object.entries(byId).map(([id, rule]): ListedRule => ({ ...completed(rule as Rule), id, mac })),
      );
      resolve({ rules: inOrder(rules), hasFailed: Object.keys(errors).length > 0 });
    }),
  );
}

export async function readAutomations(): Promise<Automations> {
  const [tasks, rules] = await Promise.all([
    readTasks(gatewayObjects(uxaGateways())),
    readRules().catch(() => ({ rules: [], hasFailed: true })),
  ]);
  return { ...tasks, ...rules, hasFailed: tasks.hasFailed || rules.hasFailed };
}

/** Reads again whenever it is called. Of several readings under way only the last one counts. */
export function refresher<T>(
  scope: Scope,
  read: () => Promise<T>,
  show: (found: T, target?: unknown) => void,
): (target?: unknown) => Promise<void> {
  let last = 0;
  return async (target) => {
    const reading = ++last;
    const found = await read();
    if (reading === last && !scope.ended) show(found, target);
  };
}
