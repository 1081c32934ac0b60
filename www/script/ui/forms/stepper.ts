/** A number between two bounds, changed by its buttons or typed. */
import { type Child, el } from '../dom';
import { MUI } from '../mui';
import { tap } from '../touch';
import { picture } from '../widgets/rows';
import { fieldRow, hiddenField, type RowOptions } from './row';

interface RangeValue {
  name: string;
  value: number;
}
export interface RangeOptions extends RowOptions {
  name: string;
  value?: number | string | null;
  from?: number;
  to?: number;
  step?: number;
  /** Other steps from certain values on. */
  stepConditions?: { from: number; step: number }[];
  /** Names of the values, the first for one step above 0. */
  descriptions?: Child[];
  unit?: Child;
  centerText?: boolean;
  callback?: (changed: RangeValue) => void;
  /** Gets a function that changes the value without telling `callback`. */
  cbSetValue?: (setValue: (value: number) => void) => void;
}

/** Smaller ranges are reached by the buttons alone. */
const TYPED_FROM = 200;

export class Stepper {
  readonly row: HTMLElement;
  private readonly shown = el('input', { type: 'text', inputmode: 'decimal', autocomplete: 'off' });
  private readonly stored: HTMLInputElement;
  private lower?: number;
  private upper?: number;

  constructor(private readonly options: RangeOptions) {
    const { name, from, to, unit, centerText, cbSetValue } = options;
    const start = Number(options.value ?? from ?? 0) || 0;
    this.stored = hiddenField(name, start);
    this.shown.disabled = !(Number(to) - Number(from) >= TYPED_FROM);
    this.setBounds(from, to);
    cbSetValue?.((value) => this.show(value));
    const box = el('div', { class: 'stepper' }, this.button('down', -1), this.shown, this.stored);
    if (unit !== undefined && !this.shown.disabled) box.append(el('span', { class: 'unit' }, unit));
    box.append(this.button('up', 1));
    box.classList.toggle('center', !!centerText);
    this.shown.addEventListener('blur', () => this.takeTyped());
    this.row = fieldRow(options, box);
    this.change(start);
  }

  setBounds(lower?: number, upper?: number): void {
    this.lower = lower;
    this.upper = upper;
  }

  /** A typed value counts from the moment it is asked for, even if the field still has the focus. */
  takeTyped(): void {
    if (this.shown.disabled || this.shown.value === this.textOf(this.value)) return;
    const typed = this.shown.value.trim().replace(',', '.');
    const { lower = Number.NEGATIVE_INFINITY, upper = Number.POSITIVE_INFINITY } = this;
    if (typed === '' || Number.isNaN(Number(typed))) this.show(this.value);
    else this.change(Math.min(Math.max(Number(typed), lower), upper));
  }

  private get value(): number {
    return Number(this.stored.value) || 0;
  }
  private get baseStep(): number {
    return this.options.step ?? 1;
  }

  private button(name: 'down' | 'up', direction: 1 | -1): HTMLElement {
    const button = el('div', { class: 'step-btn', 'aria-label': MUI.text(name) }, picture(`buttons/btn_${name}.png`));
    return tap(button, () => this.move(direction), { noDoubleTap: false });
  }

  private move(direction: 1 | -1): void {
    this.takeTyped();
    const { value, lower, upper } = this;
    // Steps such as 0.1 add up to 0.30000000000000004 otherwise.
    const moved = Number((value + direction * this.stepAt(value, direction)).toFixed(6));
    if (direction < 0 ? lower !== undefined && moved < lower : upper !== undefined && moved > upper) return;
    this.change(moved);
  }

  private stepAt(value: number, direction: 1 | -1): number {
    const conditions = [...(this.options.stepConditions ?? [])].sort((a, b) => a.from - b.from);
    const fitting = conditions.filter(({ from }) => (direction > 0 ? from <= value : from < value)).at(-1);
    return fitting?.step ?? this.baseStep;
  }

  private change(value: number): void {
    this.show(value);
    this.options.callback?.({ name: this.options.name, value });
  }

  private show(value: number): void {
    this.stored.value = String(value);
    this.shown.value = this.textOf(value);
  }

  private textOf(value: number): string {
    const { descriptions, unit } = this.options;
    const description = descriptions?.[value / this.baseStep - 1];
    // A number that is typed has its unit beside it.
    const shown = unit === undefined || !this.shown.disabled ? String(value) : `${value} ${unit}`;
    return description === undefined ? shown : `${shown} - ${description}`;
  }
}
