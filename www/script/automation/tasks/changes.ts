/** What lists and calendar do with whole tasks and rules. Each tells what came of it. */
import type { Task } from '../../../modules/taskmanager';
import { promised } from '../../core/async';
import { soon } from '../../core/patience';
import type { GatewayRecord } from '../../core/records';
import { readSeen } from '../../devices/reads';
import { findPrimary, gatewayWithMac, MGateway, uxaGateways } from '../../services/gateway';
import { Gone } from '../../services/keeping';
import { MConfirmDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { carryOut, tellGone } from '../editor/carry-out';
import { keepRule } from '../model/rule-keeper';
import { commandRule, copyStoredRule, deleteStoredRule } from '../model/rule-model';
import { type ListedRule, MRulesSkeletons, type Rule } from '../model/rules';
import { taskManagerFor } from '../model/task-manager';
import { chooseGateway, isReady } from './gateways';
import { keepTask } from './keeper';
import { type Automation, type Automations, rulesAt } from './reading';

/** Milliseconds without a refusal until the user is told that an automation runs. A later failure is told as well. */
const BEGUN = 250;

/** What isn't there any more is listed no longer. */
const gone = (): void => MEvents.trigger(MEvents.TASK_DELETED);
/** Other lists may show it too. */
const tellSwitched = (automation: Automation): void => MEvents.trigger(MEvents.TASK_EDITED, [undefined, automation]);

async function run(request: () => Promise<unknown>): Promise<void> {
  const telling = setTimeout(() => MNoty.info(text('t_exec_task')), BEGUN);
  await request().then(readSeen, (error) => {
    clearTimeout(telling);
    if (error instanceof Gone) tellGone(gone);
    else MNoty.warning(text('t_error_exec_task'));
  });
}

// Tasks

export const runTask = (task: Task): Promise<void> =>
  run(async () => {
    await soon(keepTask(task.uxa, task).current());
    await promised((done) => taskManagerFor(task.uxa._gateway).runTask(task, done));
  });

/** True once the gateway has switched it. */
export async function switchTask(task: Task, active: boolean): Promise<boolean> {
  const manager = taskManagerFor(task.uxa._gateway);
  const switched = await carryOut({
    request: async () => {
      const keeper = keepTask(task.uxa, task);
      const detailed = { ...task, ...(await soon(keeper.current())) };
      // They only tell whether the cloud starts it, too: without them it is switched all the same.
      await soon(promised((done) => manager.fetchDetailData(detailed, done)).catch(() => null));
      if (!active && detailed.root.if.some(({ ruleId }) => ruleId)) MNoty.info(text('t_info_cloud_trigger'));
      const send = () => promised((done) => manager.setTaskActive(task, active, done));
      await keeper.command(send, (there) => there.active === active);
    },
    failed: 't_error_activating_task',
    gone,
  });
  if (switched) tellSwitched(task);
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
    request: () => keepTask(task.uxa, task).remove(),
    failed: 'request_error',
    gone,
  });
  if (deleted) MEvents.trigger(MEvents.TASK_DELETED);
}

// Rules

const gatewayOf = ({ mac }: ListedRule): GatewayRecord | null => gatewayWithMac(mac) ?? null;

export const runRule = (rule: ListedRule): Promise<void> => run(() => commandRule(rule, 'execute'));

/** True once the gateway has switched it. One that the cloud starts can't be switched off, as the user is told. */
export async function switchRule(rule: ListedRule, active: boolean): Promise<boolean> {
  const switched = await carryOut({
    gateway: gatewayOf(rule),
    request: () => commandRule(rule, active ? 'activate' : 'deactivate'),
    failed: 't_error_activating_task',
    gone,
  });
  if (switched?.result) tellSwitched(rule);
  return !!switched?.result;
}

export async function editRule(rule: ListedRule, rules: readonly ListedRule[]): Promise<void> {
  const gateway = gatewayOf(rule);
  if (gateway && (await isReady(gateway))) openScreen('rule-edit', rule, rulesAt(rule.mac, rules));
}

export async function deleteRule(rule: ListedRule): Promise<void> {
  const deleted = await carryOut({
    question: text('t_delete_task_confirm'),
    deletes: rule.name,
    gateway: gatewayOf(rule),
    request: () => deleteStoredRule(rule),
    failed: 'request_error',
    gone,
  });
  if (deleted) MEvents.trigger(MEvents.TASK_DELETED, rule.order);
}

export async function copyRule(rule: ListedRule, { tasks, rules }: Automations): Promise<void> {
  const names = [...tasks, ...rules].map(({ name }) => name);
  const copied = await carryOut({
    gateway: gatewayOf(rule),
    request: () => copyStoredRule(rule, names),
    failed: 'request_error',
    gone,
  });
  if (copied) MEvents.trigger(MEvents.TASK_EDITED, copied.result);
}

/** Trades places with a neighbour; the moved one is saved first. Where rules have no or the same places, all get one. */
export function placesAfter(rules: readonly ListedRule[], index: number, by: 1 | -1): [ListedRule, order: number][] {
  const places = rules.map(({ order }) => order ?? 0);
  const isNumbered = new Set(places).size === rules.length && !places.includes(0);
  const moved = [...rules];
  moved.splice(index + by, 0, ...moved.splice(index, 1));
  return moved
    .map((rule, place): [ListedRule, number] => [rule, isNumbered ? places[place]! : place + 1])
    .filter(([rule, order]) => rule.order !== order)
    .sort(([one], [other]) => Number(other === rules[index]) - Number(one === rules[index]));
}

export async function moveRule(rule: ListedRule, rules: readonly ListedRule[], by: 1 | -1): Promise<void> {
  const index = rules.indexOf(rule);
  const gateway = gatewayOf(rule);
  if (!gateway || !rules[index + by]) return;
  await carryOut({
    request: async () => {
      for (const [listed, order] of placesAfter(rules, index, by)) {
        const keeper = keepRule(MGateway.getUXA(gateway)!, listed);
        await keeper.save({ ...(await keeper.current()), order });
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
    if (await isReady(primary)) openScreen('rule-edit', newRule(beginning), rulesAt(primary.info.mac ?? '', rules));
    return;
  }
  const gateway = await chooseGateway(uxaGateways());
  if (gateway) openScreen('task-edit', null, tasks, gateway, beginning);
}
