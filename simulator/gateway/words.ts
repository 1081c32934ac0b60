/** Links, schedules and groups have words of their own for what each kind of device calls otherwise. */
import type { Descriptor } from '../../www/modules/gateway/kit/kinds';
import { CODES } from '../../www/modules/gateway/wire';
import { own } from '../../www/script/core/own';
import type { StateMap } from '../../www/script/core/records';
import type { SimulatedDevice } from './device';
import { mapOfDevice } from './family';
import type { Command } from './reactions';
import { fail } from './refusal';

/** Receivers that learned from one remote control share its address, and each hears its own codes. */
export const listener = (named: readonly SimulatedDevice[], command: string): SimulatedDevice | undefined =>
  (named.length > 1 &&
    named.find(({ about }) => mapOfDevice(about).command?.some(({ ref }) => ref.value === command))) ||
  named[0];

type Known = readonly Descriptor[];
/** Nothing when the device has no such command. */
type Translation = (known: Known, command: Command, states: StateMap) => Command | undefined;

const targetOf = ({ sets = [] }: Descriptor): string => sets[0]?.to?.[0] ?? '';
const stateOf = ({ sets = [] }: Descriptor): string => sets[0]?.state ?? '';

/** By the command or the name that people know it by. For some devices "up" is a step, and not the whole way. */
function named(known: Known, ...names: string[]): Descriptor | undefined {
  const isCalled = ({ name, ref }: Descriptor, wanted: string): boolean =>
    [name, ref.value].some((one) => one.toLowerCase() === wanted);
  return names.flatMap((name) => known.filter((each) => !each.isRelative && isCalled(each, name)))[0];
}
const called =
  (...names: string[]): Translation =>
  (known, { ext }) => {
    const found = named(known, ...names);
    return found && { value: found.ref.value, ext };
  };

const UP = ['up', 'moveup', 'fullup', 'moveup3s'];
const DOWN = ['down', 'movedown', 'fulldown', 'movedown3s'];

const percentOf = (known: Known, value: string): Descriptor | undefined => {
  const levels = known.filter(({ ref }) => ref.unit === '%');
  return levels.find(({ ref }) => ref.value === value) ?? levels[0];
};
/** Groups say how far a shade is closed, and many drives want to know how far it is open. */
const level =
  (wanted: (command: Command, now: number) => number): Translation =>
  (known, command, states) => {
    const found = percentOf(known, command.value);
    if (!found) return undefined;
    const up = named(known, ...UP)?.sets?.find(({ state }) => state === stateOf(found));
    const percent = wanted(command, Number(states[stateOf(found)]));
    return { value: found.ref.value, ext: up?.to?.[0] === '100' ? 100 - percent : percent };
  };

/** Some say "stop" for "off", and others have one button for both. */
const turned =
  (to: 'on' | 'off'): Translation =>
  (known, _command, states) => {
    const found = known.find((each) => !each.isRelative && targetOf(each) === to);
    const toggle = known.find(({ ref }) => ref.value === 'toggle');
    if (found) return { value: found.ref.value };
    return toggle && { value: states[stateOf(toggle)] === to ? '' : 'toggle' };
  };

/** The device has a command of this very name. */
const said: Translation = (known, command) =>
  known.some(({ ref }) => ref.value === command.value) ? command : undefined;
/** Whoever can't be dimmed is at least on or off. */
const lit: Translation = (known, { ext }, states) => translate(known, { value: Number(ext) ? 'on' : 'off' }, states);

/** What each common word may come to, the best first. All others are said as they are. */
const WORDS: Record<string, readonly Translation[]> = {
  on: [called('on'), turned('on'), level(() => 100)],
  off: [called('off'), turned('off'), level(() => 0)],
  toggle: [said, level((_command, now) => (now ? 0 : 100))],
  up: [called(...UP, 'on'), level(() => 0)],
  down: [called(...DOWN, 'off'), level(() => 100)],
  position: [level(({ ext }) => Number(ext))],
  brightness: [level(({ ext }) => Number(ext)), lit],
  temperature: [
    (known, { ext }) => {
      const found = known.find(({ ref }) => ref.unit === '°C');
      return found && { value: found.ref.value, ext };
    },
  ],
};

function translate(known: Known, command: Command, states: StateMap): Command | undefined {
  const ways = own(WORDS, command.value) ?? [said];
  for (const way of ways) {
    const found = way(known, command, states);
    if (found) return found;
  }
  return undefined;
}

export function inOwnWords({ about, states }: SimulatedDevice, command: Command): Command {
  const known = mapOfDevice(about).command ?? [];
  // The keys of a remote control have the names of these words.
  if (!known.length || about.type === 'CODE') return command;
  return translate(known, command, states) ?? fail(CODES.invalid, `the device knows no “${command.value}”`);
}
