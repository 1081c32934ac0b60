/** A shade that one handle pulls, down or to the side. */
import { el } from '../dom';
import { announce } from './keys';
import { handle, ShadingControl } from './shading';

export abstract class PulledShade extends ShadingControl {
  protected readonly shade = el('div', { class: 'shade' });
  private pull?: HTMLElement;
  private label?: HTMLElement;

  protected abstract readonly grip: string;
  /** The picture of the rail at the shade's edge, if the product has one. */
  protected get rail(): string | undefined {
    return undefined;
  }
  /** How far the handle goes in an area of this length, in pixels. */
  protected travel(length: number): number {
    return length;
  }
  /** A handle's place for a shade's, and back. */
  protected fromStart(place: number): number {
    return place;
  }

  protected build(area: HTMLElement): void {
    const pull = handle('', this.grip, this.rail);
    area.append(this.shade, pull);
    this.pull = pull;
    this.label = this.addLabel();
    this.movable(pull, {
      travel: () => this.travel(this.vertical ? area.clientHeight : area.clientWidth),
      place: () => this.fromStart(this.scale.place(this.value)),
      pull: (place) => this.follow(this.scale.at(this.fromStart(place)), this.fromStart(place)),
    });
  }

  protected draw(place = this.scale.place(this.value)): void {
    if (!this.view || !this.pull) return;
    const shown = `${this.value} %`;
    this.view.style.setProperty('--place', String(place));
    if (this.label) this.label.textContent = shown;
    announce(this.pull, this.scale, this.value, shown);
  }
  protected report(released: boolean): [value: number, released: boolean] {
    return [this.outside(this.value), released];
  }
}
