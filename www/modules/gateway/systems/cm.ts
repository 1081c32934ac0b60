/** CM: radio shutters, switches and sensors that tell their kind by numbers. The app takes them over from their gateway. */
import { onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

export const CM = radioSystem('CM', {
  kindBy: ['data', 'deviceType'],
  speech: { takesRecords: true, testsStates: true, tellsStates: true },
  kinds: {
    blind: { command: 'moveUp, stop, moveDown' },
    switch: { command: onOff(), status: 'state=on|off' },
    'sensor/01': {
      status: 'wind_state:0-70m/s, light_state:0-150000lx, temp_state:-40-80°C, rain_state=true|false',
    },
  },
});
