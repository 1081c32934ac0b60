/** The rows of RS2W devices. Switches and dimmers are asked for their state after a command. */
import { own } from '../../core/own';
import type { StateValue } from '../../core/records';
import { ButtonRow, DimmerRow, onOffLook, StateRow, SwitchRow, stateLook, upStopDown, withUnknown } from '../kit/rows';
import { AT_ONCE } from '../reads';

export class MR2SwitchListItemView extends SwitchRow {
  protected readonly look = onOffLook('state');
  protected override readonly reads = AT_ONCE;
}

export class MR2DimmerSwitchListItemView extends DimmerRow {
  protected readonly look = onOffLook('state', 'dimmer');
  /**
   * The same state gives the level and the on/off picture.
   */
  protected override readonly level = 'state';
  protected override readonly reads = AT_ONCE;
}

export class MR2SensorListItemView extends StateRow {
  protected readonly look = withUnknown(stateLook('state'));
}

/**
 * The state is a word of movement, not a percentage, and a raised blind counts as "off": "up"
 * shows the picture "off", "down" shows "on" and "stop" shows "middle". A word outside this table
 * falls back to "stateless" in the look below.
 */
const pictures: Record<string, string> = { up: 'off', stop: 'middle', down: 'on' };

export class MR2BlindListItemView extends ButtonRow {
  protected readonly look = withUnknown(
    stateLook('state', 'blind', (state: StateValue) => own(pictures, state) ?? 'stateless'),
  );
  protected readonly buttons = upStopDown('up', 'down');
}
