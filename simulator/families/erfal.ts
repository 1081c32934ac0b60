/** The simulated Erfal blinds and curtains: a venetian blind, and slats on a rail that only listen. */
import type { Family } from '../gateway/family';

export default {
  type: 'ERFAL',
  devices: [
    {
      name: 'Living room blind',
      room: 'living',
      info: { data: 'venetian', _unidirectional: false, address: 'EF20B113' },
      states: { position: 40, lamella: 50 },
    },
    {
      name: 'Living room slats',
      room: 'living',
      info: { data: 'venetian', _target: 'lamella', _direction: 'ltr', _unidirectional: true, address: 'EF20B127' },
    },
  ],
  drives: ['position'],
} satisfies Family;
