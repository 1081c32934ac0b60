/** Moves Erfal's blinds, and draws their curtains and slats along the rail. */
import { STEP_DOWN, STEP_UP } from '../kit/buttons';
import { MBlindDetailView } from '../kit/details';
import { AFTER_A_WHILE, isFromRight, LEFT_STOP_RIGHT } from './rails';

export class MEerfalErfalBlindDetailView extends MBlindDetailView {
  protected override readonly product = this._device.info._target ?? 'blind';
  /**
   * Only venetian blinds have slats to turn; null leaves the others without.
   */
  protected override readonly tilt = this._device.info.data === 'venetian' ? 'lamella' : null;
  protected override readonly isInverted = true;
  protected override readonly start = 0;
  protected override readonly isTiltInverted = true;
  protected override readonly step = 1;
  protected override readonly steps = [STEP_UP, STEP_DOWN];
  protected override readonly refreshes = true;
  protected override readonly reads = AFTER_A_WHILE;
}

export class MErfalErfalCurtainDetailView extends MBlindDetailView {
  protected override readonly product: string = this._device.info._target ?? 'curtain';
  /**
   * Reads `product`, and `step` below reads this field in turn. Fields are set in the order of
   * their declaration, so these lines can't be swapped.
   */
  protected override readonly tilt: string | null = this.product === 'lamella' ? 'lamella' : null;
  /**
   * Position and slats are reversed together for a rail drawn from the right: a reported 20 is
   * shown as 80.
   */
  protected override readonly isInverted = isFromRight(this._device.info);
  protected override readonly isTiltInverted = isFromRight(this._device.info);
  /**
   * Slats move by 10 at a time, a plain curtain by 1.
   */
  protected override readonly step = this.tilt ? 10 : 1;
  protected override readonly commands = LEFT_STOP_RIGHT;
  protected override readonly reads = AFTER_A_WHILE;
}

/**
 * Differs from its parent just in the state that holds the position.
 */
export class MEfHMCurtainDetailView extends MErfalErfalCurtainDetailView {
  protected override readonly position = 'blindLevel';
}
