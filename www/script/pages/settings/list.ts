/** The way to every setting of the app. */
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { offered, openEntry } from '../entries';
import { drawTiles } from '../tiles';
import { settingsEntries } from './entries';

/**
 * Draws the settings entries that `offered` lets through and passes a tap to openEntry. Where the
 * configuration asks for it, a reminder of backups follows, but only if the dialog's own
 * canDisplay calls back.
 */
export class MSettingsListView extends View {
  render(container: HTMLElement): void {
    drawTiles(container, offered(settingsEntries()), (entry) => openEntry(entry));
    if (!CFG.defaults.hasBackupReminder) return;
    new MBackupInfoDlg().canDisplay((reminder) => reminder.show(text('reminder_system_backup'), true));
  }
}
