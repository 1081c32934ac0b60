/** The simulated RT devices: a venetian blind. Their receivers never answer. */
import { newDevice } from '../gateway/device';
import type { Family } from '../gateway/family';

export default {
  type: 'RT',
  devices: [
    {
      name: 'Kitchen blind',
      room: 'kitchen',
      info: { data: 'jalousie', _target: 'blind', vendor: 'erfal', address: '5E10B2C4' },
    },
  ],
  reaction: () => () => ({}),
  /** The app's user is asked whether he has seen it. */
  learn({ address }, gateway) {
    const device = newDevice({ type: 'RT', address: String(address), sid: '', name: 'New receiver' });
    gateway.home.journal.add({ gateway, device, what: 'moved, or went on and off, briefly' });
    return {};
  },
} satisfies Family;
