/** The editor of a rule: when this, if that, then those. */
import { View } from '../../core/view';
import { registerSids } from '../../services/account';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { askOne } from '../editor/ask';
import { carryOut } from '../editor/carry-out';
import { Container } from '../editor/container';
import { askDate, dateText } from '../editor/dates';
import { storedEntries } from '../editor/entries';
import { type EditedRule, MRulesStore, plainActions } from '../editor/rule-store';
import { askDays } from '../editor/times';
import { MRules } from '../model/rule-model';
import type { ListedRule, Rule } from '../model/rules';
import { ConditionalBlock } from './block';
import { actionCards, MRulesEditElements, triggerCards } from './elements';
import type { RulesHome } from './home';
import { RuleKeeper } from './saving';

const LONGEST_NAME = 100;
const LAST_YEAR = 2035;

type Day = 'start' | 'end';
const DAYS: Record<Day, { type: string; label: TextKey; title: TextKey; wrong: TextKey }> = {
  start: {
    type: 'RULE.STARTDATE.SET',
    label: 'starttime',
    title: 'select_start_date',
    wrong: 't_err_date_after_endtime',
  },
  end: { type: 'RULE.ENDDATE.SET', label: 'endtime', title: 'select_end_date', wrong: 't_err_date_less_start' },
};

/** The container for what always runs, which action scenes have as well. */
export const alwaysContainer = (
  home: RulesHome,
  edited: MRulesStore,
  elements = () => MRulesEditElements.actions(home),
): Container =>
  new Container({
    kind: 'then-always',
    entries: storedEntries(edited, 'RULE.ACTION', plainActions),
    cards: actionCards(home),
    elements,
    question: 'rules_select_actiontype',
    empty: 'actions',
    isSortable: true,
  });

/** The name of a rule or action scene, for its form. */
export const addNameTo = (form: MFormBuilder, edited: MRulesStore): MFormBuilder =>
  form.addInputText({
    name: 'name',
    label: text('name'),
    placeholder: MUI.text('required'),
    value: edited.getState()?.name ?? '',
    maxlength: LONGEST_NAME,
    editCallback: (field) => {
      field.value = field.value.slice(0, LONGEST_NAME);
      edited.dispatch({ type: 'RULE.NAME.SET', data: field.value });
    },
  });

/** Whether what is edited can be saved. The user is told what is missing. */
export function isComplete(edited: MRulesStore, problems: readonly string[]): boolean {
  if (!edited.getState()?.name) {
    MNoty.warning(text('t_validate_empty', { '%': text('name') }), 9000);
    return false;
  }
  if (problems.length) MNoty.warnings([...problems]);
  return !problems.length;
}

export class MRuleEditView extends View {
  private readonly edited: MRulesStore;
  private readonly keeper: RuleKeeper;
  private readonly guard = new Guard(() => this.rule);
  private readonly form = new MFormBuilder();
  private readonly triggers: Container;
  private readonly block: ConditionalBlock;
  private readonly always: Container;

  constructor(
    private readonly home: RulesHome,
    private readonly opened: Rule & Partial<ListedRule>,
  ) {
    super();
    const edited = new MRulesStore(opened as EditedRule);
    this.edited = edited;
    this.keeper = new RuleKeeper(home.gateway, edited.getState() as Partial<ListedRule>);
    this.triggers = new Container({
      kind: 'if',
      entries: storedEntries(edited, 'RULE.TRIGGER', ({ trigger }) => trigger),
      cards: triggerCards(home),
      elements: () => MRulesEditElements.trigger(home, edited),
      question: 'rules_select_triggerdevicedevice',
      empty: 'trigger',
      between: () => text('or'),
    });
    this.block = new ConditionalBlock(home, edited);
    this.always = alwaysContainer(home, edited);
  }

