/** The editor of a rule: when this, if that, then those. */
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { carryOut } from '../editor/carry-out';
import { addTo, Container } from '../editor/container';
import { askDate, dateText } from '../editor/dates';
import { storedEntries } from '../editor/entries';
import { type EditedRule, MRulesStore, plainActions } from '../editor/rule-store';
import { MRulesDayPickerView } from '../editor/times';
import { MRules } from '../model/rule-model';
import type { ListedRule, Rule } from '../model/rules';
import { MRulesConditionContainerView } from './block';
import { MRulesEditElementFactory, MRulesEditElements } from './elements';
import type { RulesHome } from './home';
import { keepEdited } from './saving';

/**
 * Used twice: as the limit of the field, and to cut what gets past that limit by other ways.
 */
const LONGEST_NAME = 100;
const LAST_YEAR = 2035;

type Day = 'start' | 'end';
/**
 * What differs between the two dates, so that one method can change either. `wrong` is the warning
 * for a pick that crosses the other date.
 */
const DAYS: Record<Day, { type: string; label: TextKey; title: TextKey; wrong: TextKey }> = {
  start: {
    type: 'RULE.STARTDATE.SET',
    label: 'starttime',
    title: 'select_start_date',
    wrong: 't_err_date_after_endtime',
  },
  end: { type: 'RULE.ENDDATE.SET', label: 'endtime', title: 'select_end_date', wrong: 't_err_date_less_start' },
};

/**
 * The three containers of the editor work on one store, each through its own part of the rule.
 */
const MRulesTriggerContainerView = (home: RulesHome, edited: MRulesStore): Container =>
  new Container({
    kind: 'if',
    entries: storedEntries(edited, 'RULE.TRIGGER', ({ trigger }) => trigger),
    cards: MRulesEditElementFactory.trigger(home),
    elements: () => MRulesEditElements.trigger(home, edited),
    question: 'rules_select_triggerdevicedevice',
    empty: 'trigger',
    // One trigger is enough to start the rule, hence "or" between them.
    between: () => text('or'),
  });

/** What always runs: action scenes have nothing else. */
export const MRulesActionsAlwaysContainerView = (
  home: RulesHome,
  edited: MRulesStore,
  elements = () => MRulesEditElements.actions(home),
): Container =>
  new Container({
    kind: 'then-always',
    entries: storedEntries(edited, 'RULE.ACTION', plainActions),
    cards: MRulesEditElementFactory.actions(home),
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
    // The cut text is put back into the field before it is dispatched, so field and store hold the
    // same name.
    editCallback: (field) => {
      field.value = field.value.slice(0, LONGEST_NAME);
      edited.dispatch({ type: 'RULE.NAME.SET', data: field.value });
    },
  });

/** Whether what is edited can be saved. The user is told what is missing. */
export function isComplete(screen: View, edited: MRulesStore, problems: readonly string[]): boolean {
  // A missing name ends the check at once; the problems of the entries are told only when there is
  // a name.
  if (!edited.getState()?.name) {
    MNoty.within(screen).warning(text('t_validate_empty', { '%': text('name') }), 9000);
    return false;
  }
  if (problems.length) MNoty.within(screen).warnings([...problems]);
  return !problems.length;
}

/**
 * Everything on the page works on one store: the form dispatches name, days and dates, and the
 * containers write their entries. Saving first asks the containers for problems, then hands the
 * store's rule to the keeper, which also deletes. Both ways out end in `leave`.
 */
export class MRuleEditView extends View {
  private readonly edited: MRulesStore;
  private readonly keeper: ReturnType<typeof keepEdited>;
  /**
   * Passed as a function because this initializer runs before the constructor has set `edited`;
   * reading `this.rule` here directly would fail.
   */
  private readonly guard = new Guard(() => this.rule);
  private readonly form = new MFormBuilder();
  private readonly triggers: Container;
  private readonly block: MRulesConditionContainerView;
  private readonly always: Container;

  constructor(
    home: RulesHome,
    private readonly opened: Rule & Partial<ListedRule>,
  ) {
    super();
    const edited = new MRulesStore(opened as EditedRule);
    this.edited = edited;
    // Gets the rule as it was opened, so it has to be made before anything is edited: later saves
    // set out from that state.
    this.keeper = keepEdited(home.gateway, edited.getState() as Partial<ListedRule>);
    this.triggers = MRulesTriggerContainerView(home, edited);
    this.block = new MRulesConditionContainerView(home, edited);
    this.always = MRulesActionsAlwaysContainerView(home, edited);
  }

  render(container: HTMLElement): void {
    const parts = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    // A new rule has no id yet, and so nothing to delete.
    if (this.opened.id) buttons.addButton('delete', text('delete'), 'red', () => void this.delete());
    container.append(el('div', { class: 'rule-editor' }, this.head(), parts, buttons.build()));
    for (const part of [this.triggers, this.block, this.always]) this.show(part, parts);
    // Comes last, when the form and all three parts have been built.
    this.guard.begin();
  }

  /**
   * An arrow function in a field keeps `this` bound to the view, even if it is called on its own.
   */
  override canDestroy = (): boolean => this.guard.mayLeave();

