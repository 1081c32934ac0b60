/** The row of a sensor of temperature, humidity and air pressure. */
import { own } from '../../../core/own';
import { plainLook } from '../looks';
import { homematicType } from '../sensor-types';
import { MSensorListItemView, sensorWarnings } from './sensor-row';
import type { ValueLine, WarningLine } from './state-row';

const CLIMATE: ValueLine[] = [
  ['temp', '°C'],
  ['hum', '%'],
];
const values: Record<string, ValueLine[]> = {
  temp: [['temp', '°C']],
  weather2: [...CLIMATE, ['air', 'bar']],
  ip_weather3: [
    ['temperature', '°C'],
    ['humidity', '%'],
  ],
  /** Two probes and the difference between them. */
  ip_ste2: [
    ['temperature', '°C'],
    ['temperature2', '°C'],
    ['temperature_delta', '°C'],
  ],
};

export class MTempListItemView extends MSensorListItemView {
  protected override readonly look = plainLook(homematicType);
  protected override readonly values = own(values, this._device.info.data) ?? CLIMATE;
  protected override readonly warnings: readonly WarningLine[] = sensorWarnings(this._device.info).slice(0, 2);
}
