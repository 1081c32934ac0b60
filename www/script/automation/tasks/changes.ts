/** What lists and calendar do with whole tasks and rules. Each tells what came of it. */
import { SystemData } from '../../../modules/systemdata';
import type { Task, TaskElement } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MGateway, uxaGateways } from '../../services/gateway';
import { MConfirmDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { carryOut } from '../editor/carry-out';
import { MRules } from '../model/rule-model';
import { type ListedRule, MRulesSkeletons, type Rule } from '../model/rules';
import { taskManagerFor } from '../model/task-manager';
import { RuleKeeper } from '../rules/saving';
import { chooseGateway, isReady } from './gateways';
import { type Automations, findPrimary } from './reading';

/** After the call so much time passes until an automation counts as begun. It may fail all the same, which is told too. */
const BEGUN = 250;

async function run(request: () => Promise<unknown>): Promise<void> {
  const telling = setTimeout(() => MNoty.info(text('t_exec_task')), BEGUN);
  await request().catch(() => {
    clearTimeout(telling);
    MNoty.warning(text('t_error_exec_task'));
  });
}

// Tasks

const isWatchedByCloud = ({ ruleId, cloud }: TaskElement): boolean => !!(ruleId || cloud);

export const runTask = (task: Task): Promise<void> =>
  run(() => promised((done) => taskManagerFor(task.uxa._gateway).runTask(task, done)));

/** True once the gateway has switched it. */
export async function switchTask(task: Task, active: boolean): Promise<boolean> {
  const manager = taskManagerFor(task.uxa._gateway);
  const switched = await carryOut({
    request: async () => {
      await promised((done) => manager.fetchDetailData(task, done));
      if (!active && task.root.if.some(isWatchedByCloud)) MNoty.info(text('t_info_cloud_trigger'));
      await promised((done) => manager.setTaskActive(task, active, done));
    },
    failed: 't_error_activating_task',
  });
  return !!switched;
}

export async function editTask(task: Task, tasks: readonly Task[]): Promise<void> {
  if (task.isAlarmTask && task.active) {
    new MConfirmDlg({ body: text('alarm_task_edit_forbidden'), noCancel: true }).show();
  } else if (task.uxa._gateway && (await isReady(task.uxa._gateway))) openScreen('task-edit', task, tasks);
}

export async function deleteTask(task: Task): Promise<void> {
  const gateway = task.uxa._gateway;
  const deleted = await carryOut({
    question: text('t_delete_task_confirm'),
    deletes: task.name,
    ...(gateway && { gateway }),
    request: () => promised((done) => taskManagerFor(gateway).deleteTask(task, done)),
    failed: 'request_error',
  });
  if (deleted) MEvents.trigger(MEvents.TASK_DELETED);
}

// Rules

const gatewayOf = ({ mac }: ListedRule): GatewayRecord | null =>
  SystemData.getGateways(({ info }) => info.mac === mac)[0] ?? null;

export const runRule = (rule: ListedRule): Promise<void> =>
  run(() => promised((done) => MRules.executeRule(rule, done)));

/** True once the gateway has switched it. One that the cloud starts can't be switched off, as the user is told. */
export async function switchRule(rule: ListedRule, active: boolean): Promise<boolean> {
  if (!active && MRules.hasCloudtrigger(rule)) return false;
  const switched = await carryOut({
    gateway: gatewayOf(rule),
    request: () => promised((done) => MRules._command(rule, active ? 'activate' : 'deactivate', done)),
    failed: 't_error_activating_task',
  });
  return !!switched;
}

export async function editRule(rule: ListedRule, rules: readonly ListedRule[]): Promise<void> {
  const gateway = gatewayOf(rule);
  if (gateway && (await isReady(gateway))) openScreen('rule-edit', rule, rules);
}

export async function deleteRule(rule: ListedRule): Promise<void> {
  const deleted = await carryOut({
    question: text('t_delete_task_confirm'),
    deletes: rule.name,
    gateway: gatewayOf(rule),
    request: () => promised((done) => MRules.deleteRule(rule, done)),
    failed: 'request_error',
  });
  if (deleted) MEvents.trigger(MEvents.TASK_DELETED, rule.order);
}

export async function copyRule(rule: ListedRule, { tasks, rules }: Automations): Promise<void> {
  const names = [...tasks, ...rules].map(({ name }) => name);
  const copied = await carryOut({
    gateway: gatewayOf(rule),
    request: () => promised<string>((done) => MRules.copyRule(rule, names, done, rules)),
    failed: 'request_error',
  });
  if (copied) MEvents.trigger(MEvents.TASK_EDITED, copied.result);
}

/** Trades places with a neighbour. Where rules have no places yet, or the same one, all of them get one. */
export function placesAfter(rules: readonly ListedRule[], index: number, by: 1 | -1): [ListedRule, order: number][] {
  const places = rules.map(({ order }) => order ?? 0);
  const isNumbered = new Set(places).size === rules.length && !places.includes(0);
  const moved = [...rules];
  moved.splice(index + by, 0, ...moved.splice(index, 1));
  return moved
    .map((rule, place): [ListedRule, number] => [rule, isNumbered ? places[place]! : place + 1])
    .filter(([rule, order]) => rule.order !== order);
}

export async function moveRule(rule: ListedRule, rules: readonly ListedRule[], by: 1 | -1): Promise<void> {
  const index = rules.indexOf(rule);
  const gateway = gatewayOf(rule);
  if (!gateway || !rules[index + by]) return;
  await carryOut({
    gateway,
    request: async () => {
      for (const [changed, order] of placesAfter(rules, index, by)) {
        await new RuleKeeper(MGateway.getUXA(gateway)!, changed).save({ ...changed, order });
      }
    },
  });
  MEvents.trigger(MEvents.TASK_EDITED, rule.id);
}

// New ones

/** With a day, the automation begins then, and runs on that day of the week. */
export interface Beginning {
  start: string;
  week: string;
}

function newRule(beginning?: Beginning): Rule {
  const rule = MRulesSkeletons.rule();
  if (!beginning) return rule;
  const { start, week: days } = beginning;
  return { ...rule, start, days, trigger: [MRulesSkeletons.trigger.time(days).data] };
}

/** A rule of the primary gateway. Homes without one have tasks. */
export async function addAutomation({ tasks, rules }: Automations, beginning?: Beginning): Promise<void> {
  const primary = await busy(null, findPrimary).catch(() => undefined);
  if (primary === undefined) return MNoty.warning(text('t_error_getting_gw_info'));
  if (primary) {
    if (await isReady(primary)) openScreen('rule-edit', newRule(beginning), rules);
    return;
  }
  const gateway = await chooseGateway(uxaGateways());
  if (gateway) openScreen('task-edit', null, tasks, gateway, beginning);
}
