/** A detail screen on which a shade is pulled to its position, and its slats are turned. */
import type { DeviceCommand, StateValue } from '../../../core/records';
import { MShadingBlindSliderView, MShadingSliderView } from '../../../ui/controls';
import { el } from '../../../ui/dom';
import { DeviceScreen } from '../../details/device-screen';
import { type ButtonLine, commandOf, drawButtons, UP_STOP_DOWN } from '../buttons';
import { Followed } from '../follow';
import { type ReadPlan, readAgain } from '../reads';

export abstract class PositionScreen extends DeviceScreen {
  /** The states of the position and, for a device that can turn its slats, of their tilt; both in percent. */
  protected readonly position: string = 'position';
  protected readonly tilt: string | null = null;
  protected readonly step: number = 10;
  /** For a device that counts how far it is open. */
  protected readonly isInverted: boolean = false;
  protected readonly commands: readonly ButtonLine[] = UP_STOP_DOWN;
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];
  /** For devices whose states have to be asked for after a command. */
  protected readonly reads?: ReadPlan;
  private readonly followed = new Followed((state) => this._states.get(state));

  protected moveTo(position: number): void {
    this.send('moveTo', position);
  }
  protected tiltTo(tilt: number): void {
    this.send('lamellaTo', tilt);
  }

  render(root: HTMLElement): void {
    root.classList.add('device-detail');
    const place = el('div', { class: this.tilt ? 'device-slider wide' : 'device-slider' });
    root.append(place);
    this.renderSlider(place);
    for (const lines of [this.commands, this.steps]) {
      const row = el('div', { class: 'device-buttons' });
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
      .setStep(this.step)
      .setPositionDisplay(true)
      .setCallback((position) => this.moveTo(position));
    if (tilt)
      slider
        .setLamella(true)
        .setLamellaStep(10)
        .setLamellaCallback((value) => this.tiltTo(value));
    slider.render(place);
    this.followed.add(this.position, (value) => slider.setValue(numberIn(value), true));
    if (tilt) this.followed.add(tilt, (value) => slider.setLamellaValue(numberIn(value), true));
  }
  protected override _onUpdate(name: string): void {
    this.followed.update(name);
  }

  protected send(value: string, ext?: DeviceCommand['ext']): void {
    const { reads } = this;
    this._states.exec(commandOf(value, ext), () => reads && readAgain(this._device, this.scope, reads));
  }
}

/** An unknown position shows the shade open. */
const numberIn = (value: StateValue): number => Number(value) || 0;
