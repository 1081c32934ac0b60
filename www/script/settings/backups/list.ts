/** Makes backups of gateways, and leads to those that the account keeps. */
import { View } from '../../core/view';
import { drawTiles } from '../../pages/tiles';
import { dateLanguage } from '../../texts';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { MEmptyListView, MListView } from '../../ui/widgets';
import { type BackupEntry, listBackups } from './entry';

/**
 * Offers two tiles, one that opens the form for a new backup and one that fetches the stored
 * backups. The fetched list takes the place of the tiles in the same root element, and an entry
 * chosen there opens the restore screen with that backup. When a backup is added or deleted, the
 * tiles are drawn again.
 */
const create = (): void => openScreen('gateway-backup');

export class MGatewayBackupListView extends View {
  private root!: HTMLElement;

  render(root: HTMLElement): void {
    this.root = root;
    root.classList.add('own-names');
    // Drawing anew also takes away a list that is being shown, which would no longer match what is
    // stored.
    this.scope.add(MEvents.on(MEvents.BACKUP_ADDED, MEvents.BACKUP_DELETED, () => this.draw()));
    this.draw();
  }

  private draw(): void {
    const tiles = [
      {
        text: text('restore_backup'),
        icon: 'settings/gateway_backup_restore.png',
        run: () => void this.showBackups(),
      },
      { text: text('create_backup'), icon: 'settings/gateway_backup.png', run: create },
    ];
    drawTiles(this.root, tiles, ({ run }) => run());
  }

  private async showBackups(): Promise<void> {
    // A failed request becomes null and so stays apart from an empty list, which gets a view of
    // its own with a button to create a backup.
    const backups = await busy(null, () => listBackups().catch(() => null));
    if (this.scope.ended) return;
    if (!backups) return MNoty.warning(text('request_error'));
    const { root } = this;
    root.classList.remove('tile-page');
    root.replaceChildren();
    if (backups.length) {
      new MListView<{ text: string; backup: BackupEntry }>()
        .setList(backups.map((backup) => ({ text: titleOf(backup), backup })))
        .setAutoScroll(false)
        .setCallback(({ backup }) => openScreen('gateway-backup-restore', backup))
        .render(root);
    } else {
      new MEmptyListView()
        .setDescription(text('no_backups_yet'))
        .setActionText(text('create_backup'))
        .setCallback(create)
        .render(root);
    }
  }
}

/** Up to this number they count seconds, and not thousandths. */
const SECONDS = 1e11;

/** Local time where the service's date can be read, else as it stands. */
function shownDate(told: string | number): string {
  // Three kinds of input are told apart. 1700000000 is below the limit, so it is taken as seconds
  // and multiplied to 1700000000000; that number itself, given directly, stays as it is. Text such
  // as "2023-11-14" is no number and goes to Date unchanged.
  const count = Number(told);
  const date = new Date(Number.isNaN(count) ? told : count < SECONDS ? count * 1000 : count);
  return Number.isNaN(date.getTime()) ? String(told) : date.toLocaleString(dateLanguage());
}
function titleOf(entry: BackupEntry): string {
  if (typeof entry === 'string') return entry;
  const { name, backupDate } = entry;
  // A record without a date is shown by its name alone.
  return backupDate ? `${name} (${shownDate(backupDate)})` : name;
}
