/** The simulated switch of Eltako's series 64. */
import type { Family } from '../gateway/family';
import { addToLan } from '../lan';

export default {
  type: 'eltako',
  // The switch is entered in the simulated network instead of at a gateway, so the family lists no
  // sample devices.
  furnish: (home) =>
    addToLan(home, 'eltako', {
      name: 'Eltako ESR64 hall',
      ip: '10.23.42.47',
      about: { name: 'ESR64 hall', mac: '5A:10:4C:64:00:01', type: 'switch', address: '10.23.42.47' },
    }),
} satisfies Family;
