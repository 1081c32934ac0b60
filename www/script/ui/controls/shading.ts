/** What the shading pictures share: a product in its frame, a label of its position, and slats that may tilt. */
import { el } from '../dom';
import { MUI } from '../mui';
import { ValueControl } from './control';
import { onSlide, type Slide } from './drag';
import { onKeys } from './keys';
import { Tilt } from './tilt';

const pictureOf = (path: string): string => MUI.icon(`shading-slider/${path}.png`);

/** A part of the shade, tiled with the picture of its cloth or slats. */
export function setTile(shade: HTMLElement, path: string): void {
  shade.style.backgroundImage = `url("${pictureOf(path)}")`;
}

/** The tile of a folded cloth of a height in percent: folds open with it, but never close fully. */
export const foldHeight = (cloth: number): string => `100% ${0.2 * Math.max(cloth, 35)}px`;

/** What the finger pulls; `rail` is the picture of what it pulls the shade by, where the product has one. */
export const handle = (name: string, grip: string, rail?: string): HTMLElement =>
  el(
    'div',
    { class: `handle ${name}`.trim() },
    rail && el('img', { class: 'rail', src: pictureOf(rail), alt: '' }),
    el('img', { class: 'grip', src: pictureOf(grip), alt: '' }),
  );

interface Pull {
  travel(): number;
  /** Where the handle stands, from 0 to 1. */
  place(): number;
  pull(place: number): void;
  steps?(): number;
}

type OnReport<Report extends unknown[]> = (...report: Report) => void;

export abstract class ShadingControl<
  Report extends unknown[] = [value: number, released: boolean],
> extends ValueControl {
  protected readonly tilt = new Tilt((tilt) => this.drawTilt(tilt));
  protected readonly vertical: boolean = true;
  protected view?: HTMLElement;
  private row?: HTMLElement;
  private labelled = false;
  private inverted = false;
  private height = '';
  private final?: OnReport<Report>;
  private intermediate?: OnReport<Report>;

  /** The product, by the folder of its pictures. */
  protected abstract get product(): string;
  /** Puts the shade and its handles into the area that they move in. */
  protected abstract build(area: HTMLElement): void;
  protected abstract report(released: boolean): Report;
  protected drawTilt(_tilt: number): void {}

  /** The outside world then counts from the other end. To be set before the value. */
  invert(inverted = true): this {
    this.inverted = inverted;
    return this;
  }
  protected override outside(value: number): number {
    return this.inverted ? this.scale.mirror(value) : value;
  }
  setPositionDisplay(labelled: boolean): this {
    this.labelled = labelled;
    return this;
  }
  setHeight(height: string): this {
    this.height = height;
    if (this.row) this.row.style.height = height;
    return this;
  }
  /** Told once, at the end of each drag. */
  setCallback(final: OnReport<Report>): this {
    this.final = final;
    return this;
  }
  /** Told each change during a drag. */
  setIntermediateCallback(intermediate: OnReport<Report>): this {
    this.intermediate = intermediate;
    return this;
  }
  setValue(value: number, redraw = false): this {
    if (this.held || !Number.isFinite(value)) return this;
    this.value = this.outside(value);
    if (redraw) this.draw();
    return this;
  }

  /** Adds the column that tilts the slats. */
  setLamella(shown: boolean): this {
    this.tilt.shown = shown;
    return this;
  }
  hasLamella(): boolean {
    return this.tilt.shown;
  }
  setLamellaStep(step: number): this {
    this.tilt.setStep(step);
    return this;
  }
  setLamellaRange(min: number, max: number): this {
    this.tilt.setRange(min, max);
    return this;
  }
  setLamellaInvert(inverted: boolean): this {
    this.tilt.inverted = inverted;
    return this;
  }
  setLamellaCallback(told: (value: number) => void): this {
    this.tilt.told = told;
    return this;
  }
  setLamellaValue(value: number, redraw = false): this {
    this.tilt.setValue(value, redraw);
    return this;
  }

  render(container: HTMLElement): this {
    const area = el('div', { class: 'shading-area' });
    const frame = el('img', { class: 'frame', src: pictureOf(`${this.product}/background`), alt: '' });
    this.view = el('div', { class: `shading-slider ${this.product}` }, frame, area);
    this.row = el('div', { class: 'shading' }, this.view);
    this.setHeight(this.height);
    container.append(this.row);
    this.build(area);
    this.tilt.render(this.row);
    this.draw();
    this.tilt.draw();
    return this;
  }

  /** Lets a finger and the keys pull a handle along the area. */
  protected movable(handle: HTMLElement, { travel, place, pull, steps = () => this.scale.steps }: Pull): void {
    const slide: Slide = {
      vertical: this.vertical,
      grip: handle.querySelector('.grip'),
      travel,
      grab: () => {
        const taken = place();
        this.begin();
        pull(taken);
        return taken;
      },
      move: pull,
      end: () => this.finish(),
    };
    onSlide(handle, slide);
    onKeys(handle, slide, steps, MUI.text('position'));
  }

  protected addLabel(place = ''): HTMLElement | undefined {
    if (!this.labelled) return undefined;
    const label = el('div', { class: `shading-position ${place}`.trim() });
    this.view?.append(label);
    return label;
  }

  protected tell(released: boolean): void {
    (released ? this.final : this.intermediate)?.(...this.report(released));
  }
}
