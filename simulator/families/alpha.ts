/** The simulated Alpha 2 heating hub with two zones. */
import type { Family } from '../gateway/family';
import { addToLan } from '../lan';

const ID = 'EZR01A2B3C';

export default {
  type: 'alpha',
  furnish: (home) =>
    addToLan(home, 'alpha', {
      ip: '10.23.42.40',
      operations: {
        devices: () => [
          { dpt: 'DEVICE', name: 'Alpha 2', address: ID, number: 0 },
          { dpt: 'HEATAREA', name: 'Hall', address: ID, number: 1 },
          { dpt: 'HEATAREA', name: 'Guest room', address: ID, number: 2 },
        ],
      },
    }),
} satisfies Family;
