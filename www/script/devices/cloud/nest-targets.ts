/** The set points of a Nest thermostat: which states hold them in each mode, and how they may be moved. */
import { own } from '../../core/own';
import { isKnown, type StateValue } from '../../core/records';

export type TargetEnd = 'low' | 'high';
export type Targets = Record<TargetEnd, number>;
type Read = (state: string) => StateValue;
type Range = [least: number, most: number];

export const MODES: readonly string[] = ['off', 'eco', 'heat', 'cool', 'heat-cool'];

/** Every temperature is told in both units. */
export const scaleOf = (read: Read): 'C' | 'F' => (read('temperature_scale') === 'F' ? 'F' : 'C');
export const inUnit = (read: Read, state: string): string => `${state}_${scaleOf(read).toLowerCase()}`;

const LIMITS: Record<'C' | 'F', Range> = { C: [9, 32], F: [50, 90] };
const STEP = 0.5;

const NAMES: Record<string, Partial<Record<TargetEnd, string>>> = {
  heat: { low: 'target_temperature' },
  cool: { low: 'target_temperature' },
  'heat-cool': { low: 'target_temperature_low', high: 'target_temperature_high' },
  eco: { low: 'eco_temperature_low', high: 'eco_temperature_high' },
};

/** All that the row of a thermostat shows. */
export const NEST_STATES: readonly string[] = [
  'online mode hvac_mode hvac_state is_locked temperature_scale humidity'.split(' '),
  ...['ambient_temperature', ...new Set(Object.values(NAMES).flatMap((names) => Object.values(names)))].map((name) => [
    `${name}_c`,
    `${name}_f`,
  ]),
].flat();

/** The state that holds this set point in the present mode; nothing where the mode has none. */
export function targetState(read: Read, side: TargetEnd): string | undefined {
  const mode = String(read('mode'));
  const name = own(NAMES, mode)?.[side];
  return name && inUnit(read, name);
}

/** A locked thermostat has a range of its own. */
export function targetRangeOf(read: Read): Range {
  const ends = ['min', 'max'].map((end) => read(inUnit(read, `locked_temp_${end}`)));
  return read('is_locked') === true && ends.every(isKnown) ? (ends.map(Number) as Range) : LIMITS[scaleOf(read)];
}

const within = ([least, most]: Range, value: number): number => Math.min(Math.max(value, least), most);

/** One tap on up or down. The two set points keep a distance, unless a limit leaves no room for it. */
export function movedTargets(read: Read, targets: Targets, side: TargetEnd, direction: 1 | -1): Targets {
  const value = targets[side] + direction * STEP;
  const isPair = read('mode') === 'heat-cool';
  const free = !isPair
    ? value
    : side === 'low'
      ? Math.min(value, targets.high - STEP)
      : Math.max(value, targets.low + STEP);
  const next = { ...targets, [side]: within(LIMITS[scaleOf(read)], free) };
  if (read('is_locked') !== true) return next;
  const range = targetRangeOf(read);
  return { low: within(range, next.low), high: within(range, next.high) };
}
