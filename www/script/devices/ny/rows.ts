/** The row of NY receivers. What they do can be seen at the lamp, so a failed command tells nothing. */
import { ButtonRow, ON_OFF_PICTURES, plainLook } from '../kit/rows';

export class MNySwitchListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected override _states = this.silentStates();
  protected readonly buttons = ON_OFF_PICTURES;
}
