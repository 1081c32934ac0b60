/** The simulated MHZ shades, and their remote control, which the gateway has to hear first. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { pause } from '../gateway/refusal';
import { meetTrouble } from '../gateway/trouble';

export default {
  type: 'MHZ',
  drives: ['position'],
  functions: {
    async listensc(gateway, values) {
      await pause(gateway.home.patience / 4);
      meetTrouble(gateway, values);
      return { adr: randomHex(8) };
    },
  },
} satisfies Family;
