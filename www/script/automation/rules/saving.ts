/** A rule while it is edited: the parts in which it is merged with what other phones have changed. */
import { sameContent } from '../../core/format';
import type { GatewayObject } from '../../core/gateway';
import type { Fitting, Keeper } from '../../services/keeping';
import type { TextKey } from '../../texts/keys';
import type { Entry } from '../editor/entries';
import { blockOf, type EditedRule, newBlock, plainActions, withLists } from '../editor/rule-store';
import { asList } from '../model/readable';
import { bareRule, keepRule } from '../model/rule-keeper';
import type { ListedRule, Rule } from '../model/rules';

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

interface Parts extends Pick<Rule, 'start' | 'end'> {
  /** The actions that always run. */
  always: Entry[];
  operator: string;
  conditions: Entry[];
  met: Entry[];
  unmet: Entry[];
  /** What else another writer has stored in the conditional block. */
  more: object;
  [field: string]: unknown;
}

function partsOf(stored: Rule): Parts {
  const { actions, ...fields } = bareRule(stored);
  const rule = { actions: asList(actions) } as EditedRule;
  const { if: condition, then: met, else: unmet, ...more } = withLists(blockOf(rule) ?? newBlock());
  const [[operator, conditions]] = Object.entries(condition) as [[string, Entry[]]];
  return { ...fields, always: plainActions(rule), operator, conditions, met, unmet, more };
}
function ruleOf({ always, operator, conditions, met, unmet, more, ...fields }: Parts): Rule {
  // biome-ignore lint/suspicious/noThenProperty: gateways call it so, and nobody awaits it.
  const block = { ...more, if: { [operator]: conditions }, then: met, else: unmet };
  const hasBlock = [conditions, met, unmet].some(({ length }) => length);
  return { ...fields, actions: [...always, ...(hasBlock ? [block] : [])] } as unknown as Rule;
}
/** Actions that nobody has changed keep the form in which they are stored, which may be another writer's. */
function recordOf(parts: Parts, there: Rule | undefined): Rule {
  const merged = ruleOf(parts);
  const isUntouched = there && sameContent(merged.actions, ruleOf(partsOf(there)).actions);
  return isUntouched ? { ...merged, actions: there.actions } : merged;
}

const fitting: Fitting<Parts>[] = [
  { parts: ['start', 'end'], doFit: ({ start, end }) => !start || !end || start <= end },
  // Without any condition the block would run always.
  {
    parts: ['conditions', 'operator'],
    doFit: ({ conditions, met, unmet }) => conditions.length > 0 || !(met.length || unmet.length),
  },
];

export const keepEdited = (gateway: GatewayObject, opened: Partial<ListedRule>): Keeper<Rule, Parts> =>
  keepRule(gateway, opened, { partsOf, recordOf, names: NAMES, fitting });
