/** Stores a rule on its gateway, with its cloud triggers in the cloud. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import { sameContent } from '../../core/format';
import type { GatewayObject } from '../../core/gateway';
import { MRules, saveCloudTriggers } from '../model/rule-model';
import type { ListedRule, Rule } from '../model/rules';
import { rulesOf } from './home';

/** Another phone may have changed the rule meanwhile: what was left alone here stays as it is there. */
export function merged<R extends Partial<Rule>>(before: R, edited: R, now: R): R {
  const fields = Object.keys({ ...now, ...edited }).map((field) => {
    const source = sameContent(edited[field], before[field]) ? now : edited;
    return [field, source[field]];
  });
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as R;
}

const plain = (rule: Partial<ListedRule>): Rule => {
  const { id: _id, mac: _mac, ...fields } = rule;
  return fields as Rule;
};

/** One rule while it is edited. What a failed attempt has left behind is taken up by the next one. */
export class RuleKeeper {
  private readonly before: Rule;
  /** What was sent without success; the gateway may have stored it all the same. */
  private sent?: Rule;
  /** Of an entry that the cloud has, and no stored rule yet. */
  private cloudId: Rule['cloudId'];
  private id: string | undefined;

  constructor(
    private readonly gateway: GatewayObject,
    private readonly opened: Partial<ListedRule>,
  ) {
    this.before = plain(opened);
    this.id = opened.id;
  }

  /** Gives the rule's id. */
  async save(edited: Partial<ListedRule>): Promise<string> {
    const known = await rulesOf(this.gateway, 'rule');
    const now = this.storedIn(known);
    const { cloudId, ...fields } = now ? merged(this.before, plain(edited), now) : plain(edited);
    // A rule that was deleted meanwhile becomes a new one: its id may be another's, and the cloud has forgotten it.
    if (!now) this.id = await promised<string>((done) => new Rules().getNextId(this.gateway, done));
    fields.order ??= MRules.getNextFreeOrderNumber(Object.values(known));
    const watched = this.cloudId ?? (now && cloudId);
    const ready = await this.register({ ...fields, ...(watched !== undefined && { cloudId: watched }) } as Rule);
    await this.store(ready, now);
    return this.id!;
  }

  private storedIn(known: Record<string, Rule>): Rule | undefined {
    const stored = this.id === undefined ? undefined : known[this.id];
    return this.opened.id !== undefined || sameContent(stored, this.sent) ? stored : undefined;
  }

  private async store(rule: Rule, now: Rule | undefined): Promise<void> {
    this.sent = rule;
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
