/** Deletes the account with all that the maker keeps for it. */
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import type { RequestFailure } from '../../core/operations';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { MAccountHandler, MLegacyWebserviceHandler, MWebserviceHandler } from '../../services/account';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { isUnknownLogin, reasonIn } from './failure';
import { isPasswordRight } from './password-check';

/**
 * Takes the account's password, checks it with the service, asks for a yes and only then sends the
 * request that deletes the account. A request that ends without a clear answer is followed by a
 * look at whether the login still works, so that a deletion whose answer got lost still counts as
 * done. When that look gives no verdict either, isUnclear stays set, and the next press of the
 * button begins with the same look.
 */
export class MDeleteAccountView extends View {
  private readonly form = new MFormBuilder();
  /** The last attempt may have succeeded. */
  private isUnclear = false;

  render(container: HTMLElement): void {
    this.form
      .addInfo(text('t_info_account_delete_pw'), undefined, true)
      .addPasswordInput({ name: 'pw-input', label: text('password'), placeholder: text('required').toString() })
      .addButton('delete', text('delete'), 'red', () => void this.delete())
      .appendTo(container);
  }

  private async delete(): Promise<void> {
    if (this.isUnclear && (await busy(null, () => this.isGone()))) return leave();
    if (!(await isPasswordRight(this.form.getValue('pw-input'))) || this.scope.ended) return;
    const title = new MAccountHandler().getMail();
    if (!(await confirmed(text('t_confirm_account_deletion'), text('yes'), text('no'), { title, deletes: true })))
      return;
    const failure = await busy(text('delete_account'), async () => {
      const refusal = await requestDeletion();
      // No status, or one from 500 up, leaves open what became of the account: a 503 leads on to
      // isGone, while a 403 is a real refusal and goes straight to the warning.
      const isUnanswered = !!refusal && (!refusal.status || refusal.status >= 500);
      return isUnanswered && (await this.isGone()) ? null : refusal;
    });
    if (failure) MNoty.warning(reasonIn(failure));
    else leave();
  }

  /** When the answer got lost. An account that is gone takes its password with it: no further attempt could tell that. */
  private async isGone(): Promise<boolean> {
    const account = new MAccountHandler();
    const failure = await new Promise<RequestFailure | null>((resolve) =>
      account.checkCredentials(account.getAuth(), resolve),
    );
    const isGone = !!failure && isUnknownLogin(failure);
    // There are three outcomes: a login that works means the account is there, a 401 means it is
    // gone, and a failure that isUnknownLogin doesn't recognise, such as a plain 500, proves
    // neither. Just the last sets the flag.
    this.isUnclear = !!failure && !isGone;
    return isGone;
  }
}

function leave(): void {
  new MAccountHandler().logout();
  APP.startUI();
  MNoty.info(text('t_account_deletion_success'));
}

/** Null when the account is gone. */
const requestDeletion = (): Promise<RequestFailure | null> =>
  new Promise((resolve) => {
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler().deleteUser(resolve, () => resolve(null));
    else new MWebserviceHandler().deleteUserData(resolve, () => resolve(null));
  });
