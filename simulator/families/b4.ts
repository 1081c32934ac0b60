/** The simulated B4 sockets: a toaster's. */
import type { Family } from '../gateway/family';

export default {
  type: ['B4', 'ELRO'],
  devices: [{ name: 'Toaster', room: 'kitchen', info: { data: 'switch', address: '0B41D001' } }],
} satisfies Family;
