/** The rules of a gateway, each with the triggers that the cloud watches for it. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { Done, GatewayObject, Reply } from '../../core/gateway';
import {
  type CloudWatch,
  type Keeper,
  type Keeping,
  listShelf,
  type Shelf,
  WatchedKeeper,
} from '../../services/keeping';
import { isCloudState } from './rule-triggers';
import type { ListedRule, Rule, RuleEntry } from './rules';
import { taskManagerFor } from './task-manager';

/** By their ids. Fails when they can't be read. */
export const rulesOf = async (gateway: GatewayObject, kind: string, isProof = false): Promise<Record<string, Rule>> =>
  (await promised<Reply>((done) => new Rules().getRulesbyGw(gateway, kind, done as Done, isProof))) as Record<
    string,
    Rule
  >;

export const ruleShelf = <R extends object>(gateway: GatewayObject, kind: string): Shelf<R> => ({
  ...listShelf<R>(gateway, 'rle'),
  read: async () => (await rulesOf(gateway, kind, true)) as Record<string, R>,
});

/** Other writers leave out an empty list. */
export const cloudTriggers = ({ trigger = [] }: Pick<Rule, 'trigger'>): RuleEntry[] =>
  trigger.filter(({ state }) => isCloudState(state) && state.data.connection);

/** The cloud has the gateway run a rule by its id. */
const ruleCloud = (gateway: GatewayObject): CloudWatch<Rule> => ({
  eventsOf: (rule) => cloudTriggers(rule).map(({ state }) => state),
  entriesOf: ({ cloudId }) => (cloudId === undefined ? [] : [cloudId]),
  withEntries({ cloudId: _cloudId, ...rule }, [cloudId]) {
    return cloudId === undefined ? rule : { ...rule, cloudId };
  },
  watch: (id, states, known) =>
    taskManagerFor(gateway._gateway)._cloudTM.watch(gateway, known, states, {
      cmd: 'api/command',
      data: { rule: id, command: 'execute' },
    }),
});

export const getNextFreeOrderNumber = (rules: readonly Partial<Rule>[] = []): number =>
  Math.max(0, ...rules.map((rule) => Number(rule?.order) || 0)) + 1;

/** Without the id and the MAC address that lists add to a rule. */
export const bareRule = ({ id: _id, mac: _mac, ...rule }: Partial<ListedRule>): Rule => rule as Rule;

/** A new rule comes last. */
const complete = (rule: Rule, known: Record<string, Rule>): Rule => ({
  ...rule,
  order: rule.order ?? getNextFreeOrderNumber(Object.values(known)),
});
const WHOLE: Keeping<Rule, Rule> = { partsOf: bareRule, recordOf: (rule) => rule, names: {} };

/** One rule, listed or new. Editors say in which parts it is merged. */
export const keepRule = <P extends object = Rule>(
  gateway: GatewayObject,
  opened: Partial<ListedRule>,
  keeping = WHOLE as unknown as Keeping<Rule, P>,
): Keeper<Rule, P> => {
  const shelf = ruleShelf<Rule>(gateway, 'rule');
  return new WatchedKeeper(ruleCloud(gateway), shelf, opened.id ?? null, opened as Rule, { ...keeping, complete });
};
