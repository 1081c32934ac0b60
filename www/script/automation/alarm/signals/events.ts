/** What somebody hears when the alarm is armed or disarmed, or refuses to be armed. */
import { View } from '../../../core/view';
import { type MenuEntry, offered, openEntry } from '../../../pages/entries';
import { drawTiles } from '../../../pages/tiles';
import { text } from '../../../ui/markup';
import { openOnce } from '../../../ui/viewpage';
import type { RulesHome } from '../../rules/home';
import { MAlarmConfirmationView, type SignalEvent } from './confirmation';

/**
 * These names serve as the key of the tile, as its title and as part of its icon, so a new event
 * needs a text and an image as well.
 */
const EVENTS: SignalEvent[] = ['activation', 'deactivation', 'error'];

/**
 * Offers one tile for each event and passes the home and the rule id on unchanged; the page behind
 * it does the reading and storing.
 */
export class MAlarmConfirmationSelectionView extends View {
  constructor(
    private readonly home: RulesHome,
    private readonly rule: number,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const entries = EVENTS.map((key): MenuEntry => {
      // 'error' gives `alarm/confirmation_error.png`, used for the tile and again for the page it
      // opens.
      const icon = `alarm/confirmation_${key}.png`;
      // The view is made at the tap, so each visit begins with what is stored then and not with
      // leftovers of an earlier one.
      const opens = (): unknown => {
        const view = new MAlarmConfirmationView(this.home, this.rule, key);
        return openOnce({ id: 'alarm-confirmation', icon, title: text(key), view });
      };
      return { key, icon, opens };
    });
    drawTiles(container, offered(entries), (entry) => openEntry(entry));
  }
}
