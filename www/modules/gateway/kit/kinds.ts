/**
 * What each kind of device can do. One table for each system says it in words, and everybody reads that table: rows by
 * the names of the states, the editors of scenes, tasks, rules and alarms by the descriptors, the simulated device by
 * what its commands set.
 *
 *     switch: { command: 'on>state, off>state, toggle>state=on|off', status: 'state=on|off' },
 *     blind:  { command: 'moveUp>pos=0, stop, moveDown>pos=100, moveTo:0-100%>pos', status: 'pos:0-100%' },
 *
 * A word is a name, then what it may hold, then what it sets:
 * - `mode=auto|manual` one of these values; the last one is how a new device rests
 * - `temp:-40-65/0.5°C` a range, its step and its unit; `power:W` a number with the editors' usual range
 * - `alarm(sound=off|high, seconds:1-60)` several values
 * - `wakeup_cycle "wakeup cycle"` has a name for people too
 * - `off "stop"` is named "stop", so it overtakes the device's commands that wait
 * - `stepUp~` depends on where the device is, though no state tells it: such a command is never sent twice
 * - `state=on!alarm|off` and `position:0-100%!open`: this value, or each level above 0, is an alarm or an open window.
 *   Most words say that by themselves: `meanings.ts`
 * - `>pos` sets that state to the command's value, or to its name when it has none; `>pos=0` to this one,
 *   `>state=on|off` to the next of these, `>pos+10` and `>pos-10` change it by steps. `>level=0&state=off` sets two.
 */
import type { TextKey } from '../../../script/texts/keys';
import { type Marks, marksIn, withoutMarks } from './meanings';

/** How a kind differs from others for the editors of automation. Most kinds have nothing of it. */
export interface Treatment {
  /** Texts where the usual ones don't fit: of a command or state by its name, of one value as "mode=turbo". */
  words?: Readonly<Record<string, TextKey | readonly TextKey[]>>;
  /** States that people read in another unit than gateways keep: energy in Wh, times in seconds. */
  shownIn?: Readonly<Record<string, 'kWh' | 'min'>>;
  /** Commands that only the alarm's editor offers; those of tasks and rules don't. */
  onlyForAlarm?: readonly string[];
  /** What the alarm can make itself heard with. */
  sounder?: 'siren' | 'player' | 'horn';
  /** Heating schedules can set it, though it is on the LAN. */
  followsSchedules?: boolean;
  /** Editors show its "moveTo" as how far it is closed. It is told how far it is open. */
  isShownClosed?: boolean;
}

export interface Kind extends Treatment {
  command?: string;
  status?: string;
  /** What a trigger can wait for; by default what the states tell, but no ranges where it waits for telegrams. */
  event?: string;
  /** The same for gateways that test states, where it differs. */
  ipevt?: string;
  /** Template of an alarm trigger. */
  alarm?: Record<string, unknown>;
}
export type Kinds = Record<string, Kind>;

/** `names` are separated by blanks: kinds that can do the same. */
export const alike = (names: string, kind: Kind): Kinds =>
  Object.fromEntries(names.split(' ').map((name) => [name, kind]));

export interface Descriptor {
  type: 'enum' | 'int' | 'float' | 'multi' | (string & {});
  name: string;
  ref: {
    value: string;
    ext?: unknown;
    /** A range such as "0-100" or "-40-65"; the values of one of several; the descriptors of all of them. */
    extMeta?: string | string[] | Descriptor[];
    options?: string[];
    unit?: string;
    /** Two names under which editors know the step of a slider. */
    step?: number;
    scale?: number;
  };
  marks?: Marks;
  /** A step or a toggle: sent twice, it does something else than once. */
  isRelative?: boolean;
  /** The states that the command changes. */
  sets?: readonly Change[];
}
export interface Change {
  state: string;
  /** The values to choose from in turn; none for the command's own. */
  to?: string[];
  by?: number;
}
export interface CommandStatusMap extends Treatment {
  command?: Descriptor[];
  status?: Descriptor[];
  event?: Descriptor[];
  ipevt?: Descriptor[];
  alarm?: Record<string, unknown>;
}

