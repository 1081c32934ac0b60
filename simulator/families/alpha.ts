/** The simulated Alpha 2 heating hub with two zones, which older phones also drive themselves. */
import type { StateMap } from '../../www/script/core/records';
import type { Family } from '../gateway/family';
import { addToLan, inTheirTime, warming } from '../lan';

const ID = 'EZR01A2B3C';
const PROGRAM = /^(we|w)_p([0-3])$/;

/** Temperatures in fifths of a degree, and a state for each program. */
const newZone = (): StateMap => ({ target_temp: 105, actual_temp: 20.4, mode: 'auto', prog_week_0: 'active' });

/**
 * A number sets the target temperature, "w_p" or "we_p" with a digit from 0 to 3 picks a program,
 * and any other text becomes the mode. A number never matches the pattern, so it can't be taken
 * for a program.
 */
function tell(zone: StateMap, command: string | number): void {
  const [, days, number] = PROGRAM.exec(String(command)) ?? [];
  if (typeof command === 'number') zone.target_temp = command;
  else if (!days) zone.mode = command;
  else {
    const name = days === 'w' ? 'prog_week' : 'prog_weekend';
    // One program is active for each kind of days: "we_p2" makes prog_weekend_2 "active" and
    // empties the other three, while the prog_week states stay as they are.
    for (const program of [0, 1, 2, 3]) zone[`${name}_${program}`] = String(program) === number ? 'active' : '';
  }
}

export default {
  type: 'alpha',
  reaction: (device) => inTheirTime(device, warming),
  furnish(home) {
    const zones = home.keep<Record<string, StateMap>>('alpha', {});
    const zoneAt = (address: string): StateMap => {
      // A zone comes into being when its address is first asked for or commanded. Later calls must
      // get the same object, because `tell` changes it in place.
      zones[address] ??= newZone();
      return zones[address];
    };
    addToLan(home, 'alpha', {
      name: 'Alpha 2 heating',
      ip: '10.23.42.40',
      operations: {
        devices: () => [
          { dpt: 'DEVICE', name: 'Alpha 2', address: ID, number: 0 },
          { dpt: 'HEATAREA', name: 'Hall', address: ID, number: 1 },
          { dpt: 'HEATAREA', name: 'Guest room', address: ID, number: 2 },
        ],
        states: (address: string) => zoneAt(address),
        command: (address: string, command: string | number) => tell(zoneAt(address), command),
      },
    });
  },
} satisfies Family;
