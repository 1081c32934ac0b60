/** The simulated MIP window sensors. */
import type { Family } from '../gateway/family';

/**
 * One window starts open with its handle tilted, and teaching in answers with a window whatever
 * was asked.
 */
export default {
  type: 'MIP',
  devices: [
    {
      name: 'Bathroom window',
      room: 'bathroom',
      info: { data: 'window', address: '3E1107A2' },
      states: { window: 'open', handle: 'tilted' },
    },
  ],
  learn: () => ({ data: 'window' }),
} satisfies Family;
