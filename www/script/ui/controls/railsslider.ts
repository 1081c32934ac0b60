/** A cloth between two rails: the upper one comes down from the top, the lower one goes up from the bottom. */
import { el } from '../dom';
import { announce } from './keys';
import { foldHeight, handle, ShadingControl, setTile } from './shading';

/**
 * Shows a cloth between two movable rails and lets three handles move the upper rail, the lower
 * rail or both together. Handles work in places from 0 to 1: a pull stores the nearest steps as
 * values but draws the places as they came, so the picture follows the finger smoothly. Values
 * pass through `outside` on their way in and out, so an inverted device needs no other special
 * case here.
 */
interface Rails {
  top: number;
  bottom: number;
  released: boolean;
}

export class MShadingTdbuSliderView extends ShadingControl<[Rails]> {
  protected readonly product = 'tdbu';
  /** The upper rail; `value` is the lower one. Both count from the top, and a finger can't make them cross. */
  private top = 0;
  private readonly cloth = el('div', { class: 'shade' });
  private readonly upper = handle('upper', 'pull-btn', 'tdbu/bottom');
  private readonly lower = handle('lower', 'pull-btn', 'tdbu/bottom');
  private readonly middle = handle('middle', 'pull-btn');
  private labels: (HTMLElement | undefined)[] = [];

  setType(_type: string): this {
    return this;
  }
  /**
   * Ignored while the control is held, so a value from outside can't move a rail during a drag.
   * Without `redraw` it is stored and shows at the next draw.
   */
  setValueTop(value: number, redraw = false): this {
    if (this.held || !Number.isFinite(value)) return this;
    this.top = this.outside(value);
    if (redraw) this.draw();
    return this;
  }

  protected build(area: HTMLElement): void {
    setTile(this.cloth, 'tdbu/element');
    area.append(this.cloth, this.upper, this.lower, this.middle);
    // The order must match `shown` in `show`, which fills the labels by index.
    this.labels = [this.addLabel('at-top'), this.addLabel('at-bottom')];

    const top = () => this.scale.place(this.top);
    const bottom = () => this.scale.place(this.value);
    /** What the whole cloth may move, as a part of the area. */
    const room = () => 1 - Math.max(bottom() - top(), 0);
    const travel = () => area.clientHeight;
    this.movable(this.upper, { travel, place: top, pull: (place) => this.pull(Math.min(place, bottom()), bottom()) });
    this.movable(this.lower, { travel, place: bottom, pull: (place) => this.pull(top(), Math.max(place, top())) });
    this.movable(this.middle, {
      // A cloth from 20 to 70 leaves room 0.5, so the handle travels half the area and stands at
      // 0.2 / 0.5 = 0.4. Pulled to 0.6, it puts the rails at 0.3 and 0.8.
      travel: () => travel() * room(),
      // A cloth over the whole area leaves no room; dividing by 1 then gives 0 instead of NaN.
      place: () => top() / (room() || 1),
      pull: (place) => this.pull(place * room(), place * room() + 1 - room()),
      steps: () => this.scale.steps * room(),
    });
  }

  private pull(top: number, bottom: number): void {
    this.top = this.scale.at(top);
    this.value = this.scale.at(bottom);
    this.show(top, bottom);
    this.tellChange();
  }
  /**
   * Names both rails, so that a move of either one changes it.
   */
  protected override get current(): unknown {
    return `${this.top} ${this.value}`;
  }

  protected draw(): void {
    this.show(this.scale.place(this.top), this.scale.place(this.value));
  }
  private show(top: number, bottom: number): void {
    if (!this.view) return;
    this.view.style.setProperty('--top', String(top));
    this.view.style.setProperty('--place', String(bottom));
    this.cloth.style.backgroundSize = foldHeight(this.value - this.top);
    const shown = [`${this.top} %`, `${this.value} %`];
    this.labels.forEach((label, index) => {
      if (label) label.textContent = shown[index]!;
    });
    announce(this.upper, this.scale, this.top, shown[0]);
    announce(this.lower, this.scale, this.value, shown[1]);
    announce(this.middle, this.scale, this.top, shown.join(' – '));
  }

  protected report(released: boolean): [Rails] {
    return [{ top: this.outside(this.top), bottom: this.outside(this.value), released }];
  }
}
