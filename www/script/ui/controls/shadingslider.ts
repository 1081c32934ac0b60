/** The shading products that are pulled down in front of a window. */
import { PulledShade } from './pulledshade';
import { foldHeight, setTile } from './shading';

const TYPES = 'shutter awning roller pleated honey flyscreen double_roller blind'.split(' ');
/** Products with a rail at the lower edge. */
const RAILED = ['awning', 'pleated', 'honey', 'flyscreen'];
/** Products whose folds open as they are pulled down. */
const FOLDED = ['pleated', 'honey'];

export class MShadingSliderView extends PulledShade {
  protected readonly grip = 'pull-btn';
  protected type = 'shutter';

  /** A product that isn't known leaves the one that is set. */
  setType(type: string): this {
    if (TYPES.includes(type)) this.type = type;
    return this;
  }
  protected get product(): string {
    return this.type;
  }
  protected override get rail(): string | undefined {
    return RAILED.includes(this.type) ? `${this.type}/bottom` : undefined;
  }

  protected override build(area: HTMLElement): void {
    setTile(this.shade, `${this.type}/element`);
    super.build(area);
  }
  protected override draw(place?: number): void {
    super.draw(place);
    if (FOLDED.includes(this.type)) this.shade.style.backgroundSize = foldHeight(this.value);
  }
}