  /**
   * The floating button adds to any of the three parts, listed in the order in which they stand on
   * the page.
   */
  override onFab(): void {
    void addTo([
      [this.triggers, 'if', 'if'],
      [this.block, 'condition', 'condition'],
      [this.always, 'then-always', 'then-always'],
    ]);
  }

  // Name, days and dates

  private get rule(): Rule {
    // Read from the store at each use, so that a handler that runs late still sees the latest
    // edits.
    return this.edited.getState() as Rule;
  }

  private head(): HTMLElement {
    const { form, rule } = this;
    // Stored as 1 or 0, not as a boolean; readers use `Number`, which takes "1" as well.
    const switched = (on: boolean): void => this.edited.dispatch({ type: 'RULE.ACTIVE.SET', data: on ? 1 : 0 });
    addNameTo(form, this.edited)
      .addSwitch({
        name: 'active',
        label: text('active'),
        value: Number(rule.active) === 1,
        // Only switching off can be refused; switching on passes without a look at the triggers.
        refuses: (on) => !on && this.staysActive(),
        callback: switched,
      })
      .addLink({
        name: 'active_days',
        label: text('exec_days'),
        value: MRules.getDaysText(rule.days),
        removeBorderTop: true,
        callback: () => void this.changeDays(),
      });
    for (const day of ['start', 'end'] as const) {
      // The arrow function catches its own `day` on each turn of the loop, so each link changes
      // its own date.
      const callback = (): void => void this.changeDate(day);
      const value = shownDate(rule[day]);
      form.addLink({ name: `${day}_time`, label: text(DAYS[day].label), value, removeBorderTop: true, callback });
    }
    return form.build();
  }

  /** The cloud starts a rule with a trigger of its own all the same, as the user is told. One that was off may stay so. */
  private staysActive(): boolean {
    // The switch is taken from the rule as opened, the triggers from the rule as edited. Opened
    // with 1 and given a cloud trigger since, it can't be switched off; opened with 0, it can be
    // switched on and off again.
    return Number(this.opened.active) === 1 && MRules.hasCloudtrigger(this.rule);
  }

  private async changeDays(): Promise<void> {
    const days = await MRulesDayPickerView(this.rule.days);
    if (!days) return;
    this.edited.dispatch({ type: 'RULE.DAYS.SET', data: days });
    // The form doesn't follow the store, so the text of the link is set by hand.
    this.form.setLinkText('active_days', MRules.getDaysText(days));
  }

  private async changeDate(day: Day): Promise<void> {
    const { type, title, wrong } = DAYS[day];
    const picked = await askDate(this.rule[day], { title: text(title), lastYear: LAST_YEAR });
    if (!picked) return;
    // The check runs on a copy with the new date in place. A missing date means no limit, so there
    // is nothing to cross. The dates are compared as text, which gives the right order only while
    // the year stands first, then month and day.
    const { start, end }: Rule = { ...this.rule, [day]: picked };
    const isTurned = !!start && !!end && start > end;
    if (isTurned) MNoty.warning(text(wrong));
    // A pick beyond the other date is moved onto it: with an end on 10 June, a start picked as 12
    // June is stored as 10 June, and the rule covers that one day.
    const date = isTurned ? this.rule[day === 'start' ? 'end' : 'start'] : picked;
    this.edited.dispatch({ type, data: date });
    this.form.setLinkText(`${day}_time`, dateText(date));
  }

  // On the gateway

  private async save(): Promise<void> {
    const { edited, triggers, block, always } = this;
    // All three parts are asked before anything is told, so the user gets the problems of the
    // whole rule in one go.
    const problems = [triggers, block, always].flatMap((part) => part.problems());
    if (!isComplete(this, edited, problems)) return;
    // The trigger may have come after the switch was turned.
    if (!Number(this.rule.active) && this.staysActive()) return;
    const saved = await carryOut({
      // `this.rule` is read when the request runs, and `side` tells the keeper whose change should
      // win once the user has been asked.
      request: (side) => this.keeper.save(this.rule, side),
      canBeNew: true,
      // The list is told, but the editor stays open, because the user may still want the rule
      // stored anew.
      gone: () => MEvents.trigger(MEvents.TASK_DELETED),
      done: 'success_general',
    });
    if (saved) this.leave(MEvents.TASK_EDITED, saved.result);
  }

  private async delete(): Promise<void> {
    const rule = this.opened as ListedRule;
    const deleted = await carryOut({
      question: text('t_delete_task_confirm'),
      deletes: rule.name,
      request: () => this.keeper.remove(),
      // A rule that was already deleted elsewhere is what the user wanted, so the page closes just
      // as after a deletion of its own.
      gone: () => this.leave(MEvents.TASK_DELETED, rule.order),
    });
    if (deleted) this.leave(MEvents.TASK_DELETED, rule.order);
  }

  /**
   * The guard has to be released first: `back` would otherwise let it hold the user over changes
   * that are saved or deleted already. The event follows once the page has been left.
   */
  private leave(event: string, about: unknown): void {
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(event, about);
  }
}

/**
 * A date that isn't set reads as unlimited, and today's date as the word for today.
 */
const shownDate = (date: string | null) =>
  date === MRules.getDateToday() ? text('today2') : dateText(date, text('unlimited'));
