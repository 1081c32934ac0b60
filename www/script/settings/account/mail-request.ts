/** Asks the account service for a mail: with a link for a new password, or with the activation once more. */
import { CFG } from '../../core/config';
import { envelopeOf, type RequestFailure } from '../../core/operations';
import { View } from '../../core/view';
import { mailRules, refused } from '../../pages/rules';
import { MLegacyWebserviceHandler, MWebserviceHandler } from '../../services/account';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { errorCodeIn } from './failure';

/**
 * Draws a form with one mail field, sends the address to the account service and shows a notice
 * about the outcome. The abstract view holds the form and the whole course; its subclasses supply
 * the captions and the call to the service. Whichever callback that call uses, the result is
 * turned into a text key, so that success, refusal and a lost connection all end in the same kind
 * of notice.
 */
type Failed = (failure?: RequestFailure) => void;
type Answered = (none: null, reply: unknown) => void;

abstract class MailRequestView extends View {
  protected abstract readonly caption: TextKey;
  protected abstract readonly button: string;
  protected readonly type: string = 'text';
  private readonly form = new MFormBuilder();

  /**
   * Has to end in one of the two callbacks, as send() keeps the app busy until then: a subclass
   * that called neither would leave the wait without an end. After the first call further ones
   * change nothing, because the promise is settled.
   */
  protected abstract request(mail: string, failed: Failed, answered: Answered): void;

  render(container: HTMLElement): void {
    const enterCb = (): void => void this.send();
    this.form
      .addCaption(text(this.caption))
      .addInputText({
        name: 'mail-input',
        type: this.type,
        label: text('email'),
        placeholder: text('email_adr').toString(),
        enterCb,
      })
      .addButton(this.button, text('request_link'), 'wide blue', () => void this.send())
      .appendTo(container);
  }

  private async send(): Promise<void> {
    const mail = this.form.getValue('mail-input').trim();
    if (refused(this, mailRules(mail))) return;
    const asked = new Promise<TextKey>((resolve) =>
      this.request(
        mail,
        (failure) => resolve(noticeOf(failure)),
        // The service may also refuse in an answer that succeeds.
        (_none, reply) => resolve(envelopeOf(reply).XC_ERR ? 't_email_sending_error_inet' : 't_email_sent'),
      ),
    );
    MNoty.info(text(await busy(null, () => asked)));
  }
}

function noticeOf(failure?: RequestFailure): TextKey {
  // Without a failure object, or with a status of 0, there is no verdict of the service to tell,
  // so the connection is named.
  if (!failure?.status) return 't_email_sending_error_inet';
  // The missing account is recognised only by status 400 together with code 0. A body without a
  // code gives undefined, which is not 0, and ends in the general message.
  return failure.status === 400 && errorCodeIn(failure) === 0 ? 't_resetpw_no_acc' : 't_email_sending_error';
}

export class MForgotPWView extends MailRequestView {
  protected readonly caption = 't_change_password';
  protected readonly button = 'request-link';
  protected override readonly type = 'email';

  protected request(mail: string, failed: Failed, answered: Answered): void {
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler().requestReset(mail, failed, answered);
    else new MWebserviceHandler().resetPassword(mail, failed, answered);
  }
}

/** Only the older service knows this request. */
export class MResendActivationView extends MailRequestView {
  protected readonly caption = 't_resend_activation';
  protected readonly button = 'resend-activation';

  protected request(mail: string, failed: Failed, answered: Answered): void {
    new MLegacyWebserviceHandler().resendActivation(mail, failed, answered);
  }
}
