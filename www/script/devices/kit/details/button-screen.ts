/** A detail screen with a picture of the device over one or two rows of buttons. */
import { el } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { MDetailView } from '../../details/detail';
import { type ButtonLine, drawButtons } from '../buttons';
import { type Look, lookPicture } from '../looks';

export abstract class ButtonScreen extends MDetailView {
  protected abstract readonly commands: readonly ButtonLine[];
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];
  /** In place of the picture that all shades share. */
  protected readonly look?: Look;

  override render(root: HTMLElement): void {
    super.render(root);
    this._registerForStateUpdates();
    if (this.look?.states.length) this.fetchStates(root);
  }
  protected override renderPlaceholder(): void {
    const { look } = this;
    if (!look) return super.renderPlaceholder();
    const picture = el('img', { class: 'device-picture', alt: '' });
    const draw = (): void => {
      picture.src = MUI.icon(lookPicture(look, this._device.info, (state) => this._states.get(state)));
    };
    draw();
    for (const state of look.states) this.follow(state, draw);
    this.root.append(picture);
  }
  protected override renderControlButtons(): void {
    drawButtons(this.buttons, this.commands, (value, ext) => this.send(value, ext));
  }
  protected override renderSubControlButtons(): void {
    drawButtons(this.subButtons, this.steps, (value, ext) => this.send(value, ext));
  }
}
