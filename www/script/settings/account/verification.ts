/** The page before a step that can't be undone: it says what will happen, and wants the account's password. */
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { openOnce } from '../../ui/viewpage';
import { isPasswordRight } from './password-check';

interface Verification {
  body: TextKey;
  btn: TextKey;
  /** The step itself. It also closes this page. */
  callback: () => void;
}
/** Until the wait has faded. */
const PAUSE = 300;

export class MVerificationView extends View {
  private readonly form = new MFormBuilder();

  constructor(private readonly asked: Verification) {
    super();
  }

  render(container: HTMLElement): void {
    const { body, btn } = this.asked;
    this.form
      .addCaption(text('attention'), 'strong')
      .addInfo(text(body), undefined, true)
      .addPasswordInput({ name: 'password', label: text('password'), placeholder: text('required').toString() })
      .addButton('confirm-btn', text(btn), 'red', () => void this.check())
      .appendTo(container);
  }

  private async check(): Promise<void> {
    const isRight = await isPasswordRight(this.form.getValue('password'));
    if (isRight && !this.scope.ended) this.scope.after(PAUSE, this.asked.callback);
  }
}

export function openVerification(asked: Verification): void {
  openOnce({
    id: 'account-authorize',
    icon: 'settings/account.png',
    title: join(text('account'), ' ', text('authentication')),
    view: new MVerificationView(asked),
  });
}
