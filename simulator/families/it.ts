/** The simulated IT devices: a lamp, a dimmer, a heater's socket and a door. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';

export default {
  type: 'IT',
  devices: [
    { name: 'Floor lamp', room: 'living', info: { data: 'switch', address: '1A2B008.0' } },
    {
      name: 'Ceiling light',
      room: 'living',
      info: { data: 'dimmer', address: '1A2C008.0' },
      states: { dimmerState: 40 },
    },
    { name: 'Towel heater', room: 'bathroom', info: { data: 'switch', address: '1A2D008.0' } },
    { name: 'Garden door', room: 'garden', info: { data: 'door', address: '1A2E008.0' } },
  ],
  // Four random digits before a fixed ending give addresses of the same form as those above, such
  // as "1A2B008.0".
  learn: () => ({ address: `${randomHex(4)}008.0` }),
  // Sets a dot before the last character where none is present: "1A2B0080" becomes "1A2B008.0". An
  // address that has one stays unchanged.
  listedAddress: (address) => (address.includes('.') ? address : address.replace(/(.)$/, '.$1')),
} satisfies Family;
