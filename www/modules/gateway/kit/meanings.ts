/**
 * What a report means to who guards the home. Tables of kinds need say nothing of it: "open" is open, and a state called
 * "smoke" tells of smoke unless it says no. Only where a kind differs, its table has marks.
 */
import { own } from '../../../script/core/own';
import type { Descriptor } from './kinds';

/** Something stands open; there is danger; somebody is there. */
export type Meaning = 'open' | 'alarm' | 'motion';
/** What each value of a state means. */
export type Marks = Record<string, Meaning>;

const WORDS: Record<Meaning, string[]> = {
  open: ['open', 'opened', 'tilted', 'partly_open', 'ventilation'],
  alarm: ['alarm', 'alert', 'emergency', 'warning', 'triggered', 'smoke', 'water', 'wet', 'moist', 'moisture'],
  motion: ['motion'],
};
const meanings = new Map(
  Object.entries(WORDS).flatMap(([meaning, words]) => words.map((word) => [word, meaning as Meaning] as const)),
);
const YES = ['true', 'on', '1'];
const NO = ['', 'false', 'off', '0', 'no', 'ok', 'no_alarm', 'dry'];
/** The handle of a closed window may stand in any position, so it never means that something is open. */
const HANDLE = 'handle';
/** The name under which the marks of a level tell what any value above 0 means. */
const ABOVE_0 = '>0';

/** Nothing for a sensor at rest, and while the value isn't known. */
export function meaningOf({ ref, marks }: Pick<Descriptor, 'ref' | 'marks'>, value: unknown): Meaning | undefined {
  const word = String(value ?? '?');
  if (word === '?' || ref.value === HANDLE) return undefined;
  if (marks) return own(marks, word) ?? (Number(word) > 0 ? marks[ABOVE_0] : undefined);
  if (NO.includes(word)) return undefined;
  return meanings.get(word) ?? meanings.get(ref.value) ?? (YES.includes(word) ? firstIn(ref.options) : undefined);
}
/** Some sensors say "on" where their table has a word: a sensor of "motion|ok" then means motion. */
const firstIn = (options: string[] = []): Meaning | undefined =>
  options.map((option) => meanings.get(option)).find((meaning) => meaning);

// Marks in the tables

/** The marks behind the values or the range of one word. */
export function marksIn(options?: string, range?: string): Marks | undefined {
  const marked = (options ?? range ?? '').split('|').map((value) => value.trim().split('!'));
  const marks = marked.flatMap(([value, mark]) => (mark ? [[range ? ABOVE_0 : value, mark]] : []));
  return marks.length ? Object.fromEntries(marks) : undefined;
}
export const withoutMarks = (values?: string): string | undefined => values?.replace(/!\w+/g, '');
