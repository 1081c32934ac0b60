/** A row whose device is driven by buttons. */
import { type ButtonLine, drawButtons } from '../buttons';
import { StateRow } from './state-row';

export abstract class ButtonRow extends StateRow {
  protected abstract readonly buttons: readonly ButtonLine[];
  /** Beside the name instead of below it. */
  protected readonly hasButtonsBeside: boolean = false;

  protected override _renderRightItem(container: HTMLElement): void {
    if (this.hasButtonsBeside) this.drawButtons(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (!this.hasButtonsBeside) this.drawButtons(container);
  }
  private drawButtons(container: HTMLElement): void {
    drawButtons(container, this.buttons, (value, ext) => this.send(value, ext));
  }
}
