/** The conditional block: if this, then that, else the other. Its three parts are there as soon as one has an entry. */
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { askOne } from '../editor/ask';
import { type CardKind, link } from '../editor/card';
import { addTo, Container, type ContainerConfig, frame } from '../editor/container';
import { type Entries, type Entry, storedEntries } from '../editor/entries';
import { blockOf, conditionsOf, type EditedRule, type MRulesStore } from '../editor/rule-store';
import { MRulesEditElementFactory, MRulesEditElements } from './elements';
import type { RulesHome } from './home';

type Operator = 'and' | 'or';

/** What joins the conditions, above the first of them. */
const MRulesConditionOperatorItemView: CardKind<{ operator: Operator }> = {
  // The entry matched here is made up by conditions().all(), which puts it at index 0 of the list;
  // the stored conditions follow it.
  matches: (entry) => 'operator' in entry,
  icon: 'condition',
  title: 'condition',
  isFixed: true,
  renderBody: ({ operator }, card) => [
    [
      `${text('type')}:`,
      link(text(operator), async () => {
        const list = (['and', 'or'] as const).map((value) => ({ value, text: text(value) }));
        const chosen = await askOne<Operator>(list, { title: text('rules_select_conditiontype2'), current: operator });
        if (chosen) card.change({ operator: chosen });
      }),
    ],
  ],
};

/**
 * Three containers show one rule: the conditions, the then branch and the else branch. Their
 * changes go through entries(), which writes to the store and then refreshes the class that marks
 * a rule without a block. Only the operator takes another way, with a dispatch of its own.
 */
export class MRulesConditionContainerView extends View {
  private readonly parts: Container[];
  /**
   * Assigned in render(). Since update() uses it, no entry may be put or removed before the view
   * is rendered.
   */
  private section!: HTMLElement;

  constructor(
    home: RulesHome,
    private readonly rule: MRulesStore,
  ) {
    super();
    const conditions = new Container({
      kind: 'if',
      entries: this.conditions(),
      cards: [MRulesConditionOperatorItemView as CardKind, ...MRulesEditElementFactory.conditions(home)],
      elements: () => MRulesEditElements.conditions(home, rule),
      question: 'rules_select_conditiontype',
      empty: 'conditions',
    });
    // The one name selects everything that differs: 'then' gives the kind condition-then, the
    // store name RULE.CONDITION.THEN and the block's then list.
    const branch = (name: 'then' | 'else'): Container => {
      const config: ContainerConfig = {
        kind: `condition-${name}`,
        title: text(name),
        entries: this.entries(`RULE.CONDITION.${name.toUpperCase()}`, (rule) => blockOf(rule)?.[name]),
        cards: MRulesEditElementFactory.actions(home),
        elements: () => MRulesEditElements.actions(home),
        question: 'rules_select_actiontype',
        empty: 'actions',
        isSortable: true,
      };
      return new Container(config);
    };
    // The order matters twice: render() shows the parts in it, and addElement() takes them apart
    // by position.
    this.parts = [conditions, branch('then'), branch('else')];
  }

  render(place: HTMLElement): void {
    const add = el('div', { class: 'add', 'aria-label': String(text('add')) }, picture('taskmanager/add.png'));
    const [section, body] = frame(
      'condition',
      text('condition'),
      tap(add, () => void this.addElement()),
    );
    const invitation = el('p', { class: 'task-empty' }, text('t_info_no_rule_element', text('conditions')));
    body.append(tap(invitation, () => void this.addElement()));
    this.section = section;
    for (const part of this.parts) this.show(part, body);
    place.append(section);
    // Needs the section assigned above, and sets the class for a rule that has no block yet.
    this.update();
  }

  addElement(): Promise<void> {
    const [conditions, met, unmet] = this.parts as [Container, Container, Container];
    const places = [
      [conditions, 'if', 'if'],
      [met, 'condition-then', 'then'],
      [unmet, 'condition-else', 'else'],
    ] as const;
    return addTo(places, text('rules_select_condition'));
  }
  problems(): string[] {
    return this.parts.flatMap((part) => part.problems());
  }

  /**
   * Read afresh from the store at each use, so that update() sees the state after a change.
   */
  private get current() {
    return blockOf(this.rule.getState()!);
  }
  /**
   * Anything but a truthy "and" counts as "or", and so does a missing block.
   */
  private get operator(): Operator {
    return this.current?.if.and ? 'and' : 'or';
  }
  /** The store takes the block away with its last entry. */
  private update(): void {
    this.section.classList.toggle('no-block', !this.current);
  }
  private entries(name: string, read: (rule: EditedRule) => Entry[] | undefined): Entries {
    const stored = storedEntries(this.rule, name, read);
    const put: Entries['put'] = (entry, index) => {
      // The store has to change first, because update() looks at what is in it afterwards.
      stored.put(entry, index);
      this.update();
    };
    const remove: Entries['remove'] = (index) => {
      stored.remove(index);
      this.update();
    };
    return { ...stored, put, remove };
  }
  /** The operator comes first, as long as there are conditions. */
  private conditions(): Entries {
    const stored = this.entries('RULE.CONDITION', (rule) => conditionsOf(blockOf(rule)));
    const putOperator = ({ operator }: { operator?: Operator }): void =>
      this.rule.dispatch({ type: 'RULE.CONDITION.TYPE.EDIT', data: operator });
    return {
      ...stored,
      // Without conditions the list is empty, so the operator never stands alone. With two
      // conditions it has three entries: operator, first, second.
      all: () => (conditionsOf(this.current).length ? [{ operator: this.operator }, ...stored.all()] : []),
      // Positions here are one higher than in the store: a put at 2 reaches stored index 1, and a
      // put at 0 edits the operator. An undefined index is passed on as undefined instead of
      // becoming NaN.
      put: (entry, index) => (index === 0 ? putOperator(entry) : stored.put(entry, index && index - 1)),
      // Shifted in the same way, so 1 removes stored index 0. The operator's own index 0 has no
      // stored counterpart and must not be passed.
      remove: (index) => stored.remove(index - 1),
    };
  }
}
