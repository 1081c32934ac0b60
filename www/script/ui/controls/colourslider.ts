/** The bar of colour temperatures, or of any other run of colours. */
import { el } from '../dom';
import { MUI } from '../mui';
import { between, hex, type Rgb, type Stop } from './colour';
import { MSliderView } from './slider';

/** From cold to warm. */
const TEMPERATURES: readonly Rgb[] = [
  [182, 227, 249],
  [255, 255, 255],
  [255, 164, 60],
  [255, 78, 0],
];

/**
 * Wraps an MSliderView and turns its value into a colour. Inside, the value is kept as the slider
 * shows it, mirrored if inverted; setValue and getValue translate for the owner. The range, the
 * direction and the stops are read when it is drawn, so they have to be set before render.
 */
export class MColorSliderView {
  private range: [min: number, max: number] = [153, 500];
  private value = 50;
  private inverted = false;
  private stops?: readonly Stop[];
  private colour?: string;
  private pick?: (colour: string, value: number) => void;
  private change?: (colour: string) => void;
  private slider?: MSliderView;

  setRange(min: number, max: number): this {
    this.range = [min, max];
    return this;
  }
  /** Drawn mirrored: the greatest value is at the left. */
  invert(inverted = true): this {
    // Has to come before setValue, as does the range, because the value is mirrored at once with
    // what is set at that moment.
    this.inverted = inverted;
    return this;
  }
  /** From at or below the minimum up to exactly the maximum. */
  setGradients(stops: readonly Stop[]): this {
    // Without stops of its own, the bar shows the temperatures, spread over the range.
    this.stops = stops;
    return this;
  }
  /** Told on release: the colour, and the value as the slider shows it. */
  setPickCallback(pick: (colour: string, value: number) => void): this {
    this.pick = pick;
    return this;
  }
  /**
   * Told on release too, right after the pick callback, but without the value.
   */
  setChangeCallback(change: (colour: string) => void): this {
    this.change = change;
    return this;
  }
  setValue(value: number): this {
    this.value = this.mirrored(value);
    this.slider?.setValue(this.value);
    return this;
  }
  /**
   * Once drawn, the slider holds the current value, so it is asked first.
   */
  getValue(): number {
    return this.mirrored(this.slider?.getValue() ?? this.value);
  }
  /**
   * Undefined until the user has moved the slider; setValue doesn't change it. The digits come
   * without "#".
   */
  getColorValue(): string | undefined {
    return this.colour;
  }
  /**
   * Its own inverse, so the same sum serves both ways: from 1000 to 6000, 2001 becomes 4999 and
   * 4999 becomes 2001.
   */
  private mirrored(value: number): number {
    return this.inverted ? this.range[0] + this.range[1] - value : value;
  }

  render(container: HTMLElement): this {
    // CSS spreads colours without positions evenly, which the thirds of the temperatures closely
    // match.
    const stops = this.stops ?? this.temperatures();
    const colours = stops.map(([, colour]) => `, #${hex(colour)}`).join('');
    const wrapper = el('div', { class: 'color-slider' });
    container.append(wrapper);
    this.slider = new MSliderView()
      .setRange(...this.range)
      .disableBarOverlay()
      .setLabel(MUI.text('color'))
      .setBarCss({ background: `linear-gradient(to right${colours})` })
      .setCallback((value) => {
        this.colour = between(stops, value);
        this.pick?.(this.colour, value);
        this.change?.(this.colour);
      })
      .render(wrapper)
      .setValue(this.value);
    return this;
  }

  private temperatures(): Stop[] {
    const [min, max] = this.range;
    // The first stop lies one below the minimum, so even the minimum is a mix. From 153 to 500 the
    // stops are 152, 267.51, 382.02 and 500; at 153 the second colour has a weight of 1/115.51,
    // which lifts red from 182 to 183.
    const positions = [min - 1, min + 0.33 * (max - min), min + 0.66 * (max - min), max];
    return positions.map((position, index) => [position, TEMPERATURES[index]!]);
  }
}
