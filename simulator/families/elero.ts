/** The simulated Elero drives: a shutter with silent travel, an awning, a patio heater; and their programming. */
import { CODES, encodeStates } from '../../www/modules/gateway/wire';
import { newDevice } from '../gateway/device';
import type { Family, Run } from '../gateway/family';
import type { SimulatedGateway } from '../gateway/gateway';
import { randomHex } from '../gateway/random';
import { fail, pause } from '../gateway/refusal';
import { meetTrouble } from '../gateway/trouble';

/** The channel whose drives are being programmed. */
const programming = new WeakMap<SimulatedGateway, string>();
const atChannel = ({ devices }: SimulatedGateway, address: unknown) =>
  devices.findIndex(({ about }) => about.type === 'ER' && about.address === address);

/**
 * The drive moves up and down by itself, and the user confirms one of its moves. What it drives, gateways never hear: it
 * becomes what the app's user calls it.
 */
const confirm: Run = (gateway) => {
  const address = programming.get(gateway) ?? fail(CODES.invalid, 'no programming');
  if (atChannel(gateway, address) < 0)
    gateway.devices.push(newDevice({ type: 'ER', address, sid: `E${address}`, data: 'shutter' }));
  return { receivers: 1 };
};

export default {
  type: 'ER',
  devices: [
    {
      name: 'Bathroom shutter',
      room: 'bathroom',
      info: { data: 'shutter', address: '01', _subtype: 'silentShutter' },
      states: { pos: 40, mode: 'auto' },
    },
    { name: 'Awning', room: 'garden', info: { data: 'awning', address: '02' }, states: { pos: 0 } },
    { name: 'Patio heater', room: 'garden', info: { data: 'heater', address: '03' } },
  ],
  drives: ['pos'],
  /** How many drives are bound to the channel stands before its states. */
  encode: (states) => `rx:01;${encodeStates(states)}`,
  functions: {
    startlearner: async (gateway, { address }) => {
      if (programming.has(gateway)) fail(CODES.learning, 'learning process running');
      await pause(gateway.home.patience / 4);
      meetTrouble(gateway, { type: 'ER' });
      programming.set(gateway, String(address));
      return { data: ['01'] };
    },
    learnerup: confirm,
    learnerstop: confirm,
    learnerdown: confirm,
    stoplearner: (gateway) => {
      programming.delete(gateway);
      return {};
    },
    delersensor: (gateway, { address }) => {
      const index = atChannel(gateway, address);
      if (index < 0) fail('010000', 'channel is empty');
      gateway.devices.splice(index, 1);
      return {};
    },
  },
  /** The gateway upstairs has no Elero radio yet: it gets its identities when the first drive is taught in. */
  furnish({ gateways }) {
    for (const [name, { radios }] of Object.entries(gateways)) {
      if (name !== 'upstairs') radios.ER = { ADR: randomHex(24) };
    }
  },
} satisfies Family;
