/** The dial of a thermostat: the wanted temperature large in its middle, the measured one below it. */
import { XC } from '../../../core/host';
import type { StateValue } from '../../../core/records';
import { MCircleSliderView } from '../../../ui/controls';
import { cents } from '../../../ui/controls/scale';
import { type Child, el, fill } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { numberIn } from '../../state-control';

export interface DialScale {
  range: readonly [least: number, most: number];
  step: number;
  unit: string;
  /** Along the ring: at its start, at the top and at its end. */
  colours?: readonly [string, string, string];
}

const SIZE = 300;

/** What stands in the middle of a dial. A finger there, which may want to scroll, doesn't turn it. */
export function dialCentre(...children: Child[]): HTMLElement {
  const centre = el('div', { class: 'device-dial-centre' }, ...children);
  centre.addEventListener(XC.START_EVT, (event) => event.stopPropagation(), { passive: true });
  return centre;
}

export class Dial {
  private readonly target = el('span', { class: 'device-dial-value' });
  private readonly measured = el('span', { class: 'device-dial-measured', hidden: true });
  private readonly place = el('div', { class: 'device-dial' }, dialCentre(this.target, this.measured));
  private readonly dial: MCircleSliderView;

  constructor(
    container: HTMLElement,
    private readonly scale: DialScale,
    set: (level: number) => void,
  ) {
    const { range, step, colours } = scale;
    const [least, most] = range.map((end) => Math.round(end / step)) as [number, number];
    // The ring counts whole numbers, so it counts steps.
    this.dial = new MCircleSliderView({ range: [least, most], width: SIZE, height: SIZE });
    if (colours) this.dial.enableGradient(...colours);
    container.append(this.place);
    const write = (steps: number): void => this.write(cents(steps * step));
    this.dial.setCallback((steps) => {
      write(steps);
      set(cents(steps * step));
    }, write);
    this.dial.render(this.place);
    this.write('?');
  }

  /** A level outside the range is written, and the ring stays at its end. */
  show(level: StateValue): void {
    if (this.dial.held) return;
    const { range, step } = this.scale;
    const number = numberIn(level);
    if (number !== null) this.dial.setValue(Math.round(Math.min(Math.max(number, range[0]), range[1]) / step));
    this.write(level);
  }
  showMeasured(level: StateValue): void {
    this.measured.hidden = numberIn(level) === null;
    fill(this.measured, el('img', { src: MUI.icon('icons/temp/stateless.png'), alt: '' }), this.text(level));
  }

  private text(level: StateValue): string {
    return `${level === '' ? '?' : level} ${this.scale.unit}`;
  }
  private write(level: StateValue): void {
    fill(this.target, level === '' ? '?' : String(level), el('small', null, ` ${this.scale.unit}`));
    this.place.querySelector('[role=slider]')?.setAttribute('aria-valuetext', this.text(level));
  }
}
