/** The simulated FS20 devices: a garden pump. Receivers without a remote control pair with the gateway. */
import type { StateMap } from '../../www/script/core/records';
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import type { Reaction } from '../gateway/reactions';
import { teaching } from '../gateway/trouble';

const receiver: Reaction = ({ value, ext = 0 }): StateMap => {
  const state = { on: 'on', off: 'off', moveUp: 'on', moveDown: 'off', dimTo: ext }[value];
  if (state === undefined) return {};
  return { state };
};

export default {
  type: 'FS20',
  devices: [{ name: 'Pump', room: 'garden', at: 'cellar', info: { data: 'switch', address: 'A1B20100' } }],
  learn: () => ({ data: 'switch' }),
  functions: {
    pairing: teaching(() => ({ address: randomHex(8) })),
  },
  // Whatever a receiver drives, the gateway knows it as one that may be dimmed.
  reaction: () => receiver,
} satisfies Family;
