/** Reads the tasks of all gateways and the rules of the primary, which lists and calendar show together. */
import type { Task } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { findPrimary, MGateway, uxaGateways } from '../../services/gateway';
import { rulesOf } from '../model/rule-keeper';
import { completed, type ListedRule } from '../model/rules';
import { taskManagerFor } from '../model/task-manager';
import type { Question } from './gathering';

export type Automation = Task | ListedRule;
/** Other writers may leave out its type. */
export const isRule = (record: Automation): record is ListedRule => 'mac' in record;

export interface Automations {
  tasks: Task[];
  rules: ListedRule[];
}

const readTasks = async (gateway: GatewayRecord): Promise<Task[]> => {
  const tasks = await promised<Task[]>((done) => taskManagerFor().getAllTasks([MGateway.getUXA(gateway)!], done));
  return Array.isArray(tasks) ? tasks : [];
};

async function readRules(): Promise<ListedRule[]> {
  const gateway = MGateway.getUXA(await findPrimary());
  const found = gateway ? await rulesOf(gateway, 'rule') : {};
  return Object.entries(found).map(([id, rule]) => ({ ...completed(rule), id, mac: gateway!._mac }));
}

export const askForAutomations = (): Question<Automation>[] => [
  ...uxaGateways().map((gateway) => ({ gateway, entries: readTasks(gateway) })),
  { gateway: MGateway.getLocalPrimary(), entries: readRules() },
];
/** The alarm's tasks run with it alone. */
export const askForOwnAutomations = (): Question<Automation>[] =>
  askForAutomations().map(({ gateway, entries }) => ({
    gateway,
    entries: entries.then((found) => found.filter((record) => isRule(record) || !record.isAlarmTask)),
  }));

/** Rules stand in the order in which the user has put them. Those without a place stay where they are. */
export const sorted = (found: readonly Automation[]): Automations => ({
  tasks: found.filter((record) => !isRule(record)) as Task[],
  rules: found.filter(isRule).sort((one, other) => (one.order && other.order ? one.order - other.order : 0)),
});
