/** What is done with whole rules: they are switched, run, copied and deleted on the gateway that keeps them. */
import { type RuleCommand, Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { calledBack, promised } from '../../core/async';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../core/gateway';
import { soon } from '../../core/patience';
import { MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MOverlay } from '../../ui/overlay';
import { cloudTriggers, getNextFreeOrderNumber, keepRule } from './rule-keeper';
import { getDateToday, type ListedRule, type Rule } from './rules';

type Done<R> = (error: GatewayError | null, result?: R) => void;

function gatewayOf({ mac }: ListedRule): GatewayObject {
  const gateway = MGateway.getUXA(SystemData.getGateways(({ info }) => info.mac === mac)[0]);
  if (!gateway) throw gatewayError(NO_ANSWER, 'no gateway for this rule');
  return gateway;
}

export const DAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'] as const;
const SETS = {
  '1111100': 'workingdays',
  '0000011': 'weekend_schedules',
  '0000000': 'please_choose',
  '1111111': 'entire_week',
} as const;

/** "Monday, Wednesday" */
export const namesOfDays = (week: string): string =>
  DAYS.filter((_day, index) => week[index] === '1')
    .map((day) => MUI.text(day))
    .join(', ');

export const MRules = {
  getDateToday,
  getDateUnlimited: (): null => null,
  /** "2026-12-30" reads 30.12.2026. */
  transformDate: (date: string): string => date.split('-').reverse().join('.'),
  getRoomById(room: unknown): string {
    const rooms = SystemData.getRooms(({ index }) => String(index) === String(room));
    return rooms.length === 1 ? rooms[0]!.name : '';
  },
  getDaysText(days: string): string {
    if (Object.hasOwn(SETS, days)) return MUI.text(SETS[days as keyof typeof SETS]);
    return namesOfDays(days);
  },

  /** The user is told, as such a rule can't be switched off: the cloud would start it all the same. */
  hasCloudtrigger(rule: Pick<Rule, 'trigger'>): boolean {
    const has = cloudTriggers(rule).length > 0;
    if (has) MNoty.info(text('t_info_cloud_trigger'));
    return has;
  },
  getNextFreeOrderNumber,

  /** Without success nobody is called back: the user is told, and nothing covers the page any more. */
  setRuleActive(rule: ListedRule, active: boolean, done?: (rule: ListedRule, state: boolean | 0) => void): void {
    commandRule(rule, active ? 'activate' : 'deactivate').then(
      (isDone) => done?.(rule, isDone ? active : 0),
      () => {
        MOverlay.remove();
        MNoty.warning(text('t_error_activating_task'));
      },
    );
  },
  executeRule: (rule: ListedRule, done: Done<boolean>): void => calledBack(commandRule(rule, 'execute'), done),
  deleteRule: (rule: ListedRule, done: Done<void>): void => calledBack(deleteStoredRule(rule), done),
  copyRule: (rule: ListedRule, names: readonly string[], done: Done<string>): void =>
    calledBack(copyStoredRule(rule, names), done),
};

// Each of these rejects with `Gone` when the listed rule isn't there any more.

/** False for one that the cloud starts and that therefore can't be switched off, as the user is told. */
export async function commandRule(rule: ListedRule, command: RuleCommand['command']): Promise<boolean> {
  const gateway = gatewayOf(rule);
  const stored = keepRule(gateway, rule);
  const now = await soon(stored.current());
  if (command === 'deactivate' && MRules.hasCloudtrigger(now)) return false;
  const send = () => promised((done) => new Rules().executeRuleCommand(gateway, { rule: rule.id, command }, done));
  const wanted = { activate: 1, deactivate: 0, execute: null }[command];
  await stored.command(send, ({ active }) => Number(active) === wanted);
  return true;
}
export const deleteStoredRule = async (rule: ListedRule): Promise<void> => keepRule(gatewayOf(rule), rule).remove();

/** Gives the id of the copy. */
export async function copyStoredRule(rule: ListedRule, names: readonly string[]): Promise<string> {
  const gateway = gatewayOf(rule);
  const { order: _order, ...copy } = await keepRule(gateway, rule).current();
  return keepRule(gateway, copy).save({ ...copy, name: copyName(rule.name, names) });
}

/** "Evening copy", "Evening copy 2", … */
function copyName(name: string, names: readonly string[]): string {
  const base = `${name} ${MUI.text('copy')}`;
  let found = base;
  for (let number = 2; names.includes(found); number++) found = `${base} ${number}`;
  return found;
}
