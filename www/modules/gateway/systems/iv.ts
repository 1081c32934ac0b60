/** IV: shading motors. The app takes them over from their gateway. */
import { radioSystem } from '../kit/radio';

export const IV = radioSystem('IV', { kinds: { blind: { command: 'moveUp, stop, moveDown' } } });
