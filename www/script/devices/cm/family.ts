/** CM: shutters, switches and weather stations that come from the gateway's own list. */
import { views } from '../../core/registry';
import { MUI } from '../../ui/mui';
import { ButtonRow, plainLook, StateRow, SwitchRow, stateLook, UP_STOP_DOWN, type ValueLine } from '../kit/rows';
import { isTrue } from '../state-control';

class MCmShutterListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected readonly buttons = UP_STOP_DOWN;
}
class MCmSwitchListItemView extends SwitchRow {
  protected readonly look = stateLook('state');
}

/** What a weather station measures; its record tells which of the sensors it has. */
const MEASURES: readonly ValueLine[] = [
  ['wind_state', 'm/s'],
  ['light_state', 'lx'],
  ['temp_state', '°C'],
  ['rain_state', '', (rains) => `${MUI.text('rain')}: ${MUI.text(isTrue(rains) || Number(rains) > 0 ? 'yes' : 'no')}`],
];
class MCmSensorListItemView extends StateRow {
  protected readonly look = plainLook('devicetypes', 'weatherstation');
  protected override readonly values = MEASURES.filter(([state]) => this.has(state));

  private has(state: string): boolean {
    const { sensors } = this._device.info;
    return !Array.isArray(sensors) || sensors.includes(state);
  }
}

views.register({ MCmSensorListItemView, MCmShutterListItemView, MCmSwitchListItemView });
