/** One stored backup: put onto a gateway, or deleted. */
import { promised, succeeds } from '../../core/async';
import { View } from '../../core/view';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { orMade } from '../../services/account/client';
import { MGatewayBackupHandler } from '../../services/backup';
import { MGateway } from '../../services/gateway';
import { modelKeyOf } from '../../services/joining';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { openVerification } from '../account/verification';
import { type BackupEntry, backupNameOf, idOf, listBackups } from './entry';
import { restoreBackup } from './run';

/**
 * Shows one stored backup with a password field and leads to its restore or its deletion. A
 * restore needs the password and a gateway in the network; if there is none yet, the setup comes
 * first and the same restore follows it. A deletion passes through a confirmation and a
 * verification before the request is sent.
 */
export class MGatewayBackupRestore extends View {
  private readonly form = new MFormBuilder();

  constructor(private readonly backup: BackupEntry) {
    super();
  }

  render(root: HTMLElement): void {
    this.form
      .addCaption(backupNameOf(this.backup), 'strong')
      .addPasswordInput({
        name: 'pw-input',
        label: text('password'),
        placeholder: text('password').toString(),
        enterCb: () => void this.start(),
      })
      .beginInline()
      .addButton('request-delete', text('delete_backup'), 'red', () => void this.delete())
      .addButton('request-load', text('restore_backup'), 'blue', () => void this.start())
      .appendTo(root);
  }

  private async start(): Promise<void> {
    // The password was trimmed before the backup was encrypted, so it has to be trimmed here as
    // well, or a stray space would keep the backup from opening.
    const password = this.form.getValue('pw-input').trim();
    if (!password) return MNoty.within(this).info(text('t_error_password'));
    // Kept as a function because it runs either at once or after the setup, with the password as
    // it was typed now.
    const restore = (): void => void restoreBackup(this.scope, this.backup, password);
    if (await confirmed(text('t_gateway_in_network'))) restore();
    else this.bringIntoNetwork(restore);
  }

  /** The setup stores nothing: the new gateway takes the place of an old one later. */
  private bringIntoNetwork(restore: () => void): void {
    // The setup is opened for a model, and the first gateway of the app supplies it. Without a
    // gateway, or without a key for its model, there is nothing to open and the user is warned.
    const first = MGateway.getFirstGw();
    const model = first && modelKeyOf(first);
    if (model) openScreen('setup', model, this.scope.guard(restore));
    else MNoty.warning(text('t_error_gw_not_supported'));
  }

  private async delete(): Promise<void> {
    if (!(await deletionConfirmed(text('t_delete_backup'), backupNameOf(this.backup)))) return;
    openVerification({
      body: 't_delete_backup_info',
      btn: 'delete_backup',
      // Nothing is deleted before this callback; the confirmation above merely opens the
      // verification.
      callback: () => void this.deleteNow(),
    });
  }

  private async deleteNow(): Promise<void> {
    const id = idOf(this.backup);
    // Compared by id, since backups in the older form are records whose names may be alike. If the
    // list can't be read, this rejects and doesn't count as gone.
    const isGone = async (): Promise<boolean> => !(await listBackups()).some((entry) => idOf(entry) === id);
    const deletion = (): Promise<unknown> => promised((done) => new MGatewayBackupHandler().delete(id, done));
    const isDeleted = await busy(text('pleasewait'), () => succeeds(orMade(deletion(), isGone)));
    if (!isDeleted) return MNoty.warning(text('request_error'));
    // Going back depends on the page still being there, but the event doesn't: the backup is gone
    // either way, and the list has to learn of it.
    if (!this.scope.ended) MPageHandler.back(1);
    MEvents.trigger(MEvents.BACKUP_DELETED);
  }
}
