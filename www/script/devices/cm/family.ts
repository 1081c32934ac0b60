/** CM: shutters and switches that come from the gateway's own list. */
import { views } from '../../core/registry';
import { ButtonRow, plainLook, SwitchRow, stateLook, UP_STOP_DOWN } from '../kit/rows';

class MCmShutterListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected readonly buttons = UP_STOP_DOWN;
}
class MCmSwitchListItemView extends SwitchRow {
  protected readonly look = stateLook('state');
}

views.register({ MCmShutterListItemView, MCmSwitchListItemView });
