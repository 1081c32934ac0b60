/** The simulated CR devices: a window sensor. */
import type { Family } from '../gateway/family';

export default {
  type: 'CR',
  devices: [
    { name: 'Pantry window', room: 'kitchen', info: { data: 'contact', _target: 'window', address: '0C41A201' } },
  ],
  // Only the app's user knows what a sensor watches.
  learn: () => ({ data: 'contact' }),
} satisfies Family;
