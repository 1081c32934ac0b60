/** The row of HU devices. A blind has its steps in the row on a tablet, else on its detail screen. */
import { MUI } from '../../ui/mui';
import { type ButtonLine, ButtonRow, plainLook, UP_STOP_DOWN } from '../kit/rows';
import { HU_STEPS } from './steps';

export class MHuShadingListItemView extends ButtonRow {
  protected readonly look = plainLook();
  /** What it does can be seen at the window, so a failed command tells nothing. */
  protected override _states = this.silentStates();

  protected get buttons(): readonly ButtonLine[] {
    const { data } = this._device.info;
    if (data === 'shutter') return UP_STOP_DOWN;
    if (data !== 'blind') return [];
    return MUI.device === 'tablet' ? [...HU_STEPS, ...UP_STOP_DOWN] : UP_STOP_DOWN;
  }
  protected override _hasDetailView(): boolean {
    return MUI.device === 'phone' && this._device.info.data === 'blind';
  }
}
