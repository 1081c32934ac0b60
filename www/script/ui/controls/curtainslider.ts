/** Curtains and vertical slats, which close sideways from one of both sides. */
import { MUI } from '../mui';
import { PulledShade } from './pulledshade';
import { setTile } from './shading';

/** What an open curtain still covers, in pixels: one fold, which is one tile of its picture. */
const FOLD = 33;

export class MShadingSliderHorizontalView extends PulledShade {
  protected readonly grip = 'pull-btn-horizontal';
  protected override readonly vertical = false;
  private type = 'lamella';
  private direction = 'ltr';

  setType(type: string): this {
    if (type === 'lamella' || type === 'curtain') this.type = type;
    return this;
  }
  /** "ltr" closes from the left, "rtl" from the right. */
  setDirection(direction: string): this {
    if (direction === 'ltr' || direction === 'rtl') this.direction = direction;
    return this;
  }
  protected get product(): string {
    return this.type;
  }
  protected override travel(length: number): number {
    return length - FOLD;
  }
  protected override fromStart(place: number): number {
    return this.direction === 'rtl' ? 1 - place : place;
  }

  override render(container: HTMLElement): this {
    // The picture keeps its width beside the column of the tilt.
    if (this.hasLamella()) container.style.width = MUI.device === 'tablet' ? '85%' : '100%';
    return super.render(container);
  }
  protected override build(area: HTMLElement): void {
    area.classList.add(this.direction);
    super.build(area);
  }
  protected override drawTilt(tilt: number): void {
    setTile(this.shade, `${this.type}/element_f_${tilt}`);
  }
}
