/** Alpha 2: the heating hub and its zones. */
import { lanSystem } from '../kit/lan';

/**
 * The command's temperature has the range of the status's state, 5 to 30; the status's own
 * temperature runs from -40 to 65.
 */
export const Alpha = lanSystem('alpha', {
  heater: {
    command: 'temperature:5-30/0.2°C>state, mode=auto|day|night>mode, weekday:0-3>weekday, weekend:0-3>weekend',
    status:
      'state:5-30/0.2°C, temperature:-40-65/0.1°C, mode=day|night|auto, weekday:0-3, weekend:0-3, ' +
      'cooling=1|0, vacation=on|off',
    followsSchedules: true,
  },
});
