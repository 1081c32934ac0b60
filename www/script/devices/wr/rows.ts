/** The rows of WR devices. Only winders and clocks tell where a shade is. */
import { ButtonRow, ON_OFF_PICTURES, plainLook, shadingLook, UP_STOP_DOWN } from '../kit/rows';

export class MWrBlindListItemView extends ButtonRow {
  protected readonly look = shadingLook('state', 'shutter');
  protected readonly buttons = UP_STOP_DOWN;
  protected override _hasDetailView(): boolean {
    return this._device.info.subtype === 'eWICKLER';
  }
}

export class MWrSwitchListItemView extends ButtonRow {
  protected readonly look = plainLook(({ _target }) => _target || 'switch');
  protected readonly buttons = ON_OFF_PICTURES;
}
