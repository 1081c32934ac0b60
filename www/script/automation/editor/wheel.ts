/** One place of a time or date: an arrow up, the value, an arrow down. A finger that stays on an arrow goes on. */
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';

const HELD = 450;
const REPEAT = 90;

export class MTaskDigitElement {
  private readonly value = el('output', { class: 'wheel-value' });
  readonly element: HTMLElement;

  constructor(name: string, turn: (by: 1 | -1) => void) {
    this.element = el('div', { class: 'wheel' }, arrow(name, 1, turn), this.value, arrow(name, -1, turn));
  }
  setValue(value: string): void {
    this.value.textContent = value;
  }
}

function arrow(name: string, by: 1 | -1, turn: (by: 1 | -1) => void): HTMLElement {
  const isUp = by > 0;
  const label = `${name} ${text(isUp ? 'move_up' : 'move_down')}`;
  const button = el(
    'div',
    { class: 'wheel-arrow', 'aria-label': label },
    picture(`taskmanager/${isUp ? 'up' : 'down'}.png`),
  );
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasRun = false;
  const stop = (): void => clearTimeout(timer);
  const goOn = (): void => {
    // The dialog may go while a finger is down.
    if (!button.isConnected) return;
    hasRun = true;
    turn(by);
    timer = setTimeout(goOn, REPEAT);
  };
  const start = (): void => {
    stop();
    hasRun = false;
    timer = setTimeout(goOn, HELD);
  };
  const end = (): void => {
    stop();
    if (!hasRun) turn(by);
    hasRun = false;
  };
  return tap(button, end, { onStart: start, onCancel: stop, noDoubleTap: false });
}
