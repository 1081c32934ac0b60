/** The simulated HU devices: a venetian blind. */
import type { Family } from '../gateway/family';

export default {
  type: 'HU',
  devices: [{ name: 'Office blind', room: 'office', info: { data: 'blind', address: '00C41A07' } }],
  learn: ({ subtype }) => ({ data: String(subtype) }),
} satisfies Family;
