/** Deletes the account with all that the maker keeps for it. */
import { APP } from '../../core/app';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import type { RequestFailure } from '../../core/operations';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { MAccountHandler, MLegacyWebserviceHandler, MWebserviceHandler } from '../../services/account';
import type { Child } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { reasonIn } from './failure';
import { isPasswordRight } from './password-check';

export class MDeleteAccountView extends View {
  private readonly form = new MFormBuilder();

  render(container: HTMLElement): void {
    this.form
      .addInfo(text('t_info_account_delete_pw'), undefined, true)
      .addPasswordInput({ name: 'pw-input', label: text('password'), placeholder: text('required').toString() })
      .addButton('delete', text('delete'), 'red', () => void this.delete())
      .appendTo(container);
  }

  private async delete(): Promise<void> {
    if (!(await isPasswordRight(this.form.getValue('pw-input'))) || this.scope.ended) return;
    const title = new MAccountHandler().getMail();
    if (!(await confirmed(text('t_confirm_account_deletion'), text('yes'), text('no'), { title, deletes: true })))
      return;
    const refusal = await busy(text('delete_account'), requestDeletion);
    if (refusal) return MNoty.warning(refusal);
    new MAccountHandler().logout();
    APP.startUI();
    MNoty.info(text('t_account_deletion_success'));
  }
}

/** Nothing when the account is gone. */
function requestDeletion(): Promise<Child> {
  const deletion = promised<unknown>((done) => {
    const failed = (failure: RequestFailure): void => done(failure);
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler().deleteUser(failed, () => done(null));
    else new MWebserviceHandler().deleteUserData(failed, () => done(null));
  });
  return deletion.then(() => null, reasonIn);
}
