/** Teaches SL shades in; the user says what kind of shade it is. */
import { LearnScreen } from '../kit/learn';

const KINDS = {
  shutter: 'devicename_shutter',
  blind: 'devicename_blind',
  awning: 'devicename_awning',
  shutter12: 'devicename_shutter12',
} as const;

export class MAddSLDeviceView extends LearnScreen {
  protected readonly system = 'SL';
  protected override readonly choices = [['shutter-select', 'devicetypes', KINDS]] as const;

  protected override get kind(): string {
    return this.chosen('shutter-select') || 'shutter';
  }
  protected override get helpVendor(): string {
    return 'FS20';
  }
}
