/** The conditional block: if this, then that, else the other. Its three parts are there as soon as one has an entry. */
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { askOne } from '../editor/ask';
import { link } from '../editor/card';
import { addTo, Container, type ContainerConfig, frame } from '../editor/container';
import { type Entries, type Entry, storedEntries } from '../editor/entries';
import { blockOf, conditionsOf, type EditedRule, type MRulesStore } from '../editor/rule-store';
import { actionCards, conditionCards, MRulesEditElements } from './elements';
import type { RulesHome } from './home';

const OPERATORS = ['and', 'or'] as const;

export class ConditionalBlock extends View {
  private readonly parts: Container[];
  private section!: HTMLElement;

  constructor(
    home: RulesHome,
    private readonly rule: MRulesStore,
  ) {
    super();
    const conditions = new Container({
      kind: 'if',
      entries: this.entries('RULE.CONDITION', (rule) => conditionsOf(blockOf(rule))),
      cards: conditionCards(home),
      elements: () => MRulesEditElements.conditions(home, rule),
      question: 'rules_select_conditiontype',
      empty: 'conditions',
      between: () => link(text(this.operator), () => this.changeOperator()),
    });
    const branch = (name: 'then' | 'else'): Container => {
      const config: ContainerConfig = {
        kind: `condition-${name}`,
        title: text(name),
        entries: this.entries(`RULE.CONDITION.${name.toUpperCase()}`, (rule) => blockOf(rule)?.[name]),
        cards: actionCards(home),
        elements: () => MRulesEditElements.actions(home),
        question: 'rules_select_actiontype',
        empty: 'actions',
        isSortable: true,
      };
      return new Container(config);
    };
    this.parts = [conditions, branch('then'), branch('else')];
  }

  render(place: HTMLElement): void {
    const add = el('div', { class: 'add', 'aria-label': String(text('add')) }, picture('taskmanager/add.png'));
    const [section, body] = frame(
      'condition',
      text('condition'),
      tap(add, () => void this.add()),
    );
    const invitation = el('p', { class: 'task-empty' }, text('t_info_no_rule_element', text('conditions')));
    body.append(tap(invitation, () => void this.add()));
    this.section = section;
    for (const part of this.parts) this.show(part, body);
    place.append(section);
    this.update();
  }

  add(): Promise<void> {
    return addTo(this.parts);
  }
  problems(): string[] {
    return this.parts.flatMap((part) => part.problems());
  }

  private get current() {
    return blockOf(this.rule.getState()!);
  }
  private get operator(): 'and' | 'or' {
    return this.current?.if.and ? 'and' : 'or';
  }
  /** The store takes the block away with its last entry. */
  private update(): void {
    this.section.classList.toggle('no-block', !this.current);
  }
  private entries(name: string, read: (rule: EditedRule) => Entry[] | undefined): Entries {
    const stored = storedEntries(this.rule, name, read);
    const put: Entries['put'] = (entry, index) => {
      stored.put(entry, index);
      this.update();
    };
    const remove: Entries['remove'] = (index) => {
      stored.remove(index);
      this.update();
    };
    return { ...stored, put, remove };
  }

  private async changeOperator(): Promise<void> {
    const list = OPERATORS.map((value) => ({ value, text: text(value) }));
    const chosen = await askOne(list, { title: text('rules_select_conditiontype2'), current: this.operator });
    if (!chosen) return;
    this.rule.dispatch({ type: 'RULE.CONDITION.TYPE.EDIT', data: chosen });
    this.parts[0]!.load();
  }
}
