/** CM: radio shutters, switches and sensors that tell their kind by numbers. The app takes them over from their gateway. */
import { onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

export const CM = radioSystem('CM', {
  kinds: {
    blind: { command: 'moveUp, stop, moveDown' },
    switch: { command: onOff(), status: 'state=on|off' },
  },
});
