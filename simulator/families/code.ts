/** A television with its remote control. Learning one of its keys gives the key's code. */
import type { CodeEntry } from '../../www/modules/gateway/systems/code';
import type { Family } from '../gateway/family';
import type { SimulatedGateway } from '../gateway/gateway';
import { randomHex } from '../gateway/random';
import { teaching } from '../gateway/trouble';
import { remembered } from '../memory';

const keys = ['toggle', 'volume_down', 'volume_up', 'mute', 'up', 'down'];
const pictured = keys.map((key, order) => ({ key, _target: key, order, code: `26005C00${order}29514` }));
const codes = [
  ...pictured,
  { key: 'Film', _target: 'text_input', _name: 'Film', order: keys.length, code: '26005C00729514' },
];

/** The keys for whose codes tasks have asked. */
export const pressedKeys = (gateway: SimulatedGateway) =>
  remembered<Pick<CodeEntry, 'key' | 'code'>[]>(gateway, 'infrared keys', () => []);

export default {
  type: 'CODE',
  devices: [
    {
      name: 'Television',
      room: 'living',
      info: {
        subtype: 'entertainment',
        _target: 'tv',
        _template: '',
        address: 'IR:01',
        ircodes: { name: 'name', sys: 'uxa', type: 'custom', codes },
      },
    },
  ],
  functions: {
    send2: () => ({}),
    learncode: teaching(() => ({ code: randomHex(48) })),
    /** Somebody presses a key of another remote control at once. */
    learnir(gateway) {
      const keys = pressedKeys(gateway);
      const code = randomHex(16);
      keys.push({ key: `Key ${keys.length + 1}`, code });
      return { CODE: code };
    },
  },
} satisfies Family;
