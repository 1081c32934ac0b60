/** A ring around "stop" that tells what became of the last command: on its way, taken, or failed. */
import type { Scope } from '../../core/scope';
import type { ButtonLine } from '../kit/buttons';

const SHOWN = 1500;

export class OutcomeRing {
  private button?: Element;
  private end?: () => void;

  constructor(private readonly scope: Scope) {}

  /** Around the "stop" among the buttons that were drawn last. */
  surround(container: HTMLElement, lines: readonly ButtonLine[]): void {
    const place = lines.findIndex(([, command]) => command === 'stop');
    if (place < 0) return;
    this.button = container.children[container.children.length - lines.length + place];
    this.button?.classList.add('elero-outcome');
  }
  show(outcome: 'sent' | 'taken' | 'failed'): void {
    this.end?.();
    this.button?.setAttribute('data-outcome', outcome);
    if (outcome !== 'sent') this.end = this.scope.after(SHOWN, () => this.button?.removeAttribute('data-outcome'));
  }
}
