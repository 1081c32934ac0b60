/** The simulated MHZ shades, and their remote control, which the gateway has to hear first. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { teaching } from '../gateway/trouble';

export default {
  type: 'MHZ',
  drives: ['position'],
  functions: {
    listensc: teaching(() => ({ adr: randomHex(8) })),
  },
} satisfies Family;
