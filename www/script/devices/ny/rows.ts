/** The row of NY receivers. What they do can be seen at the lamp, so a failed command tells nothing. */
import { type ButtonLine, ButtonRow, plainLook } from '../kit/rows';

export class MNySwitchListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected override _states = this.silentStates();
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_on', 'on'],
    ['btn_off', 'off'],
  ];
}
