/** A keypad for the four digits of a gateway's PIN. */
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { MButtonView } from '../../ui/widgets';

export const PIN_LENGTH = 4;
const CLEAR = 'C';
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0', CLEAR];

export interface PinPadOptions {
  buttonText: ReturnType<typeof text>;
  buttonCallback: (pin: string) => void;
}

export class MPinPadView {
  private pin = '';
  private readonly dots = Array.from({ length: PIN_LENGTH }, () => el('span', { class: 'pin-dot' }));
  private readonly display = el('div', { class: 'pin-display', role: 'status' }, ...this.dots);
  private readonly button = new MButtonView().setType('blue');

  constructor(private readonly options: PinPadOptions) {}

  render(root: HTMLElement): void {
    const keys = el('div', { class: 'pin-keys' }, ...KEYS.map((key) => this.keyFor(key)));
    const view = el('div', { class: 'pin-pad' }, el('h2', null, text('enter_alarm_pin')), this.display, keys);
    this.button
      .setText(this.options.buttonText)
      .setCallback(() => this.finish())
      .render(view);
    this.enter('');
    root.append(view);
  }

  private keyFor(key: string): HTMLElement {
    if (!key) return el('span');
    const button = el('div', { class: 'pin-key' }, key);
    return tap(button, () => this.enter(key === CLEAR ? '' : this.pin + key), { noDoubleTap: false });
  }
  private enter(pin: string): void {
    this.pin = pin.slice(0, PIN_LENGTH);
    for (const [place, dot] of this.dots.entries()) dot.classList.toggle('filled', place < this.pin.length);
    this.display.ariaLabel = `${this.pin.length} / ${PIN_LENGTH}`;
    this.button.enable(this.pin.length === PIN_LENGTH);
  }
  private finish(): void {
    const { pin } = this;
    this.enter('');
    this.options.buttonCallback(pin);
  }
}
