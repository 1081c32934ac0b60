/** The plain detail screen: a picture of the device over two rows of buttons, which families fill. */

import { own } from '../../core/own';
import type { MImageBtnView } from '../../ui/buttons';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { DeviceScreen } from './device-screen';

/**
 * Kinds that aren't listed get the picture of a shutter.
 */
const PICTURES: Record<string, string> = { blind: 'blind', jalousie: 'blind', awning: 'awning' };

export class MDetailView extends DeviceScreen {
  protected root!: HTMLElement;
  protected buttons!: HTMLElement;
  protected subButtons!: HTMLElement;

  /**
   * Both rows are made before the buttons, as _createButton puts its button into a row that has to
   * be there already.
   */
  render(container: HTMLElement): void {
    this.root = container;
    container.classList.add('device-detail');
    this.renderPlaceholder();
    this.renderControlButtonsContainer();
    this.renderSubControlButtonsContainer();
    this.renderControlButtons();
    this.renderSubControlButtons();
  }

  protected renderPlaceholder(): void {
    const { _target, data } = this._device.info;
    // The target goes before the data: a device with data "shutter" and _target "awning" shows the
    // awning, one with data "jalousie" and no target the blind.
    const picture = own(PICTURES, _target || data || '') ?? 'shutter';
    this.root.append(el('img', { class: 'device-picture', src: MUI.icon(`icons/${picture}/stateless.png`), alt: '' }));
  }
  protected renderControlButtonsContainer(): void {
    this.buttons = el('div', { class: 'device-buttons' });
    this.root.append(this.buttons);
  }
  protected renderSubControlButtonsContainer(): void {
    this.subButtons = el('div', { class: 'device-buttons' });
    this.root.append(this.subButtons);
  }
  protected renderControlButtons(): void {}
  protected renderSubControlButtons(): void {}

  /**
   * Without a row, the button lands in the first one.
   */
  protected _createButton(row: HTMLElement | null, icon: string, callback: () => void): MImageBtnView {
    return this.addButton(row ?? this.buttons, icon, callback);
  }
}
