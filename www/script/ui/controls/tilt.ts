/** The column beside a shading picture that tilts its slats: a slider between two buttons. */
import { el } from '../dom';
import { MUI } from '../mui';
import { tap } from '../touch';
import { MLamellaSliderView } from './lamella';
import { Scale } from './scale';

/** Tilts that have a picture, in percent. */
const PICTURES = [100, 85, 67, 50, 35, 17, 0];

export class Tilt {
  shown = false;
  /** The device counts against the pictures. */
  inverted = false;
  upPicture = 'lamella-up-full';
  told?: (value: number) => void;
  private value = 0;
  private scale = new Scale();
  private slider?: MLamellaSliderView;

  /** `drawPicture` shows the slats at one of the tilts that have a picture. */
  constructor(private readonly drawPicture: (tilt: number) => void) {}

  setStep(step: number): void {
    this.scale = new Scale(this.scale.min, this.scale.max, step);
  }
  setRange(min: number, max: number): void {
    this.scale = new Scale(min, max, this.scale.step);
  }
  setValue(value: number, redraw: boolean): void {
    if (this.slider?.held || !Number.isFinite(value)) return;
    this.value = value;
    if (!redraw) return;
    this.slider?.setValue(value);
    this.draw();
  }

  /** Draws the greatest tilt that is not above the given one. */
  draw(value = this.value): void {
    const tilt = this.inverted ? this.scale.mirror(value) : value;
    this.drawPicture(PICTURES.find((drawn) => drawn <= tilt) ?? 0);
  }

  render(row: HTMLElement): void {
    if (!this.shown) return;
    const { min, max, step } = this.scale;
    const slider = new MLamellaSliderView().setVertical(true).setStep(step).setRange(min, max).setValue(this.value);
    slider.setLabel(MUI.text('lamella')).setCallback(
      (value) => {
        this.value = value;
        this.draw();
        this.told?.(value);
      },
      (value) => this.draw(value),
    );
    const column = el('div', { class: 'lamella-slider' });
    column.append(button(this.upPicture, 'up', () => slider.stepUp()));
    slider.render(column);
    column.append(button('lamella-down', 'down', () => slider.stepDown()));
    row.classList.add('with-lamella');
    row.append(column);
    this.slider = slider;
  }
}

function button(picture: string, direction: 'up' | 'down', run: () => void): HTMLElement {
  const label = `${MUI.text('lamella')}: ${MUI.text(direction)}`;
  const image = el('img', { src: MUI.icon(`shading-slider/blind/${picture}.png`), alt: '' });
  return tap(el('div', { class: 'lamella-button', 'aria-label': label }, image), run, { noDoubleTap: false });
}
