/** WA: Warema's shading receivers, which only take commands. "Up" and "down" are single steps. */
import { radioSystem } from '../kit/radio';

export const WA = radioSystem('WA', { kinds: { shutter: { command: 'moveUp, stop, moveDown, up~, down~' } } });
