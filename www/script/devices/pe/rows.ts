/** The row of PE sockets: a switch that stays as the user leaves it, and the energy in whole kilowatt hours. */
import { isKnown, type StateValue } from '../../core/records';
import { plainLook, SwitchRow, type ValueLine } from '../kit/rows';

const energy = (value: StateValue): string => `${isKnown(value) ? Math.round(Number(value)).toFixed(2) : value}kWh`;

export class MPESwitchListItemView extends SwitchRow {
  protected readonly look = plainLook();
  protected override readonly state = null;
  protected override readonly values: readonly ValueLine[] = [['consumption', '', energy]];
}
