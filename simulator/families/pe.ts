/** The simulated PE sockets: a washing machine, which has used some energy. */
import type { Family } from '../gateway/family';

export default {
  type: 'PE',
  devices: [
    {
      name: 'Washing machine',
      room: 'bathroom',
      info: { data: 'switch', address: '0E1C7701' },
      states: { consumption: 12.4 },
    },
  ],
  learn: () => ({ data: 'switch' }),
} satisfies Family;
