/** The row of WA shades. What they do can be seen at the window, so a failed command tells nothing. */
import { MUI } from '../../ui/mui';
import { isBlind } from '../kit/looks';
import { ButtonRow, plainLook, shownAs, UP_STOP_DOWN } from '../kit/rows';
import { SLATS_DOWN, SLATS_UP } from './steps';

export class MWaShadingListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected override _states = this.silentStates();

  /** A blind has its steps in the row on a tablet, else on its detail screen. */
  protected get buttons() {
    const hasSteps = MUI.device === 'tablet' && shownAs(this._device.info) === 'blind';
    return hasSteps ? [SLATS_UP, ...UP_STOP_DOWN, SLATS_DOWN] : UP_STOP_DOWN;
  }
  protected override _hasDetailView(): boolean {
    return MUI.device === 'phone' && isBlind(this._device.info);
  }
}
