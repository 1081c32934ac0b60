/** The one way from a value to its place on a control and back. Places run from 0, where `min` is, to 1. */
export const cents = (value: number): number => Math.round(value * 100) / 100;

const within = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

export class Scale {
  /** `min` may be the greater end: the scale is then reversed. A step leads from `min` to `max`, whatever its sign. */
  constructor(
    readonly min = 0,
    readonly max = 100,
    readonly step = 1,
  ) {}

  get steps(): number {
    return Math.abs((this.max - this.min) / this.step);
  }
  get low(): number {
    return Math.min(this.min, this.max);
  }
  get high(): number {
    return Math.max(this.min, this.max);
  }

  clamp(value: number): number {
    return within(value, this.low, this.high);
  }
  holds(value: number): boolean {
    return value >= this.low && value <= this.high;
  }
  /** The value as a scale of the same ends counts it from the other side. */
  mirror(value: number): number {
    return cents(this.max + this.min - value);
  }

  place(value: number): number {
    return this.max === this.min ? 0 : within((value - this.min) / (this.max - this.min), 0, 1);
  }
  /** The nearest step's value; halfway counts as the further one. */
  at(place: number): number {
    if (place <= 0) return this.min;
    if (place >= 1) return this.max;
    return this.moved(this.min, Math.round(place * this.steps + 1e-9));
  }
  moved(value: number, steps: number): number {
    const stride = Math.abs(this.step) * Math.sign(this.max - this.min);
    return this.clamp(cents(value + steps * stride));
  }
}
