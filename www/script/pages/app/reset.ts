/** Takes everything off the app that the user has set up in it. The account's password is the key to that. */
import { SystemData } from '../../../modules/systemdata';
import { RESET_KEYS, type StoredKey, storage } from '../../core/storage';
import { View } from '../../core/view';
import { MAccountHandler } from '../../services/account';
import { passwordProblem } from '../../settings/account/password-check';
import { MConfirmDlg } from '../../ui/dialogs';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { restartApp } from './restart';

const PAUSE = 300;

export class MFactoryResetView extends View {
  private readonly form = new MFormBuilder();

  render(container: HTMLElement): void {
    this.form
      .addCaption(text('attention'), 'strong mt-4')
      .addInfo(text('factory-reset-info'), undefined, true)
      .addPasswordInput({ name: 'password', label: text('password'), placeholder: text('required').toString() })
      .addButton('resetBtn', text('app_reset'), 'red', () => void this.check())
      .appendTo(container);
  }

  private async check(): Promise<void> {
    const password = this.form.getValue('password');
    if (!password) return MNoty.within(this).warning(text('t_error_password'));
    MNoty.clear();
    const problem = await busy(null, () => passwordProblem(password));
    if (this.scope.ended) return;
    if (problem) MNoty.warning(text(problem));
    else this.scope.after(PAUSE, ask);
  }
}

function ask(): void {
  const buttons = { okText: text('yes'), cancelText: text('no'), deletes: true };
  new MConfirmDlg({ body: text('t_warn_app_reset'), ...buttons, callback: () => resetApp() }).show();
}

/** `keys` name what is removed besides the home and the login. */
export function resetApp(keys: readonly StoredKey[] = RESET_KEYS): void {
  // The gateways' passwords lie apart from their records, and go with them.
  SystemData.reset();
  new MAccountHandler().logout();
  for (const key of keys) storage.removeItem(key);
  restartApp();
}
