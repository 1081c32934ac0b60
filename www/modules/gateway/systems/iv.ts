/** IV: shading motors. The app takes them over from their gateway. */
import { radioSystem } from '../kit/radio';

export const IV = radioSystem('IV', {
  speech: { takesRecords: true, testsStates: true },
  kinds: { blind: { command: 'moveUp, stop, moveDown' } },
});
