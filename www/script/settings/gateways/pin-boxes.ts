/** A box for each digit of a PIN, for the phone's own keyboard. */
import { type Child, el } from '../../ui/dom';
import { picture } from '../../ui/widgets';
import { PIN_LENGTH } from './pin-pad';

/**
 * Shows a PIN as a row of password boxes for one character each, and moves the focus along as
 * digits are typed or deleted. The constructor builds the boxes and `render` puts them on the
 * page. No copy of the PIN is kept: `getPin` joins what the boxes hold, and `reset` empties them.
 */
interface PinOptions {
  title?: Child;
  icon?: string;
  length?: number;
  /** Enter in the last box. */
  onEnter?: () => void;
}

export class MPinView {
  private readonly boxes: HTMLInputElement[];

  constructor(private readonly options: PinOptions) {
    this.boxes = Array.from({ length: options.length ?? PIN_LENGTH }, (_, place) => this.boxFor(place));
  }

  render(root: HTMLElement): this {
    const { title, icon } = this.options;
    const boxes = el('div', { class: 'pin-boxes' }, ...this.boxes);
    root.append(el('div', { class: 'pin-view' }, title && el('h2', null, title), icon && picture(icon), boxes));
    return this;
  }
  getPin(): string {
    // An empty box adds nothing, so 1, empty, 3, 4 gives "134". Whoever takes the PIN has to check
    // its length.
    return this.boxes.map(({ value }) => value).join('');
  }
  reset(): void {
    for (const box of this.boxes) box.value = '';
    this.boxes[0]?.focus();
  }

  private boxFor(place: number): HTMLInputElement {
    const box = el('input', {
      type: 'password',
      pattern: '[0-9]*',
      inputmode: 'numeric',
      autocomplete: 'one-time-code',
      maxlength: 1,
      'aria-label': `${place + 1}`,
    });
    // Asked at the time of the event, because `this.boxes` isn't assigned yet while the
    // constructor is still making the boxes.
    const isLast = (): boolean => place === this.boxes.length - 1;
    // Keyboards of phones tell no key, so the text counts.
    box.addEventListener('input', () => {
      box.value = box.value.replace(/\D/g, '');
      if (box.value) this.boxes[place + 1]?.focus();
    });
    box.addEventListener('keydown', ({ key }) => {
      // At keydown a filled box still has its digit: the first Backspace empties it, and only the
      // next one goes back a box.
      if (key === 'Backspace' && !box.value) this.boxes[place - 1]?.focus();
    });
    box.addEventListener('keyup', ({ key }) => {
      if (key === 'Enter' && isLast()) this.options.onEnter?.();
    });
    return box;
  }
}
