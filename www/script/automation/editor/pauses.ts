/** Pauses that are chosen from a list: by the second up to two minutes, from then on by the minute. */
import { text } from '../../ui/markup';
import { askOne } from './ask';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const SHORT = 2 * MINUTE;

export const pauseText = (pause: number): string =>
  pause <= SHORT ? `${pause / SECOND} ${text('seconds')}` : `${pause / MINUTE} ${text('minutes')}`;

const upTo = (end: number, step: number): number[] =>
  Array.from({ length: end / step }, (_, index) => (index + 1) * step);

/** `longest` counts minutes. */
export function askPause(current: number, longest: number): Promise<number | undefined> {
  const pauses = [...upTo(SHORT, SECOND), ...upTo(longest * MINUTE, MINUTE).filter((pause) => pause > SHORT)];
  const list = pauses.map((value) => ({ value, text: pauseText(value) }));
  return askOne(list, { title: text('rules_select_break'), current });
}
