/** The round dial: an open ring that fills clockwise from the lower left to the lower right. */
import { el } from '../dom';
import { MUI } from '../mui';
import type { TouchPoint } from '../touch';
import { type OnValue, ValueControl } from './control';
import { aroundCentre, onDrag } from './drag';
import { announce, onKeys } from './keys';
import { DialRing } from './ring';
import { Scale } from './scale';

interface DialConfig {
  /** The ends of the ring, in degrees clockwise from straight below. */
  degMin?: number;
  degMax?: number;
  width?: number;
  height?: number;
  range?: [from: number, to: number];
  /** The value snaps to steps of this. */
  scale?: number;
  barBgColor?: string;
  barFillColor?: string;
  cssThumb?: Record<string, string>;
  css?: Record<string, string>;
}

/**
 * The angle that a moving finger means. One that crosses the gap at the bottom stays at the end that it came from.
 * Quarters count clockwise from the lower left.
 */
export function turned(at: { right: number; down: number; angle: number }, last: number, from: number, to: number) {
  // With `right` at most 0 and `down` at least 0 the finger is in quarter 1, the lower left; then
  // come 2 (upper left), 3 (upper right) and 4 (lower right).
  const quarter = at.right <= 0 ? (at.down >= 0 ? 1 : 2) : at.down < 0 ? 3 : 4;
  // While quarter 1 was the last, a finger on the right half counts as having crossed the gap.
  // Returning 1 again keeps the hold until the finger is back on the left half. A `last` of 0, at
  // the start of a drag, holds nothing.
  if (last === 1 && quarter >= 3) return { angle: from, quarter: 1 };
  if (last === 4 && quarter <= 2) return { angle: to, quarter: 4 };
  // With ends of 20 and 340, an angle of 5 becomes 20 and one of 350 becomes 340.
  return { angle: Math.min(Math.max(at.angle, from), to), quarter };
}

export class MCircleSliderView extends ValueControl {
  private readonly from: number;
  private readonly to: number;
  private colours?: [start: string, top: string, end: string];
  private final?: OnValue;
  private intermediate?: OnValue;
  private withState = false;
  /**
   * The label until `setValue` first gives a number.
   */
  private shown = '? %';
  private quarter = 0;
  /**
   * Set by `render`. Before that, `draw`, `show` and `hide` do nothing.
   */
  private parts?: { view: HTMLElement; dial: HTMLElement; thumb: HTMLElement; ring: DialRing; state: HTMLElement };

  constructor(private readonly config: DialConfig = {}) {
    super();
    // An end, size or step of 0 counts as not given and takes its default.
    this.from = config.degMin || 20;
    this.to = config.degMax || 340;
    const [min, max] = config.range ?? [0, 100];
    this.scale = new Scale(min, max, config.scale || 1);
    this.value = min;
  }

  /** A whole number; anything else counts as 0. */
  setValue(value: number): this {
    // While the control is held, a value from outside is dropped, so that it doesn't pull the
    // thumb away from the finger.
    if (this.held) return this;
    this.value = Number.isInteger(value) ? value : 0;
    this.shown = `${this.value} %`;
    this.draw();
    return this;
  }
  setCallback(final: OnValue, intermediate?: OnValue): this {
    this.final = final;
    this.intermediate = intermediate;
    return this;
  }
  showState(show: boolean): this {
    this.withState = show;
    return this;
  }
  /**
   * Call this before `render`, which hands the colours to the ring when it builds it.
   */
  enableGradient(start: string, top: string, end: string): this {
    this.colours = [start, top, end];
    return this;
  }
  show(): this {
    if (this.parts) this.parts.view.hidden = false;
    return this;
  }
  hide(): this {
    if (this.parts) this.parts.view.hidden = true;
    return this;
  }

  render(container: HTMLElement): this {
    const { barBgColor: ground, barFillColor: fill, css, cssThumb } = this.config;
    const [width, height] = [this.config.width || 200, this.config.height || 200];
    const ring = new DialRing({ width, height, from: this.from, to: this.to, ground, fill, colours: this.colours });
    const thumb = el('div', { class: 'thumb' }, el('img', { src: MUI.icon('point_slider.png'), alt: '' }));
    const state = el('div', { class: 'state' });
    // The label is built in any case and only put into the dial on request, so `draw` can write to
    // it without asking.
    const dial = el('div', { class: 'dial' }, ring.element, thumb, this.withState && state);
    // `css` comes last, so it can replace the width and the aspect ratio. Names need their
    // hyphens, because `setProperty` ignores camel case.
    const styles = { width: `${width}px`, 'aspect-ratio': `${width} / ${height}`, ...css };
    for (const [name, value] of Object.entries(styles)) dial.style.setProperty(name, value);
    for (const [name, value] of Object.entries(cssThumb ?? {})) thumb.style.setProperty(name, value);
    const view = el('div', { class: 'circle-slider' }, dial);
    container.append(view);
    // The parts must be stored before `draw`, which returns at once without them, and before a
    // drag, whose `turn` relies on them.
    this.parts = { view, dial, thumb, ring, state };
    this.draw();
    this.listen(container, thumb);
    return this;
  }

  /** The dial lets touches through to its container: what lies inside it, such as a colour wheel, takes its own. */
  private listen(container: HTMLElement, thumb: HTMLElement): void {
    // The thumb is the grip: a finger on it takes the dial at once, while elsewhere on a page that
    // scrolls it must go sideways, tap or rest first.
    onDrag(container, {
      grip: thumb,
      start: (finger) => {
        this.begin();
        // Forgets the quarter of the last drag, or a new touch on the other half would be held at
        // the old end.
        this.quarter = 0;
        this.turn(finger);
      },
      move: (finger) => this.turn(finger),
      end: () => this.finish(),
    });
    // Keys work with places from 0 to 1 and need no angle, so the gap and its quarters play no
    // part here.
    const keys = {
      grab: () => {
        this.begin();
        return this.scale.place(this.value);
      },
      move: (place: number) => this.follow(this.scale.at(place), place),
      end: () => this.finish(),
    };
    onKeys(thumb, keys, () => this.scale.steps);
  }

  private turn(finger: TouchPoint): void {
    const { angle, quarter } = turned(aroundCentre(this.parts!.dial, finger), this.quarter, this.from, this.to);
    this.quarter = quarter;
    // The share of the ring that is filled: with ends of 20 and 340, an angle of 180 gives 160 /
    // 320 = 0.5.
    const place = (angle - this.from) / (this.to - this.from);
    this.follow(this.scale.at(place), place);
  }

  protected draw(place = this.scale.place(this.value)): void {
    if (!this.parts) return;
    const { thumb, ring, state } = this.parts;
    // Turns the place back into an angle, as the reverse of `turn`: 0.5 gives 20 + 0.5 * 320 =
    // 180. The ring returns the styles that put the thumb there.
    Object.assign(thumb.style, ring.draw(this.from + place * (this.to - this.from)));
    state.textContent = this.shown;
    announce(thumb, this.scale, this.value);
  }

  protected tell(released: boolean): void {
    // The final callback hears the value on release, the intermediate one before that. Either may
    // be missing.
    if (released) this.final?.(this.value);
    else this.intermediate?.(this.value);
  }
}
