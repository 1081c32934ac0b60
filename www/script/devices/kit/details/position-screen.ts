/** A detail screen on which a shade is pulled to its position, and its slats are turned. */
import type { StateValue } from '../../../core/records';
import { MShadingBlindSliderView, MShadingSliderView } from '../../../ui/controls';
import { el } from '../../../ui/dom';
import { MBlindDetailView } from '../../details/blind';
import { type ButtonLine, drawButtons, UP_STOP_DOWN } from '../buttons';

export abstract class PositionScreen extends MBlindDetailView {
  /** The slider writes the position itself. */
  protected override _stateText = false;
  protected override _hasPosButton = false;
  /** The states of the position and, for a device that can turn its slats, of their tilt; both in percent. */
  protected readonly position: string = 'position';
  protected readonly tilt: string | null = null;
  protected readonly commands: readonly ButtonLine[] = UP_STOP_DOWN;
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];

  protected override _onMoveTo(position: number): void {
    this.send('moveTo', position);
  }
  protected tiltTo(tilt: number): void {
    this.send('lamellaTo', tilt);
  }

  override render(root: HTMLElement): void {
    super.render(root);
    this._registerForStateUpdates();
  }
  protected override renderSlider(): void {
    const { tilt } = this;
    const place = el('div', { class: tilt ? 'device-slider wide' : 'device-slider' });
    this.root.append(place);
    const slider = (tilt ? new MShadingBlindSliderView().setLamellaType('full') : new MShadingSliderView())
      .setType(this._device.info._target ?? 'shutter')
      .invert(this._inversePos)
      .setStep(Math.abs(this._step))
      .setPositionDisplay(true)
      .setCallback((position) => this._onMoveTo(position));
    if (tilt)
      slider
        .setLamella(true)
        .setLamellaStep(10)
        .setLamellaCallback((value) => this.tiltTo(value));
    slider.render(place);
    this.follow(this.position, (value) => slider.setValue(numberIn(value), true));
    if (tilt) this.follow(tilt, (value) => slider.setLamellaValue(numberIn(value), true));
  }
  protected override renderControlButtons(): void {
    drawButtons(this.buttons, this.commands, (value, ext) => this.send(value, ext));
    if (!this.steps.length) return;
    this.renderControlButtonsContainer();
    drawButtons(this.buttons, this.steps, (value, ext) => this.send(value, ext));
  }
}

/** An unknown position shows the shade open. */
const numberIn = (value: StateValue): number => Number(value) || 0;