  render(container: HTMLElement): void {
    const parts = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    if (this.opened.id) buttons.addButton('delete', text('delete'), 'red', () => void this.delete());
    container.append(el('div', { class: 'rule-editor' }, this.head(), parts, buttons.build()));
    for (const part of [this.triggers, this.block, this.always]) this.show(part, parts);
    this.guard.begin();
  }

  override canDestroy = (): boolean => this.guard.mayLeave();

  override onFab(): void {
    void this.add();
  }
  private async add(): Promise<void> {
    const places = [
      { value: this.triggers, icon: 'taskmanager/if.png', text: text('if') },
      { value: this.block, icon: 'taskmanager/condition.png', text: text('condition') },
      { value: this.always, icon: 'taskmanager/then-always.png', text: text('then-always') },
    ];
    const chosen = await askOne<Container | ConditionalBlock>(places, { title: '' });
    await chosen?.add();
  }

  // Name, days and dates

  private get rule(): Rule {
    return this.edited.getState() as Rule;
  }

  private head(): HTMLElement {
    const { form, rule } = this;
    const switched = (on: boolean): void => this.edited.dispatch({ type: 'RULE.ACTIVE.SET', data: on ? 1 : 0 });
    addNameTo(form, this.edited)
      .addSwitch({ name: 'active', label: text('active'), value: Number(rule.active) === 1, callback: switched })
      .addLink({
        name: 'active_days',
        label: text('exec_days'),
        value: MRules.getDaysText(rule.days),
        removeBorderTop: true,
        callback: () => void this.changeDays(),
      });
    for (const day of ['start', 'end'] as const) {
      const callback = (): void => void this.changeDate(day);
      const value = shownDate(rule[day]);
      form.addLink({ name: day, label: text(DAYS[day].label), value, removeBorderTop: true, callback });
    }
    return form.build();
  }

  private async changeDays(): Promise<void> {
    const days = await askDays(this.rule.days);
    if (!days) return;
    this.edited.dispatch({ type: 'RULE.DAYS.SET', data: days });
    this.form.setLinkText('active_days', MRules.getDaysText(days));
  }

  private async changeDate(day: Day): Promise<void> {
    const { type, title, wrong } = DAYS[day];
    const picked = await askDate(this.rule[day], { title: text(title), lastYear: LAST_YEAR });
    if (!picked) return;
    const { start, end }: Rule = { ...this.rule, [day]: picked };
    const isTurned = !!start && !!end && start > end;
    if (isTurned) MNoty.warning(text(wrong));
    const date = isTurned ? this.rule[day === 'start' ? 'end' : 'start'] : picked;
    this.edited.dispatch({ type, data: date });
    this.form.setLinkText(day, shownDate(date));
  }

  // On the gateway

  private async save(): Promise<void> {
    const { edited, triggers, block, always } = this;
    if (
      !isComplete(
        edited,
        [triggers, block, always].flatMap((part) => part.problems()),
      )
    )
      return;
    if (!Number(this.rule.active) && MRules.hasCloudtrigger(this.rule)) return;
    // Devices of outside clouds take part only once the cloud knows whose gateway this is.
    registerSids();
    const saved = await carryOut({
      gateway: this.home.primary,
      request: (side) => this.keeper.save(this.rule, side),
      canBeNew: true,
      done: 'success_general',
    });
    if (saved) this.leave(MEvents.TASK_EDITED, saved.result);
  }

  private async delete(): Promise<void> {
    const rule = this.opened as ListedRule;
    const deleted = await carryOut({
      question: text('t_delete_task_confirm'),
      deletes: rule.name,
      gateway: this.home.primary,
      request: () => this.keeper.remove(),
      gone: () => this.leave(MEvents.TASK_DELETED, rule.order),
    });
    if (deleted) this.leave(MEvents.TASK_DELETED, rule.order);
  }

  private leave(event: string, about: unknown): void {
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(event, about);
  }
}

const shownDate = (date: string | null) =>
  date === MRules.getDateToday() ? text('today2') : dateText(date, text('unlimited'));
