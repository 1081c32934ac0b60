/** What else happens when the alarm is armed or disarmed. It is saved with the rule, by the editor below. */
import { View } from '../../../core/view';
import { type MenuEntry, offered, openEntry } from '../../../pages/entries';
import { drawTiles } from '../../../pages/tiles';
import type { AlarmMode } from '../../../services/alarm';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import type { MAlarmStore } from '../../editor/alarm-store';
import type { Container } from '../../editor/container';
import type { RulesHome } from '../../rules/home';
import { type EventList, MAlarmEventsActionsContainerView } from './actions';

/**
 * The selection page shows its tiles in this order, and the rule's editor goes through the same
 * two names when it looks for unfinished entries before saving.
 */
export const EVENTS: EventList[] = ['onactivation', 'ondeactivation'];

/** All pages of the editor are headed by the alarm's mode. */
export const headOf = (mode: AlarmMode) => ({ icon: `alarm/${mode}.png`, title: text(`${mode}_mode`) });

/**
 * Hands the editor's own store on to the page behind each tile, so choices made there belong to
 * the same edited rule. Nothing is sent to a gateway from here.
 */
export class MAlarmEventSelectionView extends View {
  constructor(
    private readonly home: RulesHome,
    private readonly edited: MAlarmStore,
    private readonly mode: AlarmMode,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const entries = EVENTS.map((key): MenuEntry => {
      const opens = (): unknown => {
        const view = new MEditAlarmEventsView(this.home, this.edited, key);
        // The id holds the event, so each event has a page of its own: the key onactivation gives
        // alarm-onactivation-configuration.
        return openOnce({ id: `alarm-${key}-configuration`, ...headOf(this.mode), view, floatingActionButton: true });
      };
      return { key, icon: 'alarm/configuration.png', opens };
    });
    drawTiles(container, offered(entries), (entry) => openEntry(entry));
  }
}

class MEditAlarmEventsView extends View {
  private readonly actions: Container;

  constructor(home: RulesHome, edited: MAlarmStore, event: EventList) {
    super();
    this.actions = MAlarmEventsActionsContainerView(home, edited, event);
  }

  render(container: HTMLElement): void {
    const parts = el('div', { class: 'automation' });
    // The button only goes back. Sending the rule is left to the save button of the editor
    // underneath.
    const buttons = new MFormBuilder().addButton('apply_to', text('apply_to'), 'blue', () => MPageHandler.back());
    container.append(el('div', { class: 'rule-editor' }, parts, buttons.build()));
    this.show(this.actions, parts);
  }
  /**
   * There is one list on this page, so the element is added to it without asking for the place
   * first, as the main editor has to.
   */
  override onFab(): void {
    void this.actions.addElement();
  }
}
