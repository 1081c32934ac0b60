/** The tilt slider of slats: the straight slider, whose owner counts from the other end. */
import { MSliderView } from './slider';

export class MLamellaSliderView extends MSliderView {
  protected override style = 'slider-view lamella-slider-view';

  protected override outside(value: number): number {
    return this.scale.mirror(value);
  }
  stepUp(): this {
    return this.stepBy(-1);
  }
  stepDown(): this {
    return this.stepBy(1);
  }
  private stepBy(steps: number): this {
    this.value = this.scale.moved(this.value, steps);
    this.draw();
    this.tell(true);
    return this;
  }

  override render(container: HTMLElement): this {
    super.render(container);
    // A step against the scale's direction gives no marks: styles draw none of a negative height.
    const { min, max, step } = this.scale;
    this.parts?.track.style.setProperty('--steps', String((max - min) / step));
    return this;
  }
  protected override finish(): void {
    this.draw();
    super.finish();
  }
}
