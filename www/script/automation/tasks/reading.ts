/** Reads the tasks and rules of all gateways, which lists and calendar show together. */
import type { Task } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { findPrimary, MGateway, uxaGateways } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { rulesOf } from '../model/rule-keeper';
import { completedRule, type ListedRule } from '../model/rules';
import { taskManagerFor } from '../model/task-manager';
import type { Reading } from './gathering';

export type Automation = Task | ListedRule;
/** Known by a field that only listed rules have: other writers may leave out the type. */
export const isRule = (record: Automation): record is ListedRule => 'mac' in record;

export interface Automations {
  tasks: Task[];
  rules: ListedRule[];
}

const readTasks = async (gateway: GatewayRecord): Promise<Task[]> => {
  const tasks = await promised<Task[]>((done) => taskManagerFor().getAllTasks([MGateway.getUXA(gateway)!], done));
  return Array.isArray(tasks) ? tasks : [];
};

async function readRules(record: GatewayRecord | null): Promise<ListedRule[]> {
  const gateway = MGateway.getUXA(record);
  const found = gateway ? await rulesOf(gateway, 'rule') : {};
  return Object.entries(found).map(([id, rule]) => ({ ...completedRule(rule), id, mac: gateway!._mac }));
}

/** A secondary that once was the primary goes on running its rules. */
const mayHaveRules = (record: GatewayRecord): boolean => !!record.info._secondary && MGateway.isK3(record);

export const askForAutomations = (): Reading<Automation>[] => [
  ...uxaGateways().map((gateway) => ({ gateway, entries: readTasks(gateway) })),
  { gateway: MGateway.getLocalPrimary(), entries: findPrimary().then(readRules) },
  ...uxaGateways()
    .filter(mayHaveRules)
    .map((gateway) => ({ gateway, entries: readRules(gateway) })),
];
export const tellUnread = (): void => MNoty.warning(text('errorgettingtasks'));

/** The alarm's tasks run with it alone. */
export const askForOwnAutomations = (): Reading<Automation>[] =>
  askForAutomations().map(({ gateway, entries }) => ({
    gateway,
    entries: entries.then((found) => found.filter((record) => isRule(record) || !record.isAlarmTask)),
  }));

/** A gateway's rules stand in the order in which the user has put them. Those without a place stay where they are. */
export function inOwnOrder(found: readonly Automation[]): Automations {
  const rules = found.filter(isRule);
  const sortedAt = (mac: string): ListedRule[] =>
    rulesAt(mac, rules).sort((one, other) => (one.order && other.order ? one.order - other.order : 0));
  return {
    tasks: found.filter((record) => !isRule(record)) as Task[],
    rules: [...new Set(rules.map(({ mac }) => mac))].flatMap(sortedAt),
  };
}
/** Each gateway numbers and orders its own. */
export const rulesAt = (mac: string, rules: readonly ListedRule[]): ListedRule[] =>
  rules.filter((rule) => rule.mac === mac);
