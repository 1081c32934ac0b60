/** How Eltako's devices are taught in step by step: what each "Continue" asks of the gateway, for each family of models. */
import { spread } from '../../choice';

/** What "Continue" does. The steps of an address have a field for it. */
export type Action =
  /** Asks nothing; what the gateway has told so far goes on. */
  | 'next'
  /** The same, for an entry that has to have an address by now. */
  | 'take'
  /** Teaches the gateway into the actuator; and then its mode of operation, if the user wants that. */
  | 'teachin'
  | 'mode'
  /** Waits for the device's telegram. */
  | 'learn'
  /** Teaches in at the typed address: an actuator, or a sensor. */
  | 'address'
  | 'sensor'
  /** Makes the senders for the channels of a relay, here or at a typed address, and teaches them in. */
  | 'senders'
  | 'senders at'
  | 'sender 1'
  | 'sender 2'
  /** Channels that are devices of their own: both at once, or the first one, here or at its address. */
  | 'both'
  | 'first'
  | 'first at';

/** The number of the instruction, and what follows it; or the questions which of a device's meters it is. */
export type Move = `${number} ${Action}` | 'meter';

export const readMove = (move: Exclude<Move, 'meter'>): [number, Action] => {
  const [number = '', ...action] = move.split(' ');
  return [Number(number), action.join(' ') as Action];
};

interface Flow {
  moves: readonly Move[];
  /** Where the user types the device's address instead. */
  typed?: readonly Move[];
}

const actuator: Flow = { moves: ['0 next', '1 teachin', '2 learn'], typed: ['1 address', '2 next'] };
const relayAt: Flow['typed'] = ['0 senders at', '1 sender 1', '2 sender 2', '3 next'];

/** By model, kind or series; the first of them that is found here holds. */
const FLOWS = spread<Flow>({
  'FTN61NP-230V': { moves: [...actuator.moves, '3 next'], typed: ['1 address', '2 next', '3 next'] },
  'FSR61VA-10A': { ...actuator, typed: ['1 address'] },
  FDG71: actuator,
  'PL-SAM2L': {
    moves: ['0 senders', '1 first', '2 sender 2', '3 take'],
    typed: ['4 next', '1 first at', '5 next', '2 address', '3 next'],
  },
  F3Z14D: {
    moves: ['0 next', 'meter', '1 learn', '2 next'],
    typed: ['meter', '1 sensor', '2 next'],
  },
  'FSS12-12V FWZ12-65A eltako_weather': { moves: ['0 learn'], typed: ['0 sensor'] },
  eltako_fabh130: { moves: ['0 learn'] },
  'FWZ14-65A eltako_powermeter eltako_dsz14drsz eltako_fsdg14': { moves: ['0 next', '1 learn'], typed: ['1 sensor'] },
  eltako_relay2: { moves: ['0 senders', '1 sender 1', '2 sender 2', '3 learn'], typed: relayAt },
  eltako_fms61: { moves: ['0 next', '1 both', '2 teachin'], typed: relayAt },
  'eltako_fms14_v2 pl': { ...actuator, moves: ['0 next', '1 teachin', '2 take'] },
  'eltako_rgbw eltako_wwkw eltako_ww eltako_kw': { moves: ['0 teachin', '1 take'], typed: ['0 address', '1 next'] },
  '71': { moves: ['0 teachin', '1 learn'], typed: ['0 address', '1 next'] },
  'eltako_futh eltako_futh_old': { moves: ['0 next', '1 address'] },
  eltako_ftaf: { moves: ['0 address'] },

  eltako_fgtz: { moves: actuator.moves, typed: ['1 address', '2 learn'] },
  'eltako_fhk eltako_fhk_old': {
    moves: ['0 next', '1 teachin', '2 mode', '3 learn'],
    typed: ['1 address', '3 next'],
  },
  eltako_frgbw14: { ...actuator, typed: ['1 address'] },
  eltako_fsr14m: { ...actuator, typed: ['1 address'] },
  eltako_fb55b_v2: { moves: ['0 learn'] },
  eltako_fassa: { moves: ['0 teachin', '1 next'] },
  ot_rtronic_rt_b: { moves: ['0 next', '1 next', '2 next', '3 next', '4 next', '5 next', '6 learn'] },
});
/** The K2+ only takes addresses. */
const K2PLUS: Flow = { moves: ['0 address', '1 next'] };

export function flowOf(isK2Plus: boolean, ...names: (string | undefined)[]): Flow {
  const known = names.find((name) => name && FLOWS.has(name));
  return isK2Plus ? K2PLUS : (known && FLOWS.get(known)) || actuator;
}
