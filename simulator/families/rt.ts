/** The simulated RT devices: a venetian blind. Their receivers never answer. */
import type { Family } from '../gateway/family';

export default {
  type: 'RT',
  devices: [
    {
      name: 'Kitchen blind',
      room: 'kitchen',
      info: { data: 'jalousie', _target: 'blind', vendor: 'erfal', address: '5E10B2C4' },
    },
  ],
  reaction: () => () => ({}),
} satisfies Family;
