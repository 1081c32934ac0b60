/** Teaches WA receivers in by their remote control, and drives a blind on a phone. */
import { join, text } from '../../ui/markup';
import { ButtonScreen, UP_STOP_DOWN } from '../kit/details';
import { LearnScreen, nameOfKind } from '../kit/learn';
import { isBlind } from '../kit/looks';
import { SLATS_DOWN, SLATS_UP } from './steps';

export class MWaBlindDetailListItemView extends ButtonScreen {
  protected readonly commands = UP_STOP_DOWN;
  /**
   * Field initializers run after the base constructor, so `_device` has to be set by then. For
   * anything but a blind the list is empty, leaving just the three main commands.
   */
  protected override readonly steps = isBlind(this._device.info) ? [SLATS_UP, SLATS_DOWN] : [];
}

/**
 * Supplies only what is particular to this system; the course of teaching in comes from
 * `LearnScreen`.
 */
export class MAddWaDeviceView extends LearnScreen {
  protected readonly system = 'WA';
  protected override readonly instruction = 't_learn_warema_ewfs';
  protected override readonly waiting = join(text('t_learn_warema_ewfs_press_learnbtn'), '...');
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  /** The settings ask what it is. */
  protected override get kind(): string {
    return 'shutter';
  }
  protected override get defaultName(): string {
    // As a getter, the name is put together anew at each reading and so follows the current `item`
    // and its subtype.
    return `${this.item.text} ${nameOfKind(this.item.subtype)}`;
  }
  protected override get helpVendor(): string {
    return 'warema';
  }
  protected override get helpModel(): string {
    return 'ewfs';
  }
  protected override parameters(): null {
    return null;
  }
}
