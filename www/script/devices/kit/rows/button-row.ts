/** A row whose device is driven by buttons. */
import type { ButtonLine } from '../buttons';
import { ControlRow } from './control-row';

export abstract class ButtonRow extends ControlRow {
  protected abstract readonly buttons: readonly ButtonLine[];
  /** Beside the name instead of below it. */
  protected readonly hasButtonsBeside: boolean = false;

  protected override _renderRightItem(container: HTMLElement): void {
    if (this.hasButtonsBeside) this.addButtons(container, this.buttons);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (!this.hasButtonsBeside) this.addButtons(container, this.buttons);
  }
}
