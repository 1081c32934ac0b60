/** Simulated devices of Rehau, Roto and others: samples, and what their table of kinds can't say. */
import type { StateMap } from '../../../www/script/core/records';
import type { DeviceData } from '../../gateway/device';
import { mapOfDevice, type Sample } from '../../gateway/family';
import { following, type Reaction } from '../../gateway/reactions';

export const others: readonly Sample[] = [
  {
    name: 'Roof window',
    room: 'bedroom',
    info: { data: 'd2-06-20', address: '05A1B201', vendor: 'roto' },
    states: { functionTilt: 40, functionDuration: 900, rssiPercentage: 84, tilt_counter: 212 },
  },
  {
    name: 'Ventilation',
    room: 'bathroom',
    info: { data: 'd2-20-00', address: '05A1B202', vendor: 'rehau' },
    states: { level: 2, temperature: 8, rssiPercentage: 71, ...timeIn('operating_time', 2, 10, 5, 30) },
  },
  // The ventilation can be linked with it.
  {
    name: 'Bathroom air',
    room: 'bathroom',
    info: { data: 'a5-04-01', address: '05A1B203', vendor: 'general' },
    states: { temperature: 22, humidity: 64 },
  },
];

function timeIn(state: string, ...parts: number[]): StateMap {
  return Object.fromEntries(['y', 'd', 'h', 'm'].map((unit, index) => [`${state}_${unit}`, parts[index] ?? 0]));
}

/** A ventilation has run for no time yet, and its filter is new. */
export const restOfOthers = ({ data }: DeviceData): StateMap =>
  data === 'd2-20-00'
    ? {
        ...timeIn('operating_time'),
        ...timeIn('filter_remaining_time', 0, 180),
        filter_remaining_time: '0:180:0:0',
      }
    : {};

/** Hoppe's handle has no commands for people, but its settings do. */
const handle: Reaction = ({ value }): StateMap =>
  /^(de)?authenticate$/.test(value) ? { auth: value === 'authenticate' } : {};

/** Roto's drive keeps a programme, and tells its counters when it is asked for service. */
export function reactionOfOthers(device: DeviceData): Reaction | undefined {
  if (device.data === 'd2-06-40') return handle;
  if (device.data !== 'd2-06-20') return undefined;
  const usual = following(mapOfDevice(device));
  return (command, states) => {
    const { functionTilt: position = 0, functionDuration: remaining_time = 0 } = states;
    switch (command.value) {
      case 'setFunction': {
        const [tilt, duration] = Array.isArray(command.ext) ? (command.ext as { ext: number }[]) : [];
        return { functionTilt: tilt?.ext ?? position, functionDuration: duration?.ext ?? remaining_time };
      }
      case 'activate':
        return { function: true, position, remaining_time, locked: 0, running_state: 'stop' };
      case 'deactivate':
      case 'lock':
        return { ...usual({ value: 'lock' }, states), function: false, remaining_time: 0 };
      case 'service':
        return { rssiPercentage: 84, tilt_counter: Number(states.tilt_counter) || 1, error: 'no_error' };
      default:
        return usual(command, states);
    }
  };
}
