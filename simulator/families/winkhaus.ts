/** The simulated Winkhaus door lock. */
import type { Family } from '../gateway/family';
import { addToLan } from '../lan';

export default {
  type: 'winkhaus',
  furnish: (home) => addToLan(home, 'winkhaus', { ip: '10.23.42.46', about: { id: 'WH_02_00A1B2C3' } }),
} satisfies Family;
