/** The password of a gateway: the one that it has, and the one that it gets for the cloud. */
import { CODES } from '../../../modules/gateway';
import type { GatewayRecord } from '../../core/records';
import type { View } from '../../core/view';
import { givePassword } from '../../services/gateway-password';
import { withPassword } from '../../services/proof';
import { adopt, registerAgain } from '../../services/registration';
import { MStartUpHandler } from '../../services/startup';
import { storeInfo } from '../../services/stored-gateways';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { GatewayScreen, noticeFor } from './screen';

/**
 * Takes a password typed by the user and either tries it on the gateway or gives it to the gateway
 * as a new one. Both screens check the text first, send it under `wait`, and end through
 * `succeed`, which runs the caller's callback and then leaves. The first screen goes by the
 * verdict of `adopt`. The second stores the password and registers the gateway again only once the
 * gateway has reported no error.
 */
const SHORTEST = 8;
const LONGEST = 16;
const ALLOWED = /^[a-zA-Z0-9=§$!()+_#]*$/;
/** With the password the start's checks can read the gateway, and find what was kept from them. */
const CHECKS = 5_000;

/**
 * Both limits belong to the range: 8 and 16 characters pass, while 7 or 17 bring the notice and
 * false.
 */
export function isOfLength(password: string, screen?: View): boolean {
  const isRight = password.length >= SHORTEST && password.length <= LONGEST;
  if (!isRight) MNoty.within(screen).info(text('t_error_gw_pw_length', { '{min}': SHORTEST, '{max}': LONGEST }));
  return isRight;
}

/** For a password that a gateway is to get. */
function isUsable(password: string, screen: View): boolean {
  if (!isOfLength(password, screen)) return false;
  // The pattern alone would accept an empty text, so it relies on the length check before it. That
  // order also gives a password with both faults one notice, not two.
  const isRight = ALLOWED.test(password);
  if (!isRight) MNoty.within(screen).info(text('t_error_gw_pw_chars2'));
  return isRight;
}

/** What both screens are: a sentence, a field, a button. */
abstract class PasswordScreen extends GatewayScreen {
  protected readonly form = new MFormBuilder();

  constructor(
    record: GatewayRecord,
    protected readonly success: () => void = () => {},
  ) {
    super(record);
  }
  /**
   * Spaces at either end are dropped at each read, so they count neither for the length nor in
   * what is sent.
   */
  protected get password(): string {
    return this.form.getValue('password').trim();
  }
  protected succeed(): void {
    // When the user has gone elsewhere during the wait, the callback is skipped too, not just the
    // way back. What was stored by then stays.
    if (!this.isInUse) return;
    this.success();
    this.leave();
  }
}

export class MUxaGatewayPasswordView extends PasswordScreen {
  protected draw(): void {
    const forgotten = () => openScreen('forgot-gw-pw-page', this.record, 'password');
    this.form
      .addInfo(text('t_info_gw_pw'), undefined, true)
      .addPasswordInput({
        name: 'password',
        label: text('password'),
        footer: { text: join(text('forgotten_pass'), '?'), callback: forgotten },
        enterCb: () => void this.open(),
      })
      .addButton('save-btn', text('open_settings'), 'blue', () => void this.open())
      .appendTo(this.content);
  }

  private async open(): Promise<void> {
    // The getter is read once here, so the text that was checked is also the one that is tried.
    const { record, scope, password } = this;
    if (!isOfLength(password, this)) return;
    const answer = await this.wait(async () => {
      const told = await adopt(record, withPassword(record.info, password));
      if (told !== 'itself') return told;
      MStartUpHandler.update();
      // The pause lies inside `wait`, so the screen stays covered and `succeed` comes after it.
      // Other answers than 'itself' have returned above and are told without this delay.
      await scope.pause(CHECKS);
      return told;
    });
    if (answer === 'itself') this.succeed();
    else if (this.isInUse) MNoty.warning(text(answer === 'refused' ? 'err_invalid_password' : 't_error_Gateway'));
  }
}

export class MUxaGatewayCloudPasswordView extends PasswordScreen {
  protected draw(): void {
    this.form
      .addInfo(text('cloudPassRequired'), undefined, true)
      .addPasswordInput({
        name: 'password',
        label: text('password'),
        showStrength: true,
        legend: join(text('allowed_chars'), ' a-z, A-Z, 0-9, #, =, §, $, !, (, ), +, _'),
        enterCb: () => void this.set(),
      })
      .addButton('save-btn', text('save_pwd'), 'blue', () => void this.set())
      .appendTo(this.content);
  }

  private async set(): Promise<void> {
    const { record, password } = this;
    if (!isUsable(password, this)) return;
    const error = await this.wait(() => givePassword(record, password), text('request_running'));
    if (error?.code === CODES.password) return MNoty.warning(text('gatewayPwProtected2'));
    if (error) return MNoty.error(text(noticeFor(error, 'request_error')));
    // Comes after both error exits, so a password that the gateway did not take never replaces the
    // stored one.
    storeInfo(record, withPassword(record.info, password));
    // Not awaited: the screen closes at once, and the warning about the missing connection may
    // appear when another screen is already open.
    void registerAgain(record).then(
      (isTold) => isTold || MNoty.warning(text('gateway_not_connected_yet', record.name)),
    );
    this.succeed();
  }
}
