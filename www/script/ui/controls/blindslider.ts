/** The venetian blind: a shade of slats whose picture follows their tilt. */
import { setTile } from './shading';
import { MShadingSliderView } from './shadingslider';

export class MShadingBlindSliderView extends MShadingSliderView {
  protected override type = 'blind';
  private slats: 'half' | 'full' = 'half';

  override setType(_type: string): this {
    return this;
  }
  /** Slats that turn halfway, from open to closed, or all the way, from closed over open to closed. */
  setLamellaType(slats: string): this {
    this.slats = slats === 'half' ? 'half' : 'full';
    return this;
  }

  override render(container: HTMLElement): this {
    this.tilt.upPicture = `lamella-up-${this.slats}`;
    // The knob agrees with the picture: for a device that counts against the pictures, its scale is reversed.
    if (this.tilt.inverted) this.tilt.setRange(100, 0);
    return super.render(container);
  }
  protected override drawTilt(tilt: number): void {
    setTile(this.shade, `blind/element_${this.slats[0]}_${tilt}`);
  }
}
