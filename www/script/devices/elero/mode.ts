/** The automatic mode of Elero drives: a line that tells it, and a button that changes it. */
import { own } from '../../core/own';
import type { StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { MTextBtnView } from '../../ui/buttons';
import { el, fill } from '../../ui/dom';
import { join, text } from '../../ui/markup';

/** What each mode is called, and what a tap on the button leads to. */
type ModeWords = Readonly<Record<string, readonly [now: TextKey, next: TextKey]>>;

/** Rows know on and off only; the detail screen tells that a drive follows hand and automatic. */
export const ROW_MODES: ModeWords = { auto: ['on', 'off'], mixed: ['on', 'off'], manu: ['off', 'on'] };
export const DETAIL_MODES: ModeWords = { auto: ['on', 'off'], mixed: ['mixed', 'on'], manu: ['off', 'on'] };

/** What comes back shows a mode. The button stands in the line, unless it has a place of its own. */
export function drawMode(
  container: HTMLElement,
  words: ModeWords,
  toggle: () => void,
  place?: HTMLElement,
): (mode: StateValue) => void {
  const told = el('span', { class: 'device-row-value' });
  const line = el('div', { class: 'elero-mode' }, told);
  const button = new MTextBtnView().setCallback(toggle).render(place ?? line);
  container.append(line);
  return (mode) => {
    const [now, next] = own(words, mode) ?? [];
    fill(told, text('auto'), now ? join(': ', text(now)) : ' : - -');
    button.updateText(next ? join(text('auto'), ' ', text(next)) : text('auto'));
  };
}
