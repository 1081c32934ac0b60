/** The simulated Chromoflex controllers: a strip of three colours. */
import { CF4 } from '../../www/modules/gateway/systems/chromoflex';
import type { Family } from '../gateway/family';
import { following } from '../gateway/reactions';

/** The colour's state has two digits for each. */
const CHANNELS = ['red', 'green', 'blue', 'white'];
/** Nobody tells a controller how many of its channels are in use. */
const full = following(CF4.DM.getCommandStatusMap({ sys: 'uxa', data: '4' }));

function withChannel(colour: unknown, channel: number, percent: number): string {
  const digits = String(colour ?? '').padEnd(8, '0');
  const value = Math.round((percent / 100) * 255)
    .toString(16)
    .toUpperCase()
    .padStart(2, '0');
  return digits.slice(0, channel * 2) + value + digits.slice(channel * 2 + 2);
}

export default {
  type: ['CF3', 'CF4'],
  devices: [
    {
      name: 'Kitchen strip',
      room: 'kitchen',
      info: { data: '3', address: '08', _target: 'wheel' },
      states: { state: 'on', bri: 70, color: 'FF8A3C' },
    },
  ],
  reaction: () => (command, states) => {
    const channel = CHANNELS.indexOf(command.value);
    if (channel < 0) return full(command, states);
    return { color: withChannel(states.color, channel, Number(command.ext)) };
  },
} satisfies Family;
