/** The segmented shutter: a column of slats, as many of them closed as the shutter is down. */
import { el } from '../dom';
import { MUI } from '../mui';
import { type OnValue, ValueControl } from './control';
import { onSlide, pointIn, type Slide } from './drag';
import { announce, onKeys } from './keys';
import { Scale } from './scale';

/**
 * Draws a shutter as a column of slats and sets its value by drag, keys or single steps. The value
 * runs from 0, open, to 100, fully down, and one slat stands for one step, so there are 20 of
 * them. A finger's place is turned into a value by `valueAt`, followed, and drawn by closing slats
 * from the top. Values from outside are ignored while the control is held.
 */
export class MShutterSliderView extends ValueControl {
  protected override scale = new Scale(0, 100, 5);
  private height = '';
  private final?: OnValue;
  private intermediate?: OnValue;
  private view?: HTMLElement;
  private slats: HTMLElement[] = [];

  setValue(value: number): this {
    if (this.held || !Number.isFinite(value)) return this;
    this.value = value;
    this.draw();
    return this;
  }
  setHeight(height: string): this {
    this.height = height;
    if (this.view) this.view.style.height = height;
    return this;
  }
  setCallback(final: OnValue, intermediate?: OnValue): this {
    this.final = final;
    this.intermediate = intermediate;
    return this;
  }
  /**
   * Up means less closed, so it subtracts: 40 becomes 35.
   */
  stepUp(): this {
    return this.stepBy(-1);
  }
  stepDown(): this {
    return this.stepBy(1);
  }
  /**
   * Reports straight to `final`, without the `released` argument that `tell` passes. At an end the
   * value stays the same but is still reported.
   */
  private stepBy(steps: number): this {
    this.value = this.scale.moved(this.value, steps);
    this.draw();
    this.final?.(this.value);
    return this;
  }

  render(container: HTMLElement): this {
    this.slats = Array.from({ length: Math.floor(this.scale.steps) }, () => el('div', { class: 'slat' }));
    const column = el('div', { class: 'slats' }, ...this.slats);
    this.view = el('div', { class: 'shutter-slider' }, el('div', { class: 'cap' }), column);
    // Applies a height that was set before there was a view.
    this.setHeight(this.height);
    container.append(this.view);
    this.draw();

    const slide: Slide = {
      vertical: true,
      travel: () => column.clientHeight,
      grab: (finger) => {
        this.begin();
        // Without a finger there is no point to jump to, so the slide starts from the present
        // value.
        if (!finger) return this.scale.place(this.value);
        const place = pointIn(column, finger).y / column.clientHeight;
        this.follow(this.valueAt(place));
        return place;
      },
      move: (place) => this.follow(this.valueAt(place)),
      end: () => this.finish(),
    };
    onSlide(this.view, slide);
    onKeys(this.view, slide, () => this.scale.steps, MUI.text('position'));
    return this;
  }

  /** A slat closes as soon as the finger is below its upper edge. */
  private valueAt(place: number): number {
    const { steps } = this.scale;
    // Place 0.31 is 6.2 slats, rounded up to 7, which gives 35. The small subtraction keeps a
    // rounding error at a slat's edge from closing one more.
    return this.scale.at(Math.ceil(place * steps - 1e-9) / steps);
  }

  protected draw(): void {
    if (!this.view) return;
    // Only full steps close a slat: 33 is 6.6 steps and closes 6, though 33 is still announced.
    const closed = Math.floor(this.scale.place(this.value) * this.scale.steps + 1e-9);
    for (const [index, slat] of this.slats.entries()) slat.classList.toggle('active', index < closed);
    announce(this.view, this.scale, this.value);
  }
  protected tell(released: boolean): void {
    (released ? this.final : this.intermediate)?.(this.value, released);
  }
}
