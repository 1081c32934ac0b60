/** CM: radio shutters, switches and sensors that tell their kind by numbers. */
import { radioSystem } from '../kit/radio';

export const CM = radioSystem('CM');
