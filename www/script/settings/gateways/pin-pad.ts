/** A keypad for the four digits of a gateway's PIN. */
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { MButtonView } from '../../ui/widgets';

/**
 * Collects a PIN from tapped keys, shows a filled dot for each digit, and hands the PIN to the
 * callback of the button that is tapped. Within the class `pin` changes only through `enter`,
 * which brings dots, label and buttons in line with it.
 */
export const PIN_LENGTH = 4;
const CLEAR = 'C';
/**
 * The empty entry becomes a bare span that can't be tapped and holds the place between 9 and 0.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0', CLEAR];

export interface PinButton {
  buttonText: ReturnType<typeof text>;
  buttonCallback: (pin: string) => void;
  /** Can be tapped without a PIN. */
  isFree?: boolean;
}
interface PinPadOptions extends PinButton {
  /** What else the PIN may be typed for. */
  others?: PinButton[];
  /** Digits that were typed already. */
  typed?: string;
}

export class MPinPadView {
  pin = '';
  private readonly dots = Array.from({ length: PIN_LENGTH }, () => el('span', { class: 'pin-dot' }));
  private readonly display = el('div', { class: 'pin-display', role: 'status' }, ...this.dots);
  private readonly buttons: MButtonView[] = [];

  constructor(private readonly options: PinPadOptions) {}

  render(root: HTMLElement): void {
    const keys = el('div', { class: 'pin-keys' }, ...KEYS.map((key) => this.keyFor(key)));
    const view = el('div', { class: 'pin-pad' }, el('h2', null, text('enter_alarm_pin')), this.display, keys);
    for (const { buttonText, buttonCallback, isFree } of [this.options, ...(this.options.others ?? [])]) {
      const button = new MButtonView().setType('blue').setText(buttonText);
      // Only these are switched by `enter`. A free button stays out of the list, so its callback
      // may get an empty or short PIN.
      if (!isFree) this.buttons.push(button);
      button.setCallback(() => this.finish(buttonCallback)).render(view);
    }
    // Has to follow the loop: it sets the first state of the buttons collected there, which
    // depends on the digits typed already.
    this.enter(this.options.typed ?? '');
    root.append(view);
  }

  private keyFor(key: string): HTMLElement {
    if (!key) return el('span');
    const button = el('div', { class: 'pin-key' }, key);
    return tap(button, () => this.enter(key === CLEAR ? '' : this.pin + key), { noDoubleTap: false });
  }
  private enter(pin: string): void {
    // Further digits are cut off: with "1234" in place, a tap on 5 leaves "1234".
    this.pin = pin.slice(0, PIN_LENGTH);
    for (const [place, dot] of this.dots.entries()) dot.classList.toggle('filled', place < this.pin.length);
    this.display.ariaLabel = `${this.pin.length} / ${PIN_LENGTH}`;
    for (const button of this.buttons) button.enable(this.pin.length === PIN_LENGTH);
  }
  private finish(done: PinButton['buttonCallback']): void {
    // Kept before `enter` empties the field. The callback runs last and finds a cleared pad.
    const { pin } = this;
    this.enter('');
    done(pin);
  }
}
