/** A row whose value the gateway gets as soon as it is chosen. What the gateway refuses goes back to what it was. */
import { el, fill } from '../../ui/dom';

interface SentOptions<V> {
  value: V;
  draw(value: V, choose: (chosen: V) => void): HTMLElement;
  /** Whether the gateway has taken it. By then `value` of the row is the new one. */
  send(value: V): Promise<boolean>;
}

export class SentRow<V> {
  readonly element = el('div', { class: 'sent-row' });
  value: V;

  constructor(private readonly options: SentOptions<V>) {
    this.value = options.value;
    this.show(this.value);
  }

  private show(value: V): void {
    this.value = value;
    fill(
      this.element,
      this.options.draw(value, (chosen) => void this.choose(chosen)),
    );
  }

  async choose(chosen: V): Promise<void> {
    const former = this.value;
    this.value = chosen;
    this.element.inert = true;
    const isTaken = await this.options.send(chosen);
    this.element.inert = false;
    this.show(isTaken ? chosen : former);
  }
}
