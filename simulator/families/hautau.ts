/** The simulated Hautau hub with a window drive, a sensor, a fan and two sliding doors on its bus. */
import type { Family } from '../gateway/family';
import { addToLan, driving, inTheirTime } from '../lan';

const BUS = [
  { address: 0, type: 0, SoftwareVersion: '1.4' },
  { address: 1, type: 1, SoftwareVersion: '1.1' },
  { address: 14, type: 105, SoftwareVersion: '2.0' },
  { address: 20, type: 103, SoftwareVersion: '1.7' },
  { address: 21, type: 103, SoftwareVersion: '2.3' },
];

/** These tell no position, only where they are. */
const DRIVES = ['general', 'drive', 'ska20cd', 'hscd'];

export default {
  type: 'hautau',
  drives: ['position'],
  reaction: (device) => (DRIVES.includes(device.subtype ?? '') ? inTheirTime(device, driving) : undefined),
  furnish: (home) =>
    addToLan(home, 'hautau', {
      name: 'Hautau hub',
      ip: '10.23.42.42',
      about: {},
      operations: {
        devices: ({ start = 0, end = 255, custom }: { start?: number; end?: number; custom?: number[] }) =>
          BUS.filter(({ address }) => (custom ? custom.includes(address) : address >= start && address <= end)),
      },
    }),
} satisfies Family;
