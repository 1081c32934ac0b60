/** The detail screens of shutters and colour lights behind a FRITZ!Box. */
import { LightScreen, MBlindDetailView, PRESETS } from '../kit/details';
import { LATER, SHUTTER_MOVES, tellsOpening } from './position';

export class MFritzShutterDetailView extends MBlindDetailView {
  protected override readonly reads = LATER;
  protected override readonly position = 'state';
  protected override readonly moveCommand = 'position';
  /**
   * True unless the record sets `_positionInverted` to true, since the box normally counts 100 as
   * open.
   */
  protected override readonly isInverted = tellsOpening(this._device.info);
  /**
   * Reads `isInverted`, so it must stay below it. An ordinary shutter moves in steps of 1, one
   * with `_positionInverted` in steps of 10.
   */
  protected override readonly step = this.isInverted ? 1 : 10;
  protected override readonly commands = SHUTTER_MOVES;
}

export class MFritzColorlightDetailView extends LightScreen {
  protected override readonly reads = LATER;
  protected override readonly brightness = { state: 'brightness', command: 'brightness' };
  protected override readonly colour = { state: 'rgb', command: 'color' };
  protected override readonly presets = PRESETS;
  protected override readonly goesDark = true;
}
