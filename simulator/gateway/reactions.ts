/** How the states of a device change when it is commanded. */
import { statesAfter } from '../../www/modules/gateway/kit/effects';
import type { CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import type { StateMap, StateValue } from '../../www/script/core/records';

export interface Command {
  value: string;
  ext?: StateValue;
}
export type Reaction = (command: Command, states: StateMap) => StateMap;

/** Does what the table of kinds says of each command. */
export const following =
  (map: CommandStatusMap): Reaction =>
  (command, states) => {
    const next = statesAfter(map, command, (state) => states[state]);
    return { ...next, ...drawn(map.status ?? [], next, states) };
  };

/** What runs through a socket that measures it: something once it is on, and nothing while it is off. */
const LOAD: Record<string, number> = { W: 60, mA: 260 };
function drawn(status: readonly Descriptor[], next: StateMap, states: StateMap): StateMap {
  const [, turned] =
    Object.entries(next).find(([name, to]) => /^(on|off)$/.test(String(to)) && states[name] !== to) ?? [];
  const meters = turned === undefined ? [] : status.filter(({ ref }) => ref.unit && ref.unit in LOAD);
  return Object.fromEntries(meters.map(({ ref }) => [ref.value, turned === 'on' ? LOAD[ref.unit!]! : 0]));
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
