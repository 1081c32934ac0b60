/** The simulated Siegenia devices: a sliding door with two wings, and a fan. */
import type { StateMap, StateValue } from '../../www/script/core/records';
import type { Family } from '../gateway/family';
import type { Command } from '../gateway/reactions';
import { driving, inTheirTime } from '../lan';

/** A command may be for one wing alone; without that both move. */
function wingsOf(next: StateMap, { ext }: Command): StateMap {
  const { state, ...others } = next;
  // A command without an ext gives an empty object here, so wing is undefined and nothing throws.
  const { wing } = Object(ext) as { wing?: number };
  if (state === undefined) return next;
  // With wing 1, { state: 'open' } becomes { wing1: 'open' } and says nothing of the door as a
  // whole; with no wing it becomes state, wing1 and wing2, all 'open'.
  return wing ? { ...others, [`wing${wing}`]: state } : { ...next, wing1: state, wing2: state };
}
const partly = (next: StateMap): StateMap =>
  Object.fromEntries(Object.entries(next).map(([name, value]): [string, StateValue] => [name, onTheWay(name, value)]));
/**
 * A lock has no halfway, so it shows its new value at once.
 */
const onTheWay = (name: string, value: StateValue): StateValue => (name === 'locked' ? value : 'partly_open');

export default {
  type: 'siegenia',
  devices: [
    {
      name: 'Terrace door',
      room: 'living',
      info: {
        mod: 'siegenia',
        type: 'door',
        subtype: 'axxentHSA2',
        id: '501',
        common_type: 'dev',
        address: '10.23.42.51',
      },
    },
  ],
  reaction(device) {
    const { subtype = '' } = device;
    if (subtype === 'axxentHSA2')
      return inTheirTime(device, (next, command) => {
        // The wings are told apart first, so that now and later speak of the same states.
        const later = wingsOf(next, command);
        return { now: partly(later), later };
      });
    return subtype.startsWith('axxent') ? inTheirTime(device, driving) : undefined;
  },
} satisfies Family;
