/** What all sliders share: a value on a scale that a finger or a key moves, and whom to tell about it. */
import { Scale } from './scale';

/** Released is true at the end of a drag, false during it, and missing where nobody asks for it. */
export type OnValue = (value: number, released?: boolean) => void;

export abstract class ValueControl {
  protected scale = new Scale();
  protected value = 0;
  /** While a finger holds the control, values from outside would pull it away under the finger: they are dropped. */
  held = false;
  private told: unknown;

  setRange(min: number, max: number): this {
    this.scale = new Scale(min, max, this.scale.step);
    this.value = this.scale.clamp(this.value);
    return this;
  }
  setStep(step: number): this {
    this.scale = new Scale(this.scale.min, this.scale.max, step);
    return this;
  }
  getValue(): number {
    return this.value;
  }

  /** Does nothing until the control is on the screen. The place differs from the value's while a finger moves. */
  protected abstract draw(place?: number): void;
  /** Reports the value: on each change while the control is held, and once when it is let go. */
  protected abstract tell(released: boolean): void;
  /** The value as the owner counts it, and back. */
  protected outside(value: number): number {
    return value;
  }
  /** What has to differ for a change to be told. */
  protected get current(): unknown {
    return this.value;
  }

  protected begin(): void {
    this.held = true;
    this.told = this.current;
  }
  protected follow(value: number, place?: number): void {
    this.value = value;
    this.draw(place);
    this.tellChange();
  }
  protected tellChange(): void {
    if (this.current === this.told) return;
    this.told = this.current;
    this.tell(false);
  }
  protected finish(): void {
    this.held = false;
    this.tell(true);
  }
}
