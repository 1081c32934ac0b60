/** How the states of a device change when it is commanded. */
import type { Change, CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import { valueIn } from '../../www/modules/gateway/wire';
import type { StateMap, StateValue } from '../../www/script/core/records';

export interface Command {
  value: string;
  ext?: StateValue;
}
export type Reaction = (command: Command, states: StateMap) => StateMap;

/** Does what the table of kinds says of each command. */
export const following =
  ({ command = [], status = [] }: CommandStatusMap): Reaction =>
  ({ value, ext }, states) => {
    const changes = command.find(({ ref }) => ref.value === value)?.sets ?? [];
    return Object.fromEntries(
      changes.map((change) => {
        const state = status.find(({ ref }) => ref.value === change.state);
        return [change.state, fitting(state, nextValue(change, states[change.state], ext ?? value))];
      }),
    );
  };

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

const switching =
  (name: string): Reaction =>
  ({ value }, states) => {
    const isOn = states[name] === 'on';
    const next = { on: true, onFor: true, off: false, toggle: !isOn }[value];
    return next === undefined ? {} : { [name]: next ? 'on' : 'off' };
  };

const shading: Reaction = ({ value, ext }, states): StateMap => {
  const known = Number(states.position) || 0;
  const next = {
    up: 0,
    moveUp: 0,
    down: 100,
    moveDown: 100,
    stepUp: known - 10,
    stepDown: known + 10,
    moveTo: ext,
    stop: known,
  }[value];
  return next === undefined ? {} : { position: Math.min(100, Math.max(0, Math.round(Number(next)))) };
};

/** A device of which only the commands are known: it reports under the names that rows commonly read. */
export const anyDevice: Reaction = (command, states) => ({
  ...switching('state')(command, states),
  ...switching('switchState')(command, states),
  ...(command.value === 'dimTo' && { level: Number(command.ext), dimmerState: Number(command.ext) }),
  ...shading(command, states),
  ...(command.value === 'tempTo' && { setpoint: Number(command.ext) }),
});
