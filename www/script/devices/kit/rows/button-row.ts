/** A row whose device is driven by buttons. */
import type { ButtonLine } from '../buttons';
import { ControlRow } from './control-row';

export abstract class ButtonRow extends ControlRow {
  protected abstract readonly buttons: readonly ButtonLine[];
  /** Beside the name instead of below it. */
  protected readonly hasButtonsBeside: boolean = false;
  private drawn: { lines: readonly ButtonLine[]; container: HTMLElement; elements: Element[] } | null = null;

  protected override _renderRightItem(container: HTMLElement): void {
    if (this.hasButtonsBeside) this.drawButtons(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (!this.hasButtonsBeside) this.drawButtons(container);
  }
  private drawButtons(container: HTMLElement): void {
    const { buttons: lines } = this;
    const others = container.children.length;
    this.addButtons(container, lines);
    this.drawn = { lines, container, elements: [...container.children].slice(others) };
  }

  /** In its settings a shutter may have become a blind, which moves by other commands. */
  protected override _onEdit(): void {
    super._onEdit();
    const { drawn } = this;
    if (!drawn || drawn.lines === this.buttons) return;
    for (const element of drawn.elements) element.remove();
    this.drawButtons(drawn.container);
  }
}
