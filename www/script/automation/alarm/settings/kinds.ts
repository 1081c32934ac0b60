/** Whether a setting is for the rule that warns, or for the one that rings. */
import { View } from '../../../core/view';
import { type MenuEntry, offered, openEntry } from '../../../pages/entries';
import { drawTiles } from '../../../pages/tiles';
import type { AlarmKind } from '../stored';

const KINDS: AlarmKind[] = ['prealarm', 'alarm'];

export class MAlarmSelectionView extends View {
  constructor(private readonly chosen: (kind: AlarmKind) => void) {
    super();
  }
  render(container: HTMLElement): void {
    const entries = KINDS.map(
      (key): MenuEntry => ({ key, icon: 'alarm/configuration.png', opens: () => this.chosen(key) }),
    );
    drawTiles(container, offered(entries), (entry) => openEntry(entry));
  }
}
