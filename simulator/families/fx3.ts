/** The simulated FX3 receivers: a lamp, and the remote control whose keys a gateway learns. */
import { newDevice } from '../gateway/device';
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { teaching } from '../gateway/trouble';

/**
 * Both keys share address and layer with each other and differ only in `code`: "1" belongs to on,
 * "0" to off. The address is also that of the hall lamp below.
 */
const codes = [
  { key: 'on', address: 'F3A1C700', layer: '01', code: '1' },
  { key: 'off', address: 'F3A1C700', layer: '01', code: '0' },
];

export default {
  type: 'FX3',
  devices: [
    {
      name: 'Hall lamp',
      room: 'living',
      info: { data: 'switch', address: 'F3A1C700', functions: { sys: 'uxa', type: 'FX3', codes } },
    },
  ],
  functions: {
    learnfx3: teaching((gateway) => {
      // Drawn once because the new device and the answer must carry the same address. Layer and
      // code are drawn only for the answer and aren't kept on the device.
      const address = randomHex(8);
      gateway.devices.push(newDevice({ type: 'FX3', address, sid: gateway.nextSid() }));
      return { address, layer: randomHex(2), code: randomHex(2) };
    }),
  },
} satisfies Family;
