/** The row of a ventilation fan: its lamps, the air in the room, and four buttons. */
import { CommandHandler } from '../../../modules/commandhandler';
import { isKnown, type StateValue } from '../../core/records';
import { showFor } from '../../services/joining';
import { MTextBtnView } from '../../ui/buttons';
import { MConfirmDlg, MViewDlg } from '../../ui/dialogs';
import { type Child, el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { picture } from '../../ui/widgets';
import { imageButton } from '../buttons';
import { type Look, type MarkLine, type ReadPlan, StateRow } from '../kit/rows';
import { isTrue } from '../state-control';
import { waitingMark } from '../waiting';
import {
  AFTER_COMMAND,
  FanControl,
  fanPicture,
  isAutomatic,
  isStandby,
  lampsFor,
  valueWithUnit,
  wordsOf,
} from './control';
import { FAN_ACCESS_POINT, isAtGateway, MGealanFanFactory } from './fans';
import { MGealanLEDStateView } from './lamps';
import { accessPointOf, canSwitchWifi, joinWifi, tellNotJoined } from './wifi';

/**
 * Shows one fan as a row whose lamps, readings and button pictures follow the device's states,
 * while its buttons send commands through one shared FanControl. Once drawn, a row without a known
 * level shows a spinner, reads the states and sets a limit to the wait; with a known level it
 * reads at once only if the fan isn't at a gateway. Reads of such a fan then chain themselves by a
 * timer kept in endPoll. Joining the fan's own network starts the wait over. Both timers run
 * through the row's scope.
 */
const LONGEST_SILENCE = 10_000;
const BETWEEN_READS = 10_000;

/**
 * A missing error number, or a word in its place, doesn't count as above 0, so then only the
 * filter or the mode can bring the picture.
 */
const warning = (filter: StateValue, error: StateValue, mode: StateValue): string | null =>
  isTrue(filter) || Number(error) > 0 || mode === 'ERROR' || mode === 'FLAP_CLOSED' ? 'icons/warning.png' : null;

export class MGealanFanListItemView extends StateRow {
  /**
   * Fields are set in the order they stand, and look reads words.level, so words has to come
   * before it.
   */
  private readonly words = wordsOf(this._device.info);
  /**
   * The item is looked up only when the mark asks for it, because nothing is drawn yet while the
   * fields are set.
   */
  private readonly control = new FanControl(
    this._device,
    waitingMark(this.scope, () => this._ui?.item),
  );
  /**
   * The order counts: picture and both followAll callbacks below take the values by position, mode
   * first and level second.
   */
  protected readonly look: Look = {
    states: ['mode', this.words.level],
    picture: (_info, mode, level) => fanPicture(mode!, level!),
  };
  protected override readonly marks: readonly MarkLine[] = [
    [['filterReplace', 'errorNr', 'mode'], (filter, error, mode) => warning(filter!, error!, mode!)],
  ];

  private endPoll?: () => void;

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override readsAfter(): ReadPlan {
    return AFTER_COMMAND;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    const { words } = this;
    const lamps = new MGealanLEDStateView().render(container);
    this.followAll(this.look.states, (mode, level) => lamps.setState(...lampsFor(mode!, level!)));
    container.append(
      el(
        'div',
        { class: 'fan-air' },
        this.measure('icons/temp/ok.png', words.temperature, '°C'),
        this.measure('icons/hum/ok.png', words.humidity, '%'),
      ),
    );
    this.addButtons(container);
    if (MGealanFanFactory.getFan(this._device.info)._ip === FAN_ACCESS_POINT) this.addNetwork(container);
  }
  private measure(icon: string, state: string, unit: string): HTMLElement {
    const value = el('span');
    this.follow(state, (now) => fill(value, valueWithUnit(now, unit)));
    return el('span', null, picture(icon), value);
  }
  private addButtons(container: HTMLElement): void {
    const { control, look } = this;
    const place = el('div', { class: 'fan-buttons' });
    container.append(place);
    const button = (icon: string, run: () => void) => imageButton(icon).setCallback(run).render(place);
    const standby = button('buttons/btn_on2.png', () => control.toLevel(0));
    const auto = button('buttons/btn_a.png', () => control.toAutomatic());
    button('buttons/btn_stepdown.png', () => control.step(-1)).countEachTap();
    button('buttons/btn_stepup.png', () => control.step(1)).countEachTap();
    this.followAll(look.states, (mode, level) => {
      standby.updateImg(`buttons/btn_on2${isStandby(mode!, level!) ? '_active' : ''}.png`);
      auto.updateImg(isAutomatic(mode!) ? 'icons/heater/auto_on.png' : 'buttons/btn_a.png', MUI.text('auto'));
    });
  }

  // Waiting for the fan

  protected override _onRendered(): void {
    super._onRendered();
    if (this.isSilent()) this.awaitStates();
    else if (!isAtGateway(this._device.info)) this.readStates();
  }
  private isSilent(): boolean {
    return !isKnown(this._states.get(this.words.level));
  }
  private awaitStates(): void {
    this._showSpinner();
    this.readStates();
    // An answer doesn't end this timer. tellSilence looks at the level again when it runs, so
    // after an early answer it does nothing.
    this.scope.after(LONGEST_SILENCE, () => this.tellSilence());
  }
  /** Gateways keep the states of their fans new. Others are asked again and again. */
  private readStates(): void {
    this.endPoll?.();
    CommandHandler.getStatesForDevice(this._device, (error) => {
      // A failed read still goes on to set the next timer, and a row that already has a level
      // keeps its values without a message.
      if (error) this.tellSilence();
      if (isAtGateway(this._device.info)) return;
      // Two reads can be under way at once, as when join asks again before an earlier answer is
      // in. Whichever answer comes later ends the timer of the other, so one chain of reads is
      // left.
      this.endPoll?.();
      this.endPoll = this.scope.after(BETWEEN_READS, () => this.readStates());
    });
  }
  private tellSilence(): void {
    if (this.isSilent() && !this.scope.ended) this._showMessage(text('no_connection'));
  }
  /** A message leaves the buttons in use: one of them may bring the phone to the fan. */
  protected override _showMessage(content: Child, spin = false): void {
    super._showMessage(content, spin);
    if (!spin) this._ui?.item.classList.remove('covered');
  }

  // A fan in its own network

  private addNetwork(container: HTMLElement): void {
    const ssid = accessPointOf(this._device.info.mac);
    const place = el('div', { class: 'fan-network' }, picture('gateway_einrichten/wifi.png'), el('span', null, ssid));
    container.append(place);
    new MTextBtnView()
      .setText(text('connect'))
      .setCallback(() => this.offerNetwork(ssid))
      .render(place);
  }
  private offerNetwork(ssid: string): void {
    const body = text('fanAPModeSSID', ssid);
    const callback = (): void => void this.join(ssid);
    // Where the app can't switch the network itself, the dialog shows only the text, with no
    // button that would call join.
    const dialog = canSwitchWifi()
      ? new MConfirmDlg({ body, okText: text('connect'), callback })
      : new MViewDlg({ render: (container) => fill(container, body) }).hideOkay();
    showFor(this.scope, dialog);
  }
  private async join(ssid: string): Promise<void> {
    const password = MGealanFanFactory.getFan(this._device.info)._password ?? '';
    const answer = await busy(text('connectingToFan'), () => joinWifi({ ssid, password }));
    // Joining takes time, and the row may have ended meanwhile: then nothing is told and no new
    // wait begins.
    if (this.scope.ended) return;
    if (answer.error) return tellNotJoined(answer);
    MNoty.success(text('connectedToFan'));
    this.awaitStates();
  }
}
