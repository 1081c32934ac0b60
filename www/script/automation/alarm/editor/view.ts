/** The editor of one alarm rule: when one of these sensors tells of trouble, then do that. */
import { sameContent } from '../../../core/format';
import { View } from '../../../core/view';
import { type AlarmEntry, type AlarmMode, type AlarmRule, MKxAlarmHandler2 } from '../../../services/alarm';
import { saveRule } from '../../../services/save-rule';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { Guard } from '../../../ui/guard';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import { MAlarmStore } from '../../editor/alarm-store';
import { carryOut } from '../../editor/carry-out';
import { addTo, type Container } from '../../editor/container';
import type { RulesHome } from '../../rules/home';
import { withLocks } from '../keys/pair';
import { type AlarmKind, changeRule, readRules, ruleIdOf } from '../stored';
import { MAlarmActionsContainerView } from './actions';
import { EVENTS, headOf, MAlarmEventSelectionView } from './events';
import { ListMerger, withAllLists } from './lists';
import { MAlarmSensorContainerView } from './sensors';

/**
 * Only null means that a choice is still open. A missing field is fine, because an action uses one
 * of the two: a gateway message has its action set and legacycloudaction undefined.
 */
const isUnfinished = (entry: AlarmEntry): boolean => entry?.action === null || entry?.legacycloudaction === null;

/**
 * Everything on the page, and on the pages for the events, changes one store. Saving merges that
 * state into the rule as it then is on the gateway, instead of writing it over what others have
 * changed.
 */
export class MEditAlarmView extends View {
  private readonly rule: number;
  private readonly merger: ListMerger;
  private readonly edited: MAlarmStore;
  /**
   * Fields get their values before the constructor's body sets the store, so the guard is given a
   * function that reads it later.
   */
  private readonly guard = new Guard(() => this.edited.getState());
  private readonly sensors: Container;
  private readonly actions: Container;

  constructor(
    private readonly home: RulesHome,
    private readonly mode: AlarmMode,
    private readonly kind: AlarmKind,
    stored: AlarmRule,
  ) {
    super();
    this.rule = ruleIdOf(mode, kind);
    // The merger and the store begin with the same filled-up rule. Otherwise lists and signals
    // that were only added here would look like changes of the user.
    const opened = withAllLists(stored);
    this.merger = new ListMerger(opened);
    this.edited = new MAlarmStore(opened);
    this.sensors = MAlarmSensorContainerView(home, this.rule, this.edited);
    this.actions = MAlarmActionsContainerView(home, this.edited);
    MKxAlarmHandler2.setSecondaryGateways(home.ids.secondaries);
  }

  render(container: HTMLElement): void {
    const parts = el('div', { class: 'automation' });
    const events = new MFormBuilder().addButton('event_actions', text('event_actions'), null, () => this.openEvents());
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    container.append(el('div', { class: 'rule-editor' }, parts, buttons.build()));
    for (const part of [this.sensors, this.actions]) this.show(part, parts);
    parts.append(events.build());
    this.guard.begin();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  /**
   * The pre-alarm's sensor part offers nothing to add, so the question where to add is skipped and
   * the element goes to the actions.
   */
  override onFab(): void {
    const { sensors, actions } = this;
    // The sensors that warn are chosen on their own card.
    if (this.kind === 'prealarm') void actions.addElement();
    else
      void addTo([
        [sensors, 'if', 'if'],
        [actions, 'then-always', 'then'],
      ]);
  }

  private openEvents(): void {
    const view = new MAlarmEventSelectionView(this.home, this.edited, this.mode);
    openOnce({ id: 'alarm-events-configuration', ...headOf(this.mode), view });
  }

  /**
   * The events' lists are shown on other pages, so they are checked here directly. Two unfinished
   * entries in one event give one line.
   */
  private problems(edited: AlarmRule): string[] {
    const unfinished = EVENTS.filter((event) => edited[event]?.some(isUnfinished));
    return [...this.actions.problems(), ...unfinished.map((event) => `${text(event)}: ${text('please_choose')}`)];
  }

  private async save(): Promise<void> {
    const { home, rule, merger } = this;
    // Taken once, so that a request repeated with a side merges the same edited state.
    const edited = this.edited.getState()!;
    const problems = this.problems(edited);
    if (problems.length) return MNoty.within(this).warnings(problems);
    const saved = await carryOut({
      gateway: home.primary,
      // The merge runs on the rule as changeRule hands it over, not on the one that was opened.
      // Signals and everything outside the lists come from there.
      request: (side) => changeRule(home.gateway, rule, (now) => merger.ruleOf(edited, now, side)),
      done: 'success_general',
    });
    // The page stays open with the changes in it, and the guard still watches them.
    if (!saved) return;
    // Must come before going back, or the guard could hold up leaving although all is saved.
    this.guard.release();
    MPageHandler.back();
    // Runs after the page is left. Its failure is passed over, since the rule itself is saved by
    // then.
    await renewLocks(home).catch(() => undefined);
  }
}

/** Gateways may have been added since the keys were set up: who arms by a key locks them too. */
async function renewLocks({ gateway, ids }: RulesHome): Promise<void> {
  for (const [id, rule] of Object.entries(await readRules(gateway, 'alarmactivation'))) {
    const renewed = withLocks(rule, ids);
    // Writes only the rules that the locks really change, one after the other.
    if (!sameContent(renewed, rule)) await saveRule(gateway, id, renewed);
  }
}
