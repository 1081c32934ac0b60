/** The simulated Zigbee lights, behind a stick at the workshop's gateway: a lamp of many colours. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';

export default {
  type: 'ZIGBEE',
  devices: [
    {
      name: 'Shelf light',
      room: 'office',
      at: 'workshop',
      info: { address: '00158D01', endpoints: [{ id: 1, device: '0210' }] },
      states: { onoff: 'on', level: 60, rgb: '4C9BFF' },
    },
  ],
  /** All lamps answer that were switched on just now. */
  learn: () => [{ address: randomHex(8), endpoints: [{ id: 1, device: '0210' }] }],
  furnish: ({ gateways }) => void gateways.workshop.sticks.add('zigbee'),
} satisfies Family;
