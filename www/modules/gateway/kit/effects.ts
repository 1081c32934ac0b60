/** What a command makes of a device's states, by the table of its kind. Simulated gateways and the demo go by it. */
import type { StateMap, StateValue } from '../../../script/core/records';
import { valueIn } from '../wire';
import type { Change, CommandStatusMap, Descriptor } from './kinds';

interface Order {
  value: string;
  ext?: unknown;
}

export function statesAfter(
  { command = [], status = [] }: CommandStatusMap,
  { value, ext }: Order,
  known: (state: string) => StateValue | undefined,
): StateMap {
  const changes = command.find(({ ref }) => ref.value === value)?.sets ?? [];
  return Object.fromEntries(
    changes.map((change) => {
      const state = status.find(({ ref }) => ref.value === change.state);
      return [change.state, fitting(state, nextValue(change, known(change.state), (ext ?? value) as StateValue))];
    }),
  );
}

function nextValue({ to, by }: Change, known: StateValue | undefined, given: StateValue): StateValue {
  if (by !== undefined) return (Number(known) || 0) + by;
  return to ? valueIn(to[(to.indexOf(String(known)) + 1) % to.length]!) : given;
}

/** Within the state's range; a level also says whether the device is on. */
export function fitting(state: Descriptor | undefined, value: StateValue): StateValue {
  const { options, extMeta } = state?.ref ?? {};
  const number = Number(value);
  if (options?.includes('on') && !options.includes(String(value)) && !Number.isNaN(number))
    return number ? 'on' : 'off';
  const [, from, to] = /^(-?[\d.]+)-(-?[\d.]+)$/.exec(String(extMeta ?? '')) ?? [];
  return from === undefined || Number.isNaN(number) ? value : Math.min(Math.max(number, Number(from)), Number(to));
}
