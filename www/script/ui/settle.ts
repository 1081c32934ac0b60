/**
 * What has just appeared takes no input yet: the second tap of a double tap would hit a button that nobody has seen.
 * Whatever opens, closes or replaces a screen says so here, and for a moment a clear shield catches all fingers. Two
 * quick taps on one control stay two taps, since nothing opens between them.
 */
import { el } from './dom';
import { readStep } from './focus';

/** In milliseconds; a double tap is quicker. */
const SETTLING = 300;

const shield = el('div', { class: 'settling', 'aria-hidden': 'true' });
let timer: ReturnType<typeof setTimeout> | undefined;

/** With the new step where that has taken the place of another one. */
export function settle(step?: HTMLElement): void {
  document.body.append(shield);
  // The second press of a mouse's double click may come later: the desktop shell sees to that.
  window.dispatchEvent(new Event('settle'));
  clearTimeout(timer);
  // The time counts from when the new screen is built, which takes a slow phone longer than a double tap.
  timer = setTimeout(() => {
    timer = setTimeout(() => shield.remove(), SETTLING);
  });
  // The mouse events that browsers send after a tap would take the focus away.
  if (step) setTimeout(() => readStep(step), SETTLING);
}
