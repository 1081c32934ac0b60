/** A television with its remote control. Learning one of its keys gives the key's code. */
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { teaching } from '../gateway/trouble';

const keys = ['toggle', 'volume_down', 'volume_up', 'mute', 'up', 'down'];
const pictured = keys.map((key, order) => ({ key, _target: key, order, code: `26005C00${order}29514` }));
const codes = [
  ...pictured,
  { key: 'Film', _target: 'text_input', _name: 'Film', order: keys.length, code: '26005C00729514' },
];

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
  },
} satisfies Family;