/** Commas within brackets belong to their word. */
const WORDS = /(?:[^,(]|\([^)]*\))+/g;
const WORD = /^([^"=:(>~]+?)(~)?\s*(?:"([^"]+)")?\s*(?:=([^>]*)|:([^>]*)|\((.*)\))?\s*(?:>(.+))?$/;
const RANGE = /^(-?[\d.]+)-(-?[\d.]+)(?:\/([\d.]+))?\s*/;

export const describe = (words = ''): Descriptor[] =>
  (words.match(WORDS) ?? []).map((word) => describeWord(word.trim()));

function describeWord(word: string): Descriptor {
  const [, value = word, mark, name = value, options, range, parts, effects] = WORD.exec(word) ?? [];
  const sets = effects?.split('&').map(changeIn);
  const marks = marksIn(options, range);
  const isRelative = !!mark || !!sets?.some(({ to = [], by }) => by !== undefined || to.length > 1);
  return {
    name,
    ...valuesOf(value, withoutMarks(options), withoutMarks(range), parts),
    ...(marks && { marks }),
    ...(sets && { sets }),
    ...(isRelative && { isRelative }),
  };
}

function valuesOf(value: string, options?: string, range?: string, parts?: string): Pick<Descriptor, 'type' | 'ref'> {
  if (options !== undefined) return { type: 'enum', ref: { value, options: options.trim().split('|') } };
  if (parts !== undefined) return { type: 'multi', ref: { value, extMeta: describe(parts).map(asPart) } };
  if (range === undefined) return { type: 'enum', ref: { value } };
  const [all = '', from, to, by] = RANGE.exec(range) ?? [];
  const unit = range.slice(all.length).trim();
  const step = by ? { step: Number(by), scale: Number(by) } : {};
  return {
    type: all.includes('.') ? 'float' : 'int',
    ref: { value, ...(all && { extMeta: `${from}-${to}` }), ...step, unit },
  };
}

/** Among several values, editors look for a list where ranges stand. */
const asPart = ({ ref: { options, ...ref }, ...part }: Descriptor): Descriptor =>
  options ? { ...part, ref: { ...ref, ext: '%e', extMeta: options } } : { ...part, ref };

function changeIn(text: string): Change {
  const [, state = text, values, by] = /^([^=+-]+)(?:=(.*)|([+-]\d+))?$/.exec(text.trim()) ?? [];
  return { state, ...(values !== undefined && { to: values.split('|') }), ...(by && { by: Number(by) }) };
}

/** The descriptors are new each time, as editors add to them. */
export function commandMapOf(kind: Kind | undefined, eventsOf = asEvents): CommandStatusMap {
  if (!kind) return {};
  const { command, event, ipevt, alarm, ...treatment } = kind;
  const status = describe(kind.status);
  return {
    ...treatment,
    command: describe(command),
    status,
    event: event === undefined ? eventsOf(status) : describe(event),
    ...(ipevt !== undefined && { ipevt: describe(ipevt) }),
    ...(alarm && { alarm: structuredClone(alarm) }),
  };
}

/** Triggers that test a state. */
export const asEvents = (status: Descriptor[]): Descriptor[] => structuredClone(status);
/** Triggers that wait for one telegram: each value is an event of its own. */
export const asTelegrams = (status: Descriptor[]): Descriptor[] =>
  status
    .flatMap(({ ref }) => (ref.options ?? []).map((value) => telegramWord(ref.value, value)))
    .map((value) => ({ type: 'enum', name: value, ref: { value } }));
/** "on" says enough; "true" may be an alarm as well as an empty battery. */
export const telegramWord = (state: string, value: unknown): string =>
  /^(true|false)$/.test(String(value)) ? `${state}=${value}` : String(value);

/** Which of the table's kinds a record is, by the fields that tell it: "a5-14-01/roto" goes before "a5-14-01". */
export function kindIn(kinds: Kinds, fields: readonly string[], info: Record<string, unknown>): string | undefined {
  const values = fields.map((field) => String(info[field] ?? ''));
  const names = values.map((_, index) => values.slice(0, values.length - index).join('/'));
  return names.find((name) => Object.hasOwn(kinds, name));
}
/** The fields that make a record one of this kind. */
export const fieldsOf = (kind: string, fields: readonly string[]): Record<string, string> =>
  Object.fromEntries(kind.split('/').map((value, index) => [fields[index], value]));

/** Words that many kinds share. */
export const onOff = (state = 'state'): string => `on>${state}, off>${state}`;
/** Lamps and sockets with the radio of a shade. */
export const shadeAsSwitch = {
  command: 'moveUp "on", moveDown "off"',
  words: { moveUp: 'on', moveDown: 'off' },
} as const satisfies Kind;
/** `up` is the position at the upper end: 0 for most, 100 where it tells how far the shade is open. */
export const upStopDownWords = (state = 'pos', up: 0 | 100 = 0): string =>
  `moveUp>${state}=${up}, stop, moveDown>${state}=${100 - up}`;
