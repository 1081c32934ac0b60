/** Backs a gateway up: read from the gateway, encrypted with the user's password, stored in the account. */
import { promised, succeeds } from '../../core/async';
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { refused } from '../../pages/rules';
import { orMade } from '../../services/account/client';
import { type Backup, MGatewayBackupHandler } from '../../services/backup';
import { uxaGateways } from '../../services/gateway';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { nameRules, passwordRules } from '../secret-name';
import { type BackupEntry, backupNameOf, idOf, listBackups } from './entry';

/** The reminder comes when the pages have gone. */
const PAUSE = 350;
/** The menu, and the settings below it. */
const PAGES_BELOW = 2;

/**
 * Reads the chosen gateway, encrypts what was read with the typed password and stores it under the
 * typed name. The button starts the run: the input is checked first, then the name against the
 * stored ones, and after that the slow work goes on under the overlay. That work ends in null or
 * in the key of an error text, which decides between a warning and the closing steps. The form and
 * the array of gateways are shared by drawing and running, so a value in the select box still
 * finds its record.
 */
export class MGatewayBackup extends View {
  private readonly form = new MFormBuilder();
  private readonly gateways = uxaGateways();

  render(root: HTMLElement): void {
    const list = this.gateways.map(({ name, info, index }) => ({ text: `${name}(${info.ip})`, value: index }));
    this.form
      .addInfo(text('select_backup_gateway'), undefined, true)
      .addSelect({ name: 'gateways', label: text('gateway'), list, value: list[0]?.value })
      .addInputText({ name: 'name-input', label: text('name'), placeholder: text('name').toString() })
      .addPasswordInput({
        name: 'pw-input',
        label: text('password'),
        placeholder: text('password').toString(),
        showStrength: true,
      })
      .addButton('backup', text('run_backup'), 'blue', () => void this.run())
      .appendTo(root);
  }

  private async run(): Promise<void> {
    // Both forms are handed to the rules: the trimmed text, which is what gets stored, and the
    // text as typed.
    const [typedName = '', typedPassword = ''] = ['name-input', 'pw-input'].map((field) => this.form.getValue(field));
    const [name, password] = [typedName.trim(), typedPassword.trim()];
    if (refused(this, [...nameRules(name, typedName), ...passwordRules(password, typedPassword)])) return;
    // The form's value is compared as text while an index may be a number, hence the String().
    // With no gateway in the list nothing matches, and the user is told that one is required.
    const record = this.gateways.find(({ index }) => String(index) === this.form.getValue('gateways'));
    if (!record) return MNoty.within(this).info(text('gw_is_required'));
    if (!(await this.mayStore(name))) return;
    const handler = new MGatewayBackupHandler();
    const problem = await busy(text('pleasewait'), async () => {
      // Reading the gateway and listing the stored backups run side by side. Each failure becomes
      // null on its own, so a missing list doesn't stop the backup.
      const [backup, before] = await Promise.all([
        promised<Backup>((done) => handler.generate(record, done)).catch(() => null),
        listBackups().catch(() => null),
      ]);
      if (!backup) return 'request_error';
      const saved = promised((done) => handler.save(record, name, password, backup, done));
      // A name alone proves nothing, because an older backup may bear it too. If 7 was there
      // before and now 7 and 9 are both called "Home", 9 is the new one. Without the earlier list
      // this can't be told, so isStored then answers false.
      const isNew = (entry: BackupEntry): boolean =>
        backupNameOf(entry) === name && !before?.some((known) => idOf(known) === idOf(entry));
      // Who tried again after a lost answer would have the backup twice.
      const isStored = async (): Promise<boolean> => !!before && (await listBackups()).some(isNew);
      return (await succeeds(orMade(saved, isStored))) ? null : 't_error_saving_config';
    });
    if (problem) return MNoty.warning(text(problem));
    this.succeed();
  }

  /** The newer service keeps one backup of a name. */
  private async mayStore(title: string): Promise<boolean> {
    if (CFG.defaults.hasLegacyWebserviceApi) return true;
    const stored = await busy(text('pleasewait'), () => listBackups().catch(() => null));
    if (!stored) MNoty.warning(text('request_error'));
    // Three ways meet here: no list gives false and stops the run, a list without the name gives
    // true, and a list that has it goes on to the question below.
    if (!stored?.includes(title)) return !!stored;
    return confirmed(text('backup_name_taken'), text('yes'), text('no'), { title });
  }

  private succeed(): void {
    MEvents.trigger(MEvents.BACKUP_ADDED);
    MNoty.success(text('t_saved_backup'));
    // The user may have left during the saving. Going back then would close pages that don't
    // belong to this screen.
    if (!this.scope.ended) MPageHandler.back(PAGES_BELOW);
    if (CFG.defaults.hasBackupReminder) setTimeout(() => new MBackupInfoDlg().show(text('reminder_config')), PAUSE);
  }
}
