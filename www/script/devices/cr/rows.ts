/** The rows of CR devices. The switches tell nothing, so theirs stay as the user leaves them. */
import { plainLook, StateRow, SwitchRow, stateLook } from '../kit/rows';

export class MCrSwitchListItemView extends SwitchRow {
  protected readonly look = plainLook();
  protected override readonly state = null;
}

export class MCrSensorListItemView extends StateRow {
  protected readonly look = stateLook('state');
}
