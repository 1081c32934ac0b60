/** The straight slider: a thumb on a bar, for a number between two ends. */
import { el } from '../dom';
import { textField } from '../forms';
import { MUI } from '../mui';
import type { TouchPoint } from '../touch';
import { type OnValue, ValueControl } from './control';
import { isOn, onSlide, pointIn, type Slide } from './drag';
import { announce, onKeys } from './keys';
import { cents } from './scale';

interface Parts {
  track: HTMLElement;
  thumb: HTMLElement;
  text?: HTMLElement;
  field?: HTMLInputElement;
}

export class MSliderView extends ValueControl {
  protected parts?: Parts;
  protected style = 'slider-view';
  private vertical = false;
  private final?: OnValue;
  private intermediate?: OnValue;
  private bar: Record<string, string> = {};
  private covered = true;
  private unit?: string;
  private fieldUnit?: string;
  private texts: Record<string, string> = {};
  private label?: string;
  /** Where the thumb stands: a finger may leave it between two steps. */
  private place = 0;

  /** A value outside the range is ignored. */
  setValue(value: number): this {
    if (this.held || !this.scale.holds(value)) return this;
    this.value = this.outside(cents(value));
    this.draw();
    return this;
  }
  /** The minimum is then at the top. */
  setVertical(vertical: boolean): this {
    this.vertical = vertical;
    return this;
  }
  setCallback(final: OnValue, intermediate?: OnValue): this {
    this.final = final;
    this.intermediate = intermediate;
    return this;
  }
  /** Styles of the bar by their names in style sheets. */
  setBarCss(styles: Record<string, string>): this {
    this.bar = styles;
    return this;
  }
  disableBarOverlay(): this {
    this.covered = false;
    return this;
  }
  showValue(unit = ''): this {
    this.unit = unit;
    return this;
  }
  showInputValue(unit = ''): this {
    this.fieldUnit = unit;
    return this;
  }
  /** For screen readers. */
  setLabel(label: string): this {
    this.label = label;
    return this;
  }
  setTextValueMapping(texts: Record<string, string>): this {
    this.texts = texts;
    return this;
  }

  render(container: HTMLElement): this {
    const thumb = el('div', { class: 'thumb' }, el('img', { src: MUI.icon('point_slider.png'), alt: '' }));
    const bar = el('div', { class: 'progress' });
    for (const [name, value] of Object.entries(this.bar)) bar.style.setProperty(name, value);
    const track = el('div', { class: 'track' }, bar, this.covered && el('div', { class: 'progress overlay' }), thumb);
    const text = this.unit === undefined ? undefined : el('div', { class: 'slider-value' });
    const row = this.fieldUnit === undefined ? undefined : this.numberField();
    const view = el('div', { class: this.style }, track, text, row);
    view.classList.toggle('vertical', this.vertical);
    view.classList.toggle('with-value-indicator', !!text);
    view.classList.toggle('with-input-value-indicator', !!row);
    this.parts = { track, thumb, text, field: row?.querySelector('input') ?? undefined };

    const slide: Slide = {
      vertical: this.vertical,
      grip: thumb,
      travel: () => this.pxMax(),
      grab: (finger, target) => this.grab(finger, target),
      move: (place) => this.follow(this.scale.at(place), place),
      end: () => this.finish(),
    };
    onSlide(track, slide);
    onKeys(thumb, slide, () => this.scale.steps, this.label);
    this.draw();
    container.append(view);
    return this;
  }

  private pxMax(): number {
    const { track, thumb } = this.parts!;
    return this.vertical ? track.clientHeight - thumb.offsetHeight : track.clientWidth - thumb.offsetWidth;
  }

  /** A touch beside the thumb brings it there first; so does one that a new value has taken the thumb away from. */
  private grab(finger?: TouchPoint, target?: EventTarget | null): number {
    const { track, thumb } = this.parts!;
    this.begin();
    if (!finger || (thumb.contains(target as Node) && isOn(thumb, finger))) return this.place;
    const { x, y } = pointIn(track, finger);
    const start = this.vertical ? y - thumb.offsetHeight / 2 : x - thumb.offsetWidth / 2;
    this.value = this.scale.at(start / Math.max(this.pxMax(), 1));
    this.draw();
    return this.place;
  }

  protected draw(place = this.scale.place(this.value)): void {
    if (!this.parts) return;
    const { track, thumb, text, field } = this.parts;
    const value = this.outside(this.value);
    const shown = this.texts[value] ?? `${value} ${this.unit ?? this.fieldUnit ?? ''}`;
    this.place = place;
    track.style.setProperty('--place', String(place));
    if (text) text.textContent = shown;
    // What is being typed stays as it is: the first digit of a number may lie below the range.
    if (field && field !== document.activeElement) field.value = String(value);
    announce(thumb, this.scale, value, shown.trim());
  }

  protected tell(released: boolean): void {
    const value = this.outside(this.value);
    if (released) this.final?.(value);
    else this.intermediate?.(value);
  }

  private numberField(): HTMLElement {
    const { low, high } = this.scale;
    return textField({
      name: 'input-value-indicator',
      type: 'number',
      min: low,
      max: high,
      unit: this.fieldUnit || undefined,
      centerText: true,
      hideDelete: true,
      editCallback: (field) => this.type(field),
      enterCb: ({ $input }) => $input.blur(),
      blurCb: () => this.draw(),
    });
  }
  private type(field: HTMLInputElement): void {
    // An emptied field counts as 0. One that holds no number is empty for scripts, too.
    if (this.held || field.validity.badInput) return;
    this.setValue(this.scale.clamp(Number(field.value)));
    this.tell(true);
  }
}
