/** The detail screens of lights behind their makers' clouds. */
import type { DeviceCommand, StateValue } from '../../core/records';
import { LightScreen } from '../kit/details';

abstract class MLightDetailView extends LightScreen {
  protected override readonly brightness = { state: 'brightness', command: 'brightness' };
  /** The wheel stands in the dial: without levels there is no place for it. */
  protected override readonly colour = this.offers('brightness') ? { state: 'color', command: 'color' } : null;
  protected override readonly white = { state: 'colorTemperature', command: 'colorTemperature', isInverted: false };
  /** Dial and colour stay as the user has left them until he switches the light: the cloud may tell the old ones. */
  private isSet = false;

  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    this.isSet = !['on', 'off'].includes(value);
    super.send(value, ext);
  }
  protected override _onUpdate(name: string, value?: StateValue): void {
    if (!this.isSet || !['brightness', 'color'].includes(name)) super._onUpdate(name, value);
  }
  protected override renderMore(root: HTMLElement): void {
    this.addEffect(root, (on) => this.send('effect', on ? 'colorloop' : 'none'));
  }
}

export class MHueDetailView extends MLightDetailView {
  protected override readonly dimsPreview = true;
}
export class MOsDetailView extends MLightDetailView {
  protected override readonly white = { state: 'colorTemperature', command: 'colorTemperature', isInverted: true };
  /** The last two digits are the opacity. */
  protected override colourTo(digits: string): void {
    this.send('color', `${digits}ff`);
  }
}
