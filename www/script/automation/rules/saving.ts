/** Stores a rule on its gateway, with its cloud triggers in the cloud. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import { sameContent } from '../../core/format';
import type { GatewayObject } from '../../core/gateway';
import type { TextKey } from '../../texts/keys';
import type { Entry } from '../editor/entries';
import { Merger, type Side } from '../editor/merge';
import { blockOf, type EditedRule, newBlock, plainActions, withLists } from '../editor/rule-store';
import { asList } from '../model/readable';
import { MRules, saveCloudTriggers } from '../model/rule-model';
import type { ListedRule, Rule } from '../model/rules';
import { rulesOf } from './home';

const NAMES = {
  name: 'name',
  active: 'active',
  days: 'exec_days',
  start: 'starttime',
  end: 'endtime',
  trigger: 'trigger',
  always: 'actions',
  operator: 'operator',
  conditions: 'conditions',
  met: 'then',
  unmet: 'else',
} satisfies Record<string, TextKey>;

/** Merged apart are the actions that always run, and each part of the conditional block. */
function partsOf({ actions, ...fields }: Rule): Record<string, unknown> {
  const rule = { actions: asList(actions) } as EditedRule;
  const block = blockOf(rule);
  const { if: condition, then: met, else: unmet, ...more } = withLists(block ?? newBlock());
  const [[operator, conditions]] = Object.entries(condition) as [[string, Entry[]]];
  return { ...fields, always: plainActions(rule), operator, conditions, met, unmet, more };
}
function ruleOf({ always, operator, conditions, met, unmet, more, ...fields }: Record<string, unknown>): Rule {
  const lists = [conditions, met, unmet] as Entry[][];
  // biome-ignore lint/suspicious/noThenProperty: gateways call it so, and nobody awaits it.
  const block = { ...(more as object), if: { [String(operator)]: conditions }, then: met, else: unmet };
  const actions = [...(always as Entry[]), ...(lists.some((list) => list.length) ? [block] : [])];
  return { ...fields, actions } as unknown as Rule;
}

const plain = (rule: Partial<ListedRule>): Rule => {
  const { id: _id, mac: _mac, ...fields } = rule;
  return fields as Rule;
};

/** One rule while it is edited. What a failed attempt has left behind is taken up by the next one. */
export class RuleKeeper {
  private readonly merger: Merger<Rule, Record<string, unknown>>;
  /** What was sent without success; the gateway may have stored it all the same. */
  private readonly sent: Rule[] = [];
  /** Of an entry that the cloud has, and no stored rule yet. */
  private cloudId: Rule['cloudId'];
  private id: string | undefined;

  constructor(
    private readonly gateway: GatewayObject,
    private readonly opened: Partial<ListedRule>,
  ) {
    this.merger = new Merger(plain(opened), partsOf, { names: NAMES });
    this.id = opened.id;
  }

  /** Gives the rule's id. Where another phone has changed the same, `side` says what shall stay. */
  async save(edited: Partial<ListedRule>, side?: Side): Promise<string> {
    const known = await rulesOf(this.gateway, 'rule');
    const now = this.storedIn(known);
    const { cloudId, ...fields } = this.merged(plain(edited), now, side);
    // A rule that was deleted meanwhile becomes a new one: its id may be another's, and the cloud has forgotten it.
    if (!now) this.id = await promised<string>((done) => new Rules().getNextId(this.gateway, done));
    fields.order ??= MRules.getNextFreeOrderNumber(Object.values(known));
    const watched = this.cloudId ?? (now && cloudId);
    const ready = await this.register({ ...fields, ...(watched !== undefined && { cloudId: watched }) } as Rule);
    await this.store(ready, now);
    return this.id!;
  }

  /** Another phone may have changed the rule meanwhile: what was left alone here stays as it is there. */
  private merged(edited: Rule, now: Rule | undefined, side?: Side): Rule {
    const merged = ruleOf(this.merger.merge(edited, now, side));
    if (!now) return edited;
    // Nobody here has touched what another writer may have stored in a form of his own.
    return sameContent(merged.actions, ruleOf(partsOf(now)).actions) ? { ...merged, actions: now.actions } : merged;
  }

  private storedIn(known: Record<string, Rule>): Rule | undefined {
    const stored = this.id === undefined ? undefined : known[this.id];
    const isStored = this.opened.id !== undefined || this.sent.some((rule) => sameContent(stored, rule));
    return isStored ? stored : undefined;
  }

  private async store(rule: Rule, now: Rule | undefined): Promise<void> {
    this.sent.push(rule);
    try {
      await promised((done) => new Rules().save(this.id, this.gateway, rule, done));
    } catch (error) {
      // The cloud goes on with what is stored.
      const before = { ...rule, trigger: now?.trigger ?? [] };
      if (rule.cloudId !== undefined) await this.register(before).catch(() => undefined);
      throw error;
    }
  }

  private async register(rule: Rule): Promise<Rule> {
    const [refused, ready] = await saveCloudTriggers(rule, this.id!, this.gateway);
    if (refused) throw refused;
    this.cloudId = ready.cloudId;
    return ready;
  }
}
