/** The simulated WA shading receivers: a venetian blind. */
import type { Family } from '../gateway/family';

export default {
  type: 'WA',
  devices: [
    { name: 'Veranda blind', room: 'garden', info: { data: 'shutter', _target: 'blind', address: '3A00E501' } },
  ],
} satisfies Family;
