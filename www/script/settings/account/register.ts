/** Registers a new account at the maker. */
import { CFG } from '../../core/config';
import type { RequestFailure } from '../../core/operations';
import { MValidator } from '../../core/validator';
import { View } from '../../core/view';
import { MAccountHandler, MLegacyWebserviceHandler, MWebserviceHandler } from '../../services/account';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg } from '../../ui/dialogs';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MLinkView } from '../../ui/widgets';
import { errorCodeIn } from './failure';

/**
 * Draws the form for a new account from the table FIELDS, checks each field by its rules and sends
 * the values to whichever service the configuration names. A field is checked when the user leaves
 * it, and all of them once more before sending. A refusal comes back as a text key and is shown as
 * a warning; null stands for success and leads to the thanks and back to the page before. A
 * request that got no answer is settled by trying the new login.
 */
type Check = [isBroken: (value: string) => boolean, message: TextKey];
const isEmpty = (value: string): boolean => !value;

/** The first rule that a value breaks is told below its field. */
const FIELDS: Record<string, { label: TextKey; type?: string; checks: Check[] }> = {
  firstname: {
    label: 'firstname',
    checks: [
      [isEmpty, 'validation_error_firstname_required'],
      [(value) => !MValidator.validateNoNumbers(value), 'validation_error_firstname_no_numbers'],
    ],
  },
  lastname: {
    label: 'lastname',
    checks: [
      [isEmpty, 'validation_error_lastname_required'],
      [(value) => !MValidator.validateNoNumbers(value), 'validation_error_lastname_no_numbers'],
    ],
  },
  email: {
    label: 'email',
    type: 'email',
    checks: [
      [isEmpty, 'validation_error_mail_required'],
      [(value) => !MValidator.validateMail(value), 'validation_error_mail_invalid'],
    ],
  },
  pw: {
    label: 'password',
    checks: [
      [isEmpty, 'validation_error_password_required'],
      [({ length }) => length < 6, 'validation_error_password_length'],
      [({ length }) => length > 30, 'validation_error_password_maximum_length'],
      // The login on phones leaves it out: such a password would open nothing there.
      [(value) => value !== value.trim(), 'validation_error_password_blank'],
    ],
  },
};

/** By the service's error code. */
const REFUSALS: Record<number, TextKey> = {
  1: 't_register_error_username',
  2: 't_register_error_username',
  3: 't_register_error_firstname_empty',
  4: 't_register_error_firstname_long',
  5: 't_register_error_lastname_empty',
  6: 't_register_error_lastname_long',
  7: 't_register_error_email_empty',
  8: 't_register_error_email_long',
  9: 't_register_error_email_invalid',
  10: 't_register_error_password_empty',
  11: 't_register_error_password_short',
  12: 't_register_error_password_long',
  13: 't_register_error_username2',
};
/** The overlay has faded out by then. */
const THANKS_DELAY = 500;

export class MRegisterView extends View {
  private readonly form = new MFormBuilder();
  private readonly messages = new Map<string, HTMLElement>();

  render(container: HTMLElement): void {
    const { form } = this;
    for (const [name, { label, type }] of Object.entries(FIELDS)) {
      const field = { name, type, label: text(label), required: true, blurCb: () => void this.isFine(name) };
      if (name === 'pw') form.addPasswordInput({ ...field, type: undefined, showStrength: true });
      else form.addInputText(field);
    }
    form.addButton('register-btn', text('register'), 'wide blue', () => void this.register());
    if (CFG.defaults.hasLegacyWebserviceApi) {
      const link = new MLinkView().setText(text('resend_activation'));
      form.addView(
        link.setCallback(() => openScreen('resend-page')),
        { textAlign: 'center', marginTop: '2rem' },
      );
    }
    form.appendTo(container);
    // The places for the messages can only be made once the form is in the container, because each
    // field is looked up there by its name.
    for (const name of Object.keys(FIELDS)) {
      const message = el('div', { class: 'field-error', role: 'alert' });
      container.querySelector(`[name=${name}]`)?.closest('.field')?.append(message);
      this.messages.set(name, message);
    }
  }

  /**
   * Goes through the rules in their order: the password "abc" stops at the minimum length, while "
   * abcdef" passes both lengths with its 7 characters and stops at the rule on blanks. For a value
   * that breaks none, fill gets undefined in place of an earlier message.
   */
  private isFine(name: string): boolean {
    const value = this.form.getValue(name);
    const broken = FIELDS[name]?.checks.find(([isBroken]) => isBroken(value));
    const message = this.messages.get(name);
    if (message) fill(message, broken && text(broken[1]));
    return !broken;
  }

  private async register(): Promise<void> {
    // filter visits all the fields, so each broken one gets its message; a search that stopped at
    // the first would leave the others unmarked.
    if (Object.keys(FIELDS).filter((name) => !this.isFine(name)).length) return;
    // The order of FIELDS decides which value lands in which name: swapping the first two entries
    // there would send the last name as the first.
    const [first = '', last = '', email = '', pw = ''] = Object.keys(FIELDS).map((name) => this.form.getValue(name));
    const refusal = await busy(text('registration'), () => requestAccount({ first, last, email, pw }));
    if (refusal) MNoty.warning(text(refusal));
    else this.scope.after(THANKS_DELAY, () => this.thank());
  }

  private thank(): void {
    const callback = (): void => {
      // The view may have ended while the dialog was open; going back then would leave a page that
      // isn't this one.
      if (!this.scope.ended) MPageHandler.back();
    };
    new MConfirmDlg({ body: text('t_register_thankyou'), noCancel: true, callback }).show();
  }
}

type User = Parameters<MLegacyWebserviceHandler['register']>[0];

/** Nothing when the account is there. */
function requestAccount(user: User): Promise<TextKey | null> {
  return new Promise((resolve) => {
    const failed = async (failure?: RequestFailure): Promise<void> =>
      resolve(!failure?.status && (await isRegistered(user)) ? null : noticeOf(failure));
    const registered = (): void => resolve(null);
    const { first, last, email, pw } = user;
    // The two services take the user in different shapes: one gets the object as it is, the other
    // a single name made of both parts, such as "Ann Lee".
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler().register(user, failed, registered);
    else new MWebserviceHandler().registerUser({ name: `${first} ${last}`, user: email, pwd: pw }, failed, registered);
  });
}

/** The answer may have got lost. Until it is activated, the account lets nobody in, but says that it is there. */
function isRegistered({ email, pw }: User): Promise<boolean> {
  const account = new MAccountHandler();
  const auth = `Basic ${account.b64EncodeUnicode(`${email}:${pw}`)}`;
  return new Promise((resolve) =>
    account.checkCredentials(auth, (failure) => resolve(!failure || failure.responseText.includes('User is disabled'))),
  );
}

function noticeOf(failure?: RequestFailure): TextKey {
  if (!failure?.status) return 't_register_error_inet';
  const code = failure.status === 400 ? errorCodeIn(failure) : undefined;
  // An absent or unknown code ends in the general message, as 0 has no entry in REFUSALS. With
  // status 400 the code 13 gives its own message; with status 500 the same code isn't even read.
  return REFUSALS[code ?? 0] ?? 't_register_error';
}
