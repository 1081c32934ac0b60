/** A detail screen on which a shade is pulled to its position, and its slats are turned. */
import { MShadingBlindSliderView, MShadingSliderView } from '../../../ui/controls';
import { el } from '../../../ui/dom';
import { DeviceScreen } from '../../details/device-screen';
import { numberIn } from '../../state-control';
import { type ButtonLine, drawButtons, UP_STOP_DOWN } from '../buttons';

const STEP = 10;

export abstract class PositionScreen extends DeviceScreen {
  /** The states of the position and, for a device that can turn its slats, of their tilt; both in percent. */
  protected readonly position: string = 'position';
  protected readonly tilt: string | null = null;
  /** The device counts from the other end. */
  protected readonly isInverted: boolean = false;
  protected readonly commands: readonly ButtonLine[] = UP_STOP_DOWN;
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];

  protected moveTo(position: number): void {
    this.send('moveTo', position);
  }
  protected tiltTo(tilt: number): void {
    this.send('lamellaTo', tilt);
  }

  render(root: HTMLElement): void {
    root.classList.add('device-detail');
    const slider = el('div', { class: this.tilt ? 'device-slider wide' : 'device-slider' });
    root.append(slider);
    this.renderSlider(slider);
    for (const lines of [this.commands, this.steps]) {
      if (!lines.length) continue;
      const row = el('div', { class: 'device-buttons wide' });
      drawButtons(row, lines, (value, ext) => this.send(value, ext));
      root.append(row);
    }
    this._registerForStateUpdates();
  }

  private renderSlider(place: HTMLElement): void {
    const { tilt } = this;
    const slider = (tilt ? new MShadingBlindSliderView().setLamellaType('full') : new MShadingSliderView())
      .setType(this._device.info._target ?? 'shutter')
      .invert(this.isInverted)
      .setStep(STEP)
      .setPositionDisplay(true)
      .setCallback((position) => this.moveTo(position));
    if (tilt)
      slider
        .setLamella(true)
        .setLamellaStep(STEP)
        .setLamellaCallback((value) => this.tiltTo(value));
    slider.render(place);
    const open = this.isInverted ? 100 : 0;
    this.follow(this.position, (value) => slider.setValue(numberIn(value) ?? open, true));
    if (tilt) this.follow(tilt, (value) => slider.setLamellaValue(numberIn(value) ?? 0, true));
  }
}
