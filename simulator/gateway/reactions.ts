/** How the states of a device change when it is commanded. */
import type { StateMap, StateValue } from '../../www/script/core/records';

export interface Command {
  value: string;
  ext?: StateValue;
}
export type Reaction = (command: Command, states: StateMap) => StateMap;

const limited = (value: number): number => Math.min(100, Math.max(0, Math.round(value)));

export const sensor: Reaction = () => ({});

export const switching =
  (name = 'state'): Reaction =>
  ({ value }, states) => {
    const isOn = states[name] === 'on';
    const next = { on: true, onFor: true, off: false, toggle: !isOn }[value];
    return next === undefined ? {} : { [name]: next ? 'on' : 'off' };
  };

/** `state` is the name of the on and off state of a dimmer that has one besides its level. */
export const dimming =
  (level = 'level', state?: string): Reaction =>
  ({ value, ext }, states) => {
    const known = Number(states[level]) || 0;
    const next = { on: known || 100, restore: known || 100, off: 0, toggle: known ? 0 : 100, dimTo: ext, onTo: ext }[
      value
    ];
    if (next === undefined) return {};
    const reached = limited(Number(next));
    return { [level]: reached, ...(state && { [state]: reached ? 'on' : 'off' }) };
  };

/** `up` is the position at the upper end: 0 for most, 100 where the position tells how far it is open. */
export const shading =
  (name = 'position', up: 0 | 100 = 0): Reaction =>
  ({ value, ext }, states) => {
    const known = Number(states[name]) || 0;
    const step = up ? 10 : -10;
    const next = {
      up,
      moveUp: up,
      down: 100 - up,
      moveDown: 100 - up,
      stepUp: known + step,
      stepDown: known - step,
      moveTo: ext,
      stop: known,
    }[value];
    return next === undefined ? {} : { [name]: limited(Number(next)) };
  };

export const heating =
  (target = 'state'): Reaction =>
  ({ value, ext }): StateMap => {
    if (value === 'tempTo') return { [target]: Number(ext) };
    const mode = { manu: 'manu', setManu: 'manu', auto: 'auto', setAuto: 'auto' }[value];
    if (mode) return { mode, boost: false };
    if (value === 'boostOn' || value === 'setBoost') return { mode: 'boost', boost: true };
    return value === 'boostOff' ? { boost: false } : {};
  };

/** A device of which only the commands are known: it reports under the names that rows commonly read. */
export const anyDevice: Reaction = (command, states) => ({
  ...switching()(command, states),
  ...switching('switchState')(command, states),
  ...(command.value === 'dimTo' && { level: Number(command.ext), dimmerState: Number(command.ext) }),
  ...shading()(command, states),
  ...(command.value === 'tempTo' && { setpoint: Number(command.ext) }),
});
