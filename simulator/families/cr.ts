/** The simulated CR devices: a window sensor. */
import type { Family } from '../gateway/family';

export default {
  type: 'CR',
  devices: [
    { name: 'Kitchen window', room: 'kitchen', info: { data: 'contact', _target: 'window', address: '0C41A201' } },
  ],
} satisfies Family;
