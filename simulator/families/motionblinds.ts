/** The simulated motion blinds: a roller blind, and a cloth between two rails. */
import { type Family, mapOfDevice } from '../gateway/family';
import { randomHex } from '../gateway/random';
import { following, type Reaction } from '../gateway/reactions';

interface Rail {
  value: string;
  ext: number;
}

export default {
  type: ['CL', 'BL'],
  devices: [
    {
      name: 'Office roller blind',
      room: 'office',
      info: { data: 'blind', _target: 'roller', address: 'C10A2240' },
      states: { position: 60, battery: 80 },
    },
    {
      name: 'Bathroom pleated blind',
      room: 'bathroom',
      info: { data: 'top_down_bottom_up', _target: 'tdbu', address: 'C10A2251' },
      states: { top: 70, bottom: 20 },
    },
  ],
  /** The second motor of a blind is told the address of the first, and has one of its own. */
  learn: ({ address }) => (address ? { address: randomHex(8) } : {}),
  drives: ['position', 'top', 'bottom'],
  reaction(device): Reaction {
    const others = following(mapOfDevice(device));
    return (command, states) => {
      const { value, ext } = command;
      if (value !== 'position' || !Array.isArray(ext)) return others(command, states);
      return Object.fromEntries((ext as Rail[]).map((rail) => [rail.value, rail.ext]));
    };
  },
} satisfies Family;
