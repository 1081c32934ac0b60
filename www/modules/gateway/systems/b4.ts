/** B4: Brennenstuhl's sockets, some of which answer the teach-in as ELRO. They tell nothing. */
import { radioSystem } from '../kit/radio';

const row = { kinds: { switch: { command: 'on, off' } } };

export const B4 = radioSystem('B4', row);
export const ELRO = radioSystem('ELRO', row);
