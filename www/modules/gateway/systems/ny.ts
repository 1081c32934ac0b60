/** NY: Nobily's shading motors, and its receivers for lamps and sockets. None of them tells anything. */
import { alike } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

export const NY = radioSystem('NY', {
  kindBy: ['data', '_pre'],
  kinds: {
    ...alike('switch light', { command: 'on, off' }),
    shutter: { command: 'moveUp, stop, moveDown' },
    // The motors of the PRE line have a favourite position.
    'shutter/true': { command: 'moveUp, stop, moveDown, pos', words: { pos: 'position' } },
  },
});
