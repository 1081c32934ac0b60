/** The simulated Becker Centronic devices: a shutter that never tells where it is. */
import type { Family } from '../gateway/family';

export default {
  type: 'BK',
  devices: [
    {
      name: 'Kitchen shutter',
      room: 'kitchen',
      info: { data: 'blind', _target: 'shutter', vendor: 'becker', address: '3C51A07E' },
    },
  ],
  reaction: () => () => ({}),
} satisfies Family;
