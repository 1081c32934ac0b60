/** The colour wheel. */
import { el } from '../dom';
import { MUI } from '../mui';
import type { TouchPoint } from '../touch';
import { type OnColour, ofHue } from './colour';
import { aroundCentre, onDrag } from './drag';

/** The direction from the middle gives the hue, the distance the saturation. */
export class MColorPickerView {
  private colour?: string;
  private pick?: OnColour;
  private change?: OnColour;

  /**
   * Undefined until a finger has touched the wheel.
   */
  getValue(): string | undefined {
    return this.colour;
  }
  /** Told when the finger leaves the wheel's surface. */
  setPickCallback(pick: OnColour): this {
    this.pick = pick;
    return this;
  }
  /** Told while the finger moves. */
  setChangeCallback(change: OnColour): this {
    this.change = change;
    return this;
  }

  render(container: HTMLElement): void {
    // An image that can be dragged would start the browser's own drag under the finger.
    const wheel = el('img', {
      class: 'color-wheel',
      src: './images/colorwheel.png',
      alt: MUI.text('colorwheel'),
      draggable: 'false',
    });
    // A finger beyond the rim still chooses the hue, at full saturation: the ratio of distance to
    // radius stops at 1.
    const colourAt = (finger: TouchPoint): string => {
      const { angle, distance, radius } = aroundCentre(wheel, finger);
      return ofHue(angle / 360, Math.min(distance / radius, 1));
    };
    container.append(wheel);
    onDrag(wheel, {
      // The picture is a rectangle, the wheel a circle: a touch in a corner must not choose a
      // colour.
      accepts: (finger) => {
        const { distance, radius } = aroundCentre(wheel, finger);
        return distance <= radius;
      },
      // Not told as a change, so a tap without movement reaches the owner through the pick
      // callback alone.
      start: (finger) => {
        this.colour = colourAt(finger);
      },
      move: (finger) => {
        this.colour = colourAt(finger);
        this.change?.(this.colour);
      },
      // Relies on start having set the colour before.
      end: () => this.pick?.(this.colour!),
    });
  }
}
