/** The rules of a gateway, each with the triggers that the cloud watches for it. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { Done, GatewayObject, Reply } from '../../core/gateway';
import { type Cloud, Keeper, type Keeping, type Shelf, WatchedKeeper } from '../../services/keeping';
import { saveRule } from '../../services/save-rule';
import { lacks } from '../../services/single-record';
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
  read: async () => (await rulesOf(gateway, kind, true)) as Record<string, R>,
  write: (id, record) => saveRule(gateway, id, record),
  remove: (id) => promised((done) => new Rules().deleteById(id, gateway, done)),
  lacks: (id) => lacks(gateway, 'rle', id),
});

/** Other writers leave out an empty list. */
export const cloudTriggers = ({ trigger = [] }: Pick<Rule, 'trigger'>): RuleEntry[] =>
  trigger.filter(({ state }) => isCloudState(state) && state.data.connection);

/** The cloud has the gateway run a rule by its id. */
export const ruleCloud = (gateway: GatewayObject): Cloud<Pick<Rule, 'trigger' | 'cloudId'>> => ({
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
const plain = ({ id: _id, mac: _mac, ...rule }: Partial<ListedRule>): Rule => rule as Rule;

const WHOLE: Keeping<Rule, Rule> = { partsOf: (rule) => rule, names: {} };

/** A listed rule that only gets another place among the others: the cloud needn't be there for that. */
export const placedRule = (gateway: GatewayObject, listed: ListedRule): Keeper<Rule, Rule> =>
  new Keeper(ruleShelf<Rule>(gateway, 'rule'), listed.id, plain(listed), WHOLE);

/** One rule. Editors say in which parts it is merged. */
export class StoredRule<P extends object = Rule> extends WatchedKeeper<Rule, P> {
  constructor(gateway: GatewayObject, opened: Partial<ListedRule>, keeping = WHOLE as unknown as Keeping<Rule, P>) {
    const cloud = ruleCloud(gateway) as Cloud<Rule>;
    super(cloud, ruleShelf<Rule>(gateway, 'rule'), opened.id ?? null, plain(opened), keeping);
  }

  override save(...[edited, side]: Parameters<WatchedKeeper<Rule, P>['save']>): Promise<string> {
    return super.save(plain(edited), side);
  }
  /** A new rule comes last. */
  protected override prepared(rule: Rule, known: Record<string, Rule>): Promise<Rule | null> {
    return super.prepared({ ...rule, order: rule.order ?? getNextFreeOrderNumber(Object.values(known)) }, known);
  }
}
