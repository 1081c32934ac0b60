/** The way to every setting of the app. */
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MTileView } from '../../ui/widgets';
import { type Offered, offered, open } from '../entries';
import { settingsEntries } from './entries';

export class MSettingsListView extends View {
  render(container: HTMLElement): void {
    container.classList.add('tile-page');
    new MTileView<Offered>()
      .setTiles(offered(settingsEntries()))
      .setCallback((entry) => open(entry))
      .render(container);
    if (!CFG.defaults.hasBackupReminder) return;
    new MBackupInfoDlg().canDisplay((reminder) => reminder.show(text('reminder_system_backup'), true));
  }
}
