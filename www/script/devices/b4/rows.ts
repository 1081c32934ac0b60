/** The row of B4 sockets: two buttons in place of a switch, since the sockets don't tell whether they are on. */
import { MUI } from '../../ui/mui';
import { ButtonRow, ON_OFF, plainLook } from '../kit/rows';

export class MB4SwitchListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected readonly buttons = ON_OFF;
  protected override readonly hasButtonsBeside = MUI.device === 'tablet';
}
