/** The rule or action scene that is being edited. Cards write each change into it at once, and editors save it. */
import { own } from '../../core/own';
import { isRecord } from '../../core/readers';
import { MStore, type Reducer } from '../../core/store';
import { asList } from '../model/readable';
import { changeList, type Entry, type ListAction } from './entries';

interface ConditionalBlock {
  if: { and?: Entry[]; or?: Entry[] };
  then: Entry[];
  else: Entry[];
}
export interface EditedRule {
  name?: string;
  active?: number;
  days?: string;
  start?: string | null;
  end?: string | null;
  trigger: Entry[];
  /** The actions that always run, and last of all the conditional block if there is one. */
  actions: (Entry | ConditionalBlock)[];
  [field: string]: unknown;
}

const isBlock = (action: Entry): action is ConditionalBlock => isRecord(action) && isRecord(action.if);
export const blockOf = ({ actions }: EditedRule): ConditionalBlock | undefined => actions.findLast(isBlock);
/** All but the block that is edited: another writer may have stored more of them. */
export function plainActions(rule: EditedRule): Entry[] {
  const block = blockOf(rule);
  return rule.actions.filter((action) => action !== block);
}
export const conditionsOf = (block: ConditionalBlock | undefined): Entry[] => asList(block?.if.and ?? block?.if.or);

const FIELDS: Record<string, keyof EditedRule> = {
  'RULE.NAME.SET': 'name',
  'RULE.ACTIVE.SET': 'active',
  'RULE.DAYS.SET': 'days',
  'RULE.STARTDATE.SET': 'start',
  'RULE.ENDDATE.SET': 'end',
};

const BRANCHES: Record<string, string> = { 'RULE.CONDITION.THEN': 'then', 'RULE.CONDITION.ELSE': 'else' };

/** A list of the conditional block, made where another writer has left it out. */
function listIn(block: ConditionalBlock, name: string): Entry[] | undefined {
  const operator = block.if.or && !block.if.and ? 'or' : 'and';
  const [holder, key] = name === 'RULE.CONDITION' ? [block.if, operator] : [block, own(BRANCHES, name)];
  if (!key) return undefined;
  const lists = holder as Record<string, Entry[] | undefined>;
  const list = lists[key] ?? [];
  lists[key] = list;
  return list;
}
// biome-ignore lint/suspicious/noThenProperty: gateways call it so, and nobody awaits it.
export const newBlock = (): ConditionalBlock => ({ if: { and: [] }, then: [], else: [] });

/** Triggers and conditions have no order. */
const UNORDERED = ['RULE.TRIGGER.MOVE', 'RULE.CONDITION.MOVE'];

export const MRulesReducer: Reducer<EditedRule, ListAction> = (action, before) => {
  if (!before || UNORDERED.includes(action.type)) return before;
  const rule = structuredClone(before);
  const field = own(FIELDS, action.type);
  if (field) return { ...rule, [field]: action.data };
  let block = blockOf(rule);
  if (action.type === 'RULE.CONDITION.TYPE.EDIT') {
    if (block) block.if = { [String(action.data)]: conditionsOf(block) };
    return rule;
  }
  const plain = plainActions(rule);
  const isKnown = changeList(action, (name, isNew) => {
    if (name === 'RULE.TRIGGER') return rule.trigger;
    if (name === 'RULE.ACTION') return plain;
    // The first entry of a new block makes the block.
    if (isNew && name.startsWith('RULE.CONDITION')) block ??= newBlock();
    return block && listIn(block, name);
  });
  if (!isKnown) return before;
  const isConditional = conditionsOf(block).length > 0;
  // Nobody sees an operator without conditions. "All of none" are met, "one of none" isn't.
  if (block && !isConditional) block.if = { and: [] };
  const isEmpty = !isConditional && !block?.then?.length && !block?.else?.length;
  rule.actions = block && !isEmpty ? [...plain, block] : plain;
  return rule;
};

/** The block with a list in each of its parts, also where another writer has left something else. */
export const withLists = (block: ConditionalBlock): ConditionalBlock => ({
  ...block,
  if: { [block.if.or && !block.if.and ? 'or' : 'and']: conditionsOf(block) },
  // biome-ignore lint/suspicious/noThenProperty: gateways call it so, and nobody awaits it.
  then: asList(block.then),
  else: asList(block.else),
});

/** Each editor has its own. */
export class MRulesStore extends MStore<EditedRule, ListAction> {
  /** The conditional block is put last, wherever another writer has stored it: cards count the plain actions alone. */
  constructor(stored: EditedRule) {
    super();
    const rule = { ...stored, trigger: asList(stored.trigger), actions: asList(stored.actions) };
    const block = blockOf(rule);
    const actions = [...plainActions(rule), ...(block ? [withLists(block)] : [])];
    this.createStore({ ...rule, actions }, MRulesReducer);
  }
}
