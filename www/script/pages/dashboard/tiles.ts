/** The tiles of a dashboard. One of them shows the alarm, and leads to arming it. */
import type { Scope } from '../../core/scope';
import { el } from '../../ui/dom';
import { MTileView } from '../../ui/widgets';
import { type MenuEntry, type Offered, offered } from '../entries';
import { isOnTopPage } from '../lists/shown';
import { AlarmTile } from './alarm';

export class DashboardTiles {
  private readonly view = new MTileView<Offered>(true);

  constructor(
    private readonly scope: Scope,
    private readonly entries: MenuEntry[],
    private readonly chosen: (entry: Offered) => void,
  ) {}

  /**
   * The view is drawn before the alarm tile is set up, because that one is addressed by its
   * position in the view. The index comes from the offered entries, not from `this.entries`: an
   * entry left out by its `when` moves those behind it forward.
   */
  render(container: HTMLElement): this {
    const entries = offered(this.entries);
    const place = el('div', { class: 'dashboard-tiles' });
    this.view.setTiles(entries).render(place);
    container.append(place);
    const index = entries.findIndex(({ key }) => key === 'alarm');
    const alarm = index < 0 ? null : this.addAlarm(index, place);
    // A tap on the alarm tile ends here and doesn't reach `chosen`.
    this.view.setCallback((entry) => (entry.key === 'alarm' ? void alarm?.open() : this.chosen(entry)));
    return this;
  }

  mark(entry: Offered): void {
    // A tile is named to the view by its text, so two entries with the same text couldn't be told
    // apart.
    this.view.setActiveTile(String(entry.text));
  }

  private addAlarm(index: number, place: HTMLElement): AlarmTile {
    const alarm = new AlarmTile(this.scope, {
      show: (icon) => this.view.removeSpinner(index, icon),
      spin: () => this.view.setSpinner(index),
      // Asked anew at each call, since another page may cover the tiles later.
      isSeen: () => isOnTopPage(place),
    });
    alarm.start();
    return alarm;
  }
}
