/** IV: shutters that come from the gateway's own list. */
import { views } from '../../core/registry';
import { ButtonRow, plainLook, UP_STOP_DOWN } from '../kit/rows';

class MIvShadingListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected readonly buttons = UP_STOP_DOWN;
}

views.register({ MIvShadingListItemView });
