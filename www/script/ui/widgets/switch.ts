/** An on/off switch or a checkbox, with an optional label. */
import { type Child, el, fill } from '../dom';
import { revealing } from '../reveal';
import { tap } from '../touch';
import { pictureOf } from './rows';

/**
 * Holds one boolean and shows it as one of two pictures, in the look of a switch or a checkbox.
 * The value changes by two ways: `setValue` from code, which calls back only after
 * `enableCbOnSetValue`, and `flip` from a tap, which always hands the callback on. Both store the
 * value before drawing, so the picture and `getValue` agree by the time the callback runs. Within
 * each pair the picture for off comes first, as `draw` picks by position.
 */
const PICTURES = {
  switch: ['switch_off.png', 'switch_on.png'],
  checkbox: ['check_out.png', 'check_in.png'],
} as const;

export class MSwitchView {
  private readonly view = el('div', { class: 'switch-view' });
  private readonly image = el('img', { class: 'switch-image', alt: '' });
  private readonly label = el('span', { class: 'switch-label' });
  private type: keyof typeof PICTURES = 'switch';
  private value = false;
  private callback?: (value: boolean) => void;
  private tellsEveryValue = false;
  private userControl = true;
  private joinsAbove = false;

  setType(type: keyof typeof PICTURES): this {
    this.type = type;
    return this;
  }
  setLabel(label: Child): this {
    fill(this.label, label);
    return this;
  }
  setCallback(callback: (value: boolean) => void): this {
    this.callback = callback;
    return this;
  }
  enableCbOnSetValue(): this {
    this.tellsEveryValue = true;
    return this;
  }
  disableUserControl(): this {
    this.userControl = false;
    return this;
  }
  removeBorderTop(): this {
    this.joinsAbove = true;
    return this;
  }

  setValue(value: boolean): this {
    this.value = value;
    this.draw();
    if (this.tellsEveryValue) this.callback?.(value);
    return this;
  }
  toggle(): this {
    return this.setValue(!this.value);
  }
  getValue(): boolean {
    return this.value;
  }

  /**
   * Whether taps are taken and whether the container joins what is above is decided here, so those
   * setters come before.
   */
  render(container: HTMLElement): this {
    this.view.setAttribute('type', this.type);
    this.draw();
    if (this.userControl) {
      tap(this.view, () => this.flip(), { stopPropagation: true, noDoubleTap: false });
      this.view.setAttribute('role', 'switch');
    }
    this.view.append(el('span', { class: 'switch-btn' }, this.image), this.label);
    if (this.joinsAbove) container.classList.add('joined-top');
    container.append(this.view);
    return this;
  }

  private flip(): void {
    this.value = !this.value;
    this.draw();
    // The value is read when the callback runs, not when the finger taps, so a change made in
    // between is what gets told.
    revealing(this.view, () => this.callback?.(this.value));
  }

  private draw(): void {
    // False picks place 0 and true place 1: a checked checkbox gets `check_in.png`.
    const source = pictureOf(PICTURES[this.type][this.value ? 1 : 0]);
    // Browsers load a picture anew that is set again, which long lists would feel.
    if (this.image.getAttribute('src') !== source) this.image.src = source;
    // Null takes the attribute away, as a view without user control has no switch role either.
    this.view.ariaChecked = this.userControl ? String(this.value) : null;
  }
}
