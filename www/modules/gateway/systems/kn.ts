/** KN: shading motors that tell nothing. */
import { alike } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

export const KN = radioSystem('KN', {
  kinds: alike('shutter up', { command: 'up, stop, down, pos1' }),
});
