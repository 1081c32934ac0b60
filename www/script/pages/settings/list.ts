/** The way to every setting of the app. */
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { offered, open } from '../entries';
import { drawTiles } from '../tiles';
import { settingsEntries } from './entries';

/** The settings that the reminder of backups names. */
const BACKUPS = ['configurations', 'gateway_backup'];

export class MSettingsListView extends View {
  render(container: HTMLElement): void {
    const entries = offered(settingsEntries());
    drawTiles(container, entries, (entry) => open(entry));
    const canBackUp = BACKUPS.every((name) => entries.some(({ key }) => key === name));
    if (!CFG.defaults.hasBackupReminder || !canBackUp) return;
    new MBackupInfoDlg().canDisplay((reminder) => reminder.show(text('reminder_system_backup'), true));
  }
}
