/** Pulling a list down at its upper end refreshes it. */
import { XC } from '../../core/host';
import type { Scope } from '../../core/scope';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { pointOf, type TouchPoint } from '../../ui/touch';

/** How far the list has to come down, and how far it can, in pixels; it follows the finger at half its way. */
const READY = 56;
const FARTHEST = 96;
/** The answer may come at once: the user should see that something was done. */
const SHOWN = 600;

/** `list` scrolls, and its first child makes room for the message. */
export function pullToRefresh(list: HTMLElement, scope: Scope, refresh: () => void): void {
  const icon = el('img', { src: MUI.icon('icons/refresh.png'), alt: '' });
  const message = el('span');
  const bar = el('div', { class: 'pull-bar', role: 'status' }, el('div', null, icon, message));
  list.prepend(bar);
  let start: TouchPoint | undefined;
  let height = 0;

  const pull = (to: number): void => {
    height = to;
    bar.style.height = to ? `${to}px` : '';
  };
  const say = (key: TextKey): void => fill(message, text(key));
  const release = (): void => {
    start = undefined;
    bar.classList.remove('pulled');
  };

  const begin = (event: Event): void => {
    if (list.scrollTop <= 0) start = pointOf(event);
  };
  // Before the sliders in the list, which keep the start of a touch to themselves until it is clear what it means.
  list.addEventListener(XC.START_EVT, begin, { capture: true, passive: true, signal: scope.signal });
  scope.listen(list, XC.MOVE_EVT, (event) => {
    const point = pointOf(event);
    if (!start || !point) return;
    const down = point.pageY - start.pageY;
    // A finger that moves sideways first wants something else, such as the next tab or a slider.
    if (!height && (down <= 0 || Math.abs(point.pageX - start.pageX) > down)) return release();
    bar.classList.add('pulled');
    pull(Math.min(Math.max(down / 2, 0), FARTHEST));
    icon.style.transform = `rotate(${height * 4}deg)`;
    say(height >= READY ? 'refresh_release' : 'refresh_pull');
  });
  scope.listen(list, XC.END_EVT, () => {
    release();
    if (!height) return;
    if (height < READY) return pull(0);
    say('refreshing');
    icon.style.transform = '';
    icon.classList.add('spin');
    pull(READY);
    refresh();
    scope.after(SHOWN, () => {
      icon.classList.remove('spin');
      pull(0);
    });
  });
  scope.listen(list, 'touchcancel', () => {
    release();
    pull(0);
  });
}
