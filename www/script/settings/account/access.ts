/** Who may open the account's menu: whoever knows its password, or everybody who has the phone. */
import { credentials } from '../../core/storage';
import { View } from '../../core/view';
import { MAccountHandler } from '../../services/account';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { isPasswordRight } from './password-check';

export class MAccountAuthorizeView extends View {
  private readonly form = new MFormBuilder();
  private success = (): void => {};

  setSuccessCallback(callback: () => void): void {
    this.success = callback;
  }

  render(container: HTMLElement): void {
    const name = new MAccountHandler().getUsername() ?? '';
    this.form
      .addInfo(text('t_info_account_access', name), undefined, true)
      .addPasswordInput({
        name: 'password',
        label: text('password'),
        placeholder: text('required').toString(),
        footer: { text: join(text('forgotten_pass'), '?'), callback: () => openScreen('forgot-page') },
        enterCb: () => void this.check(),
      })
      .addButton('authenticate', text('authenticate'), 'blue', () => void this.check())
      .appendTo(container);
  }

  private async check(): Promise<void> {
    const isRight = await isPasswordRight(this.form.getValue('password').trim());
    if (isRight && !this.scope.ended) this.success();
  }
}

/** While this is set, the account's menu opens without its password. */
const FREE = 'accountAuthenticated';

export class MAccountAuthenticateView extends View {
  render(container: HTMLElement): void {
    new MFormBuilder()
      .addSwitch({
        name: 'no-password',
        label: text('t_info_account_no_pw'),
        value: credentials.get(FREE) === 'true',
        callback: (on) => (on ? credentials.set(FREE, 'true') : credentials.remove(FREE)),
      })
      .appendTo(container);
  }
}
