/** IV: shading motors. */
import { radioSystem } from '../kit/radio';

export const IV = radioSystem('IV');
