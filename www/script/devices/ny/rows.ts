/** The row of NY receivers. What they do can be seen at the lamp, so a failed command tells nothing. */
import { type ButtonLine, ButtonRow, plainLook } from '../kit/rows';
import { MStateControl } from '../state-control';

export class MNySwitchListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected override _states = new MStateControl(this._device);
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_on', 'on'],
    ['btn_off', 'off'],
  ];
}
