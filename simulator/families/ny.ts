/** The simulated NY receivers: a garden light. One may be taught an address that the app has made up. */
import type { Family } from '../gateway/family';

export default {
  type: 'NY',
  devices: [{ name: 'Path lights', room: 'garden', info: { data: 'light', address: '7D21F0B4' } }],
  learn: ({ adr }) => (adr ? { address: String(adr) } : {}),
} satisfies Family;
