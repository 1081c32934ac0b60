/** Seconds that run down, with a ring around their number. The phone stays awake meanwhile. */

import { keepAwake } from '../../../core/keep-awake';
import { View } from '../../../core/view';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';

const SECOND = 1000;

export class Countdown extends View {
  private readonly ring = el('strong', { class: 'countdown', role: 'timer' });

  /** `ended` is told by how many seconds it comes late: a phone that slept all the same counts no seconds. */
  constructor(
    private readonly seconds: number,
    private readonly total: number,
    private readonly ended: (late: number) => void,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    this.scope.onEnd(keepAwake());
    let last = Date.now();
    let passed = 0;
    const tick = (): void => {
      const now = Date.now();
      // Somebody may set the clock back.
      passed += now < last ? SECOND : now - last;
      last = now;
      const left = Math.round(this.seconds - passed / SECOND);
      this.draw(Math.max(left, 0));
      if (left > 0) return;
      this.scope.end();
      this.ended(-left);
    };
    this.draw(this.seconds);
    this.scope.every(SECOND, tick);
    container.append(this.ring);
  }

  private draw(left: number): void {
    this.ring.textContent = String(left);
    this.ring.ariaLabel = `${text('alarmactivein')} ${left}`;
    this.ring.style.setProperty('--passed', String(1 - left / this.total));
  }
}
