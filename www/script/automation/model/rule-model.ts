/** What is done with whole rules: they are switched, run, copied and deleted on the gateway that keeps them. */
import { Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { CloudAction } from '../../../modules/taskmanager';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../../core/gateway';
import { MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MOverlay } from '../../ui/overlay';
import { isCloudState } from './rule-triggers';
import { getDateToday, type ListedRule, type Rule, type RuleEntry } from './rules';
import { taskManagerFor } from './task-manager';

type Done<R> = (error: GatewayError | null, result?: R) => void;

const GONE = gatewayError(NO_ANSWER, 'no gateway for this rule');
/** Other writers leave out an empty list. */
const cloudTriggers = ({ trigger = [] }: Pick<Rule, 'trigger'>): RuleEntry[] =>
  trigger.filter(({ state }) => isCloudState(state) && state.data.connection);

const gatewayOf = ({ mac }: ListedRule): GatewayObject | null =>
  MGateway.getUXA(SystemData.getGateways(({ info }) => info.mac === mac)[0]);

const save = (id: string | null, gateway: GatewayObject, rule: Rule | null): Promise<[GatewayError | null, string?]> =>
  new Promise((resolve) => new Rules().save(id, gateway, rule, (error, _reply, given) => resolve([error, given])));

/**
 * Has the cloud watch the rule's cloud triggers, and run the rule by its id. The rule comes back with the number of the
 * cloud's entry, or without one when it has none of them any more. Without a rule to save, nothing may be saved.
 */
export async function saveCloudTriggers<R extends Pick<Rule, 'trigger' | 'cloudId'>>(
  rule: R,
  id: string,
  gateway: GatewayObject,
): Promise<[GatewayError] | [null, R]> {
  const triggers = cloudTriggers(rule);
  const { cloudId, ...others } = rule;
  if (!triggers.length && cloudId === undefined) return [null, rule];
  const manager = taskManagerFor(gateway._gateway);
  const known = String(cloudId ?? '');
  const command = { rule: id, command: 'execute' };
  const data = { ccs: `${manager._cloudTM.host}:443`, cmd: 'api/command', data: command, token: gateway._token };
  const actions: CloudAction[] = triggers.length ? [{ sys: 'vantrel', data, internal: true }] : [];
  const [error, reply] = await new Promise<[GatewayError | null, Reply?]>((resolve) =>
    manager._cloudTM.saveRuleTrigger(
      { cloudTaskIds: [known], uxa: gateway },
      { [known]: triggers.map(({ state }) => ({ event: state })) },
      actions,
      (...answer) => resolve(answer),
    ),
  );
  // An entry that the cloud doesn't have any more needn't be emptied.
  if (error && !(actions.length === 0 && /not found/i.test(error.msg))) return [error];
  return [null, (triggers.length ? { ...rule, cloudId: reply?.id ?? cloudId } : others) as R];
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
  getNextFreeOrderNumber: (rules: readonly Partial<Rule>[] = []): number =>
    Math.max(0, ...rules.map((rule) => Number(rule?.order) || 0)) + 1,

  /** Without success nobody is called back: the user is told, and nothing covers the page any more. */
  setRuleActive(rule: ListedRule, active: boolean, done?: (rule: ListedRule, state: boolean | 0) => void): void {
    if (!active && MRules.hasCloudtrigger(rule)) return done?.(rule, 0);
    MRules._command(rule, active ? 'activate' : 'deactivate', (error) => {
      if (!error) return done?.(rule, active);
      MOverlay.remove();
      MNoty.warning(text('t_error_activating_task'));
    });
  },
  executeRule: (rule: ListedRule, done: Done<Reply>): void => MRules._command(rule, 'execute', done),
  _command(rule: ListedRule, command: 'activate' | 'deactivate' | 'execute', done: Done<Reply>): void {
    const gateway = gatewayOf(rule);
    if (gateway) new Rules().executeRuleCommand(gateway, { rule: rule.id, command }, done);
    else done(GONE);
  },

  /** While the cloud still has the rule's triggers it stays: they would start another rule that gets its id later. */
  async deleteRule(rule: ListedRule, done: Done<void>): Promise<void> {
    const gateway = gatewayOf(rule);
    if (!gateway) return done(GONE);
    const [refused] = await saveCloudTriggers({ ...rule, trigger: [] }, rule.id, gateway);
    done(refused ?? (await save(rule.id, gateway, null))[0]);
  },

  async copyRule(
    rule: ListedRule,
    names: readonly string[],
    done: Done<string>,
    rules: readonly Partial<Rule>[] = [],
  ): Promise<void> {
    const gateway = gatewayOf(rule);
    if (!gateway) return done(GONE);
    const [error, id] = await new Promise<[GatewayError | null, string?]>((resolve) =>
      new Rules().getNextId(gateway, (refused, next) => resolve([refused, next])),
    );
    if (error || !id) return done(error ?? gatewayError(NO_ANSWER, 'no id'));
    const { id: _id, mac: _mac, cloudId: _cloudId, ...fields } = structuredClone(rule);
    const copy = { ...fields, name: copyName(rule.name, names), order: MRules.getNextFreeOrderNumber(rules) } as Rule;
    const [refused, ready] = await saveCloudTriggers(copy, id, gateway);
    if (refused) return done(refused);
    const [failed, given = id] = await save(id, gateway, ready!);
    if (failed) await saveCloudTriggers({ ...ready!, trigger: [] }, id, gateway);
    done(failed, failed ? undefined : given);
  },
};

/** "Evening copy", "Evening copy 2", … */
function copyName(name: string, names: readonly string[]): string {
  const base = `${name} ${MUI.text('copy')}`;
  let found = base;
  for (let number = 2; names.includes(found); number++) found = `${base} ${number}`;
  return found;
}
