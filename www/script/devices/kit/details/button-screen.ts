/** A detail screen with a picture of the device over one or two rows of buttons. */
import { el } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { MDetailView } from '../../details/detail';
import { type ButtonLine, drawButtons } from '../buttons';
import type { Look } from '../looks';

export abstract class ButtonScreen extends MDetailView {
  protected abstract readonly commands: readonly ButtonLine[];
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];
  /** In place of the picture that all shades share. */
  protected readonly look?: Look;

  protected override renderPlaceholder(): void {
    if (!this.look) return super.renderPlaceholder();
    const { info } = this._device;
    const path = this.look.picture(info, ...this.look.states.map((state) => this._states.get(state)));
    this.root.append(el('img', { class: 'device-picture', src: MUI.icon(path), alt: '' }));
  }
  protected override renderControlButtons(): void {
    drawButtons(this.buttons, this.commands, (value, ext) => this.send(value, ext));
  }
  protected override renderSubControlButtons(): void {
    drawButtons(this.subButtons, this.steps, (value, ext) => this.send(value, ext));
  }
}
