/** The rows of F3 devices. */
import { MUI } from '../../ui/mui';
import { STEP_DOWN, STEP_UP } from '../kit/buttons';
import { isBlind } from '../kit/looks';
import {
  type ButtonLine,
  ButtonRow,
  ON_OFF_PICTURES,
  onOffLook,
  plainLook,
  StateRow,
  shownAs,
  stateLook,
  UP_STOP_DOWN,
} from '../kit/rows';

export class MF3SwitchListItemView extends ButtonRow {
  /** What the gateway calls the state. */
  private readonly state =
    this._device.info.data === 'switch' && this._device.info._ver !== 'k2+' ? 'switchState' : 'state';
  protected readonly look = onOffLook(this.state, ({ _target }) => _target || 'switch');
  protected readonly buttons = ON_OFF_PICTURES;
}

export class MF3SensorListItemView extends StateRow {
  protected readonly look = stateLook('contact');
}

/** A blind has its steps in the row on a tablet, else on its detail screen. */
export class MF3ShadingListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected get buttons(): readonly ButtonLine[] {
    const hasSteps = MUI.device === 'tablet' && shownAs(this._device.info) === 'blind';
    return hasSteps ? [STEP_UP, ...UP_STOP_DOWN, STEP_DOWN] : UP_STOP_DOWN;
  }
  protected override _hasDetailView(): boolean {
    return MUI.device === 'phone' && isBlind(this._device.info);
  }
}
