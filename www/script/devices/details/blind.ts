/** The detail screen of a shade: its position as a slider, and buttons that step or move it. */
import type { MImageBtnView } from '../../ui/buttons';
import { MShutterSliderView } from '../../ui/controls';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { numberIn } from '../state-control';
import { DeviceScreen } from './device-screen';

/**
 * The slider and the buttons meet in _value: a slider report goes through showValue, which keeps
 * the number and redraws the text, and the command methods read it from there. The position is
 * read once, in render. Families override the empty methods at the end to send their commands.
 */
export class MBlindDetailView extends DeviceScreen {
  protected _min = 0;
  protected _max = 100;
  protected _step = 10;
  protected _stateText = true;
  protected _hasPosButton = true;
  protected _inversePos = false;

  protected root!: HTMLElement;
  protected buttons!: HTMLElement;
  protected slider?: MShutterSliderView;
  private positionText?: HTMLElement;

  /** The device counts from the other end. To be called before the screen is drawn. */
  protected _setInversePos(): void {
    // Only the ends and the sign of the step change. From 40, a step down leads to 50 as a rule,
    // but to 30 here, because -10 is added.
    this._inversePos = true;
    this._min = 100;
    this._max = 0;
    this._step = -10;
  }

  render(container: HTMLElement): void {
    this.root = container;
    container.classList.add('device-detail');
    // The order matters: the slider is built with _value, the buttons need their container, and
    // the text can be filled only once renderSlider has made its element.
    this.retrieveValue();
    this.renderSlider();
    this.renderControlButtonsContainer();
    this.renderControlButtons();
    if (this._hasPosButton) this.renderPosButton();
    this._setStateText();
  }

  protected retrieveValue(): void {
    // A status that isn't a number, such as "?", counts as the start of the range: 0, or 100 when
    // inverted.
    this._value = numberIn(this._states.get('status')) ?? this._min;
  }

  protected renderSlider(): void {
    // Without this element, _setStateText does nothing.
    if (this._stateText) {
      this.positionText = el('div', { class: 'device-position' });
      this.root.append(this.positionText);
    }
    const area = el('div', { class: 'device-slider' });
    this.root.append(area);
    this.slider = new MShutterSliderView()
      .setRange(this._min, this._max)
      .setStep(this._step)
      .setValue(this._value)
      // Steps report a value too; only the end of a drag moves the device.
      .setCallback(
        (value, released) => {
          this.showValue(value);
          if (released) this._onMoveTo(value);
        },
        (value) => this.showValue(value),
      )
      .render(area);
  }
  private showValue(value: number): void {
    this._value = value;
    this._setStateText();
  }
  protected _setStateText(): void {
    if (this.positionText) fill(this.positionText, text('position'), ` ${this._value}%`);
  }

  protected renderControlButtonsContainer(): void {
    this.buttons = el('div', { class: 'device-buttons wide' });
    this.root.append(this.buttons);
  }
  protected renderControlButtons(): void {
    const moves = this._isBlind();
    this._createButton(moves ? 'buttons/btn_down.png' : 'buttons/btn_stepdown.png', () => {
      if (moves) return this._onMoveDown();
      // The slider goes first: its report brings _value up to date, so that _onStepDown finds the
      // new position there and not the one before the step.
      this.slider?.stepDown();
      this._onStepDown();
    });
    this._createButton('buttons/btn_stop.png', () => this._onStop());
    this._createButton(moves ? 'buttons/btn_up.png' : 'buttons/btn_stepup.png', () => {
      if (moves) return this._onMoveUp();
      this.slider?.stepUp();
      this._onStepUp();
    });
  }
  protected renderPosButton(): void {
    new MFormBuilder().addButton('pos', text('position'), 'small', () => this._onPosition()).appendTo(this.root);
  }
  protected _createButton(icon: string, callback: () => void): MImageBtnView {
    return this.addButton(this.buttons, icon, callback);
  }

  /**
   * These two kinds get buttons for whole moves and leave the slider alone; the others step it.
   */
  protected _isBlind(): boolean {
    return ['ip_blind', 'ip_shading'].includes(this._device.info.data ?? '');
  }

  // The family's commands

  protected _onMoveUp(): void {}
  protected _onMoveDown(): void {}
  protected _onStepUp(): void {}
  protected _onStepDown(): void {}
  protected _onStop(): void {}
  protected _onPosition(): void {}
  /**
   * Called with the position at the end of a drag, in the slider's own counting, so an inverted
   * family gets inverted numbers.
   */
  protected _onMoveTo(_value: number): void {}
}
