/** Locking gateways against changes, and unlocking one or all of them. */
import type { GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { MButtonView } from '../../ui/widgets';
import { isPin, type LockCommand, sendPin, tellLocked } from './pin';
import { MPinView } from './pin-boxes';
import { MPinPadView } from './pin-pad';
import { FramedScreen, GatewayScreen } from './screen';

/** The screen below, which shows whether the gateway is locked. */
interface ShowsLock {
  /**
   * Called only after the gateway has accepted the command: true after '/lock', false after
   * '/unlock'.
   */
  setLocked(isLocked: boolean): void;
}

/**
 * Asks the gateway for its present state, then shows a PIN pad for the opposite command. A PIN
 * entered there goes through send, which leaves the screen on success and otherwise keeps the pad
 * for another try.
 */
export class MLockGatewayView extends GatewayScreen {
  constructor(
    record: GatewayRecord,
    private readonly below?: ShowsLock | null,
  ) {
    super(record);
  }

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    // The second item is taken apart even beside an error, so ask must yield an object there in
    // either case.
    const [error, { locked }] = await this.wait(() => ask(this.gateway, '/info'));
    // The user may have left during the request, and nothing may be drawn then.
    if (this.scope.ended) return;
    if (error) this.content.append(el('p', { class: 'gateway-hint' }, text('errorgateway')));
    else this.drawPad(locked === true);
  }

  private drawPad(isLocked: boolean): void {
    const { record, content } = this;
    // A gateway that answers locked: true gets '/unlock'; false or a missing value counts as open
    // and gets '/lock'.
    const command = isLocked ? '/unlock' : '/lock';
    const sheet = el(
      'div',
      { class: 'lock-sheet' },
      el('h2', null, record.name),
      el('p', null, text(isLocked ? 't_info_unlock_gateway' : 't_info_lock_gateway')),
    );
    new MPinPadView({
      buttonText: text(isLocked ? 'unlock_gateway' : 'lock_gateway'),
      buttonCallback: (pin) => void this.send(command, pin),
    }).render(sheet);
    // Changing the PIN is offered only while the gateway is open.
    if (!isLocked) {
      const change = new MButtonView().setId('change-pin-btn').setText(text('changealarmpin'));
      change.setCallback(() => openScreen('alarm-pin-settings', record)).render(sheet);
    }
    content.replaceChildren(sheet);
  }

  private async send(command: LockCommand, pin: string): Promise<void> {
    if (!isPin(pin, this)) return;
    const error = await this.wait(() => sendPin(this.record, command, pin));
    if (!error) {
      // The screen below learns the new state before this one leaves. It is optional, as the lock
      // can be opened without one.
      this.below?.setLocked(command === '/lock');
      this.leave();
    }
    // Reached after success too, then with an empty error.
    tellLocked(error, command);
  }
}

/** One PIN for all gateways that the last heartbeat found locked. */
export class MUnlockAllGatewayView extends FramedScreen {
  /**
   * Fetched once when the view is created, so the names shown and the gateways asked come from the
   * same list.
   */
  private readonly gateways = MHeartbeat.getLockedGateways();
  private readonly pin = new MPinView({ title: text('pin'), onEnter: () => void this.unlock() });

  protected draw(): void {
    const names = this.gateways.map(({ name }) => name).join(', ');
    const sheet = el('div', { class: 'lock-sheet' }, el('h2', null, text('unlock_all_gateways')), el('p', null, names));
    this.pin.render(sheet);
    new MButtonView()
      .setId('lock-gw-btn')
      .setType('blue')
      .setText(text('unlock_gateway'))
      .setCallback(() => void this.unlock())
      .render(sheet);
    this.content.append(sheet);
    this.scope.after(0, () => this.pin.reset());
  }

  /** Each answer tells of its gateway; the first success leaves the screen. */
  private async unlock(): Promise<void> {
    // Read before the reset, which happens whether or not the PIN turns out to be valid.
    const pin = this.pin.getPin();
    this.pin.reset();
    if (!isPin(pin, this)) return;
    const unlockOne = async (record: GatewayRecord): Promise<void> => {
      const error = await sendPin(record, '/unlock', pin);
      if (!error) this.leave();
      tellLocked(error, '/unlock');
    };
    // Another phone may have unlocked them all.
    if (!this.gateways.length) return this.leave();
    // The race ends with the first answer, even a refusal; the other requests run on and still
    // report. With two gateways, one may refuse first and the other then unlock and leave the
    // screen. An empty list would never settle, which is why it is handled beforehand.
    await this.wait(() => Promise.race(this.gateways.map(unlockOne)));
  }
}
