/** Moves a motion blind: its cloth, its slats, or both of its rails. */
import { MBlindDetailView, UP_STOP_DOWN } from '../kit/details';
import { AT_ONCE } from '../reads';
import { motorKindOf, WITH_STEPS } from './kinds';

export class MMotionBlindsDetailView extends MBlindDetailView {
  private readonly kind = motorKindOf(this._device.info);
  protected override readonly product = this._device.info._target ?? 'roller';
  protected override readonly position = this.kind === 'rails' ? 'bottom' : 'position';
  protected override readonly top = this.kind === 'rails' ? 'top' : null;
  protected override readonly tilt = this.kind === 'slats' ? 'lamella' : null;
  protected override readonly isInverted = true;
  protected override readonly step = 1;
  protected override readonly commands = this.kind === 'slats' ? WITH_STEPS : UP_STOP_DOWN;
  protected override readonly refreshes = true;

  /** Where the user has stopped it, only the blind can tell. */
  protected override readsAfter(command: string) {
    return command === 'stop' ? AT_ONCE : undefined;
  }
}
