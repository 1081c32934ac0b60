/** The simulated KN shading motors, and the remote control whose codes the gateway records for those of 434 MHz. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { teaching } from '../gateway/trouble';

export default {
  type: 'KN',
  devices: [{ name: 'Garden shutter', room: 'garden', info: { data: 'shutter', address: '7C0155E2' } }],
  learn: () => ({ data: 'shutter' }),
  reaction: () => () => ({}),
  functions: {
    learn: teaching(() => ({ CODE: randomHex(48) })),
  },
} satisfies Family;
