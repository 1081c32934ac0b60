/** A day's temperatures as bars over the hours: a tap takes a bar, and its handles change how warm and how long it is. */
import { View } from '../../core/view';
import { onSlide, type Slide } from '../../ui/controls/drag';
import { announce, onKeys } from '../../ui/controls/keys';
import { Scale } from '../../ui/controls/scale';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { beginOf, DAY, HIGHEST, moveEnd, type Period, setTemperature, timeOf } from './periods';

const HEIGHTS = { phone: 300, tablet: 360 };
/** What the handles change, for who can't see them. */
const SCALES = { top: new Scale(0, HIGHEST), end: new Scale(0, DAY) };
const HOURS_PER_MARK = 2;
const DEGREES_PER_MARK = 5;

const percent = (part: number, whole: number): string => `${(part / whole) * 100}%`;
/**
 * The multiples of `step` above 0 and below `end`; `end` itself is left out. `upTo(31, 5)` gives 5
 * to 30, which is why callers pass one more than the highest degree, and `upTo(24, 2)` gives 2 to
 * 22.
 */
const upTo = (end: number, step: number): number[] =>
  Array.from({ length: Math.ceil(end / step) - 1 }, (_, index) => (index + 1) * step);

/**
 * Holds no copy of the times or temperatures. A handle passes its place to `moveEnd` or
 * `setTemperature`, which write into the schedule's periods, and `draw` then reads everything back
 * from there. Its only state of its own is which bar is chosen.
 */
export class MTimelineControlView extends View {
  private readonly area = el('div', { class: 'timeline-area' });
  private readonly info = el('div', { class: 'timeline-info', role: 'status' });
  /**
   * Made in the constructor, as they need the schedule. There is one bar for each period of that
   * moment, and `draw` pairs them by index, so periods must not be removed while the view is in
   * use.
   */
  private readonly bars: HTMLElement[];
  private readonly top = this.handle('v', 'icons/move_1.png');
  private readonly end = this.handle('h', 'icons/move_2.png');
  /**
   * Index of the chosen period, or null for none. Both handles are hidden at null, and their
   * handlers count on that where they write `chosen!`.
   */
  private chosen: number | null = null;

  /** Each change is written into the schedule's periods. */
  constructor(private readonly schedule: { periods: Period[] }) {
    super();
    this.bars = this.periods.map((_period, index) => this.bar(index));
  }
  private get periods(): Period[] {
    return this.schedule.periods;
  }

  getHeight = (): number => HEIGHTS[MUI.device === 'phone' ? 'phone' : 'tablet'];

  render(container: HTMLElement): this {
    this.area.append(...guides(), ...this.bars, this.top, this.end);
    const plot = el(
      'div',
      { class: 'timeline-plot' },
      degrees(),
      this.area,
      picture('icons/heater/clock.png'),
      hours(),
    );
    plot.style.setProperty('--height', `${this.getHeight()}px`);
    container.append(el('div', { class: 'timeline-view' }, plot, this.info));
    this.holdTop();
    this.holdEnd();
    this.draw();
    return this;
  }

  private bar(index: number): HTMLElement {
    const bar = el('div', { class: 'timeline-bar' }, el('span'));
    const choose = (): void => {
      // A second tap on the same bar lets go of it.
      this.chosen = this.chosen === index ? null : index;
      this.draw();
      // Who drags reads there what comes of it.
      this.info.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
    };
    return tap(bar, choose, { pressed: 'pressed' });
  }
  private handle(kind: 'v' | 'h', icon: string): HTMLElement {
    return el('div', { class: `timeline-handle ${kind}` }, picture(icon));
  }

  // Places run from 0 to 1: down from the highest temperature, and through the day.

  private holdTop(): void {
    // The top is place 0 and means 30 degrees. Place 0.3 gives 0.7 * 30 = 21, and place 0.9 gives
    // 3, which `setTemperature` raises to 5.
    const change = (place: number): void => {
      const period = this.periods[this.chosen!];
      if (period) setTemperature(period, (1 - place) * HIGHEST);
      this.draw();
    };
    const slide: Slide = {
      vertical: true,
      grip: this.top,
      // Measured when it is asked for, since the area may have no size yet while `render` runs.
      travel: () => this.area.clientHeight,
      // The inverse of `change`: 21 degrees lie at 1 - 21 / 30 = 0.3. If the two didn't match, the
      // handle would jump when taken.
      grab: () => 1 - Number(this.periods[this.chosen!]?.value) / HIGHEST,
      move: change,
      // Nothing is left to do, as each move has already been written to the period.
      end: () => {},
    };
    onSlide(this.top, slide);
    // 30 degrees hold 60 halves, the same step to which `setTemperature` rounds.
    onKeys(this.top, slide, () => HIGHEST * 2, text('temp').toString());
  }
  private holdEnd(): void {
    const slide: Slide = {
      travel: () => this.area.clientWidth,
      grab: () => beginOf(this.periods, this.chosen! + 1) / DAY,
      move: (place) => {
        // `moveEnd` may stop short of the finger, so the handle is drawn where the period really
        // ends and not at `place`.
        moveEnd(this.periods, this.chosen!, place * DAY);
        this.draw();
      },
      end: () => {},
    };
    onSlide(this.end, slide);
    // 288 steps of five minutes, the grid that `moveEnd` keeps.
    onKeys(this.end, slide, () => DAY / 5, text('time').toString());
  }

  private draw(): void {
    const { periods, chosen, top, end, info } = this;
    this.bars.forEach((bar, index) => {
      // A period has no end of its own: it is the start of the next one, or midnight for the last.
      // 04:00 to 08:00 starts at 240 / 1440 and is as wide, 16.7% each.
      const [from, to] = [beginOf(periods, index), beginOf(periods, index + 1)];
      // As a number, a stored "20.00" is shown as 20 on the bar.
      const value = Number(periods[index]!.value);
      bar.style.left = percent(from, DAY);
      bar.style.width = percent(to - from, DAY);
      bar.style.height = percent(value, HIGHEST);
      bar.ariaLabel = `${timeOf(from)} - ${timeOf(to)}: ${value} °C`;
      bar.ariaPressed = String(index === chosen);
      fill(bar.firstElementChild!, `${value}°`);
    });
    top.hidden = chosen === null;
    // The last period always ends at midnight, so there is nothing to drag.
    end.hidden = chosen === null || chosen === periods.length - 1;
    // Without a chosen bar the info is emptied, and the handles need no place.
    if (chosen === null) return fill(info);
    const [from, to] = [beginOf(periods, chosen), beginOf(periods, chosen + 1)];
    const value = Number(periods[chosen]!.value);
    top.style.left = percent((from + to) / 2, DAY);
    top.style.bottom = percent(value, HIGHEST);
    end.style.left = percent(to, DAY);
    // Halfway up the bar's right edge, clear of the upper handle, which sits at the middle of its
    // top.
    end.style.bottom = percent(value / 2, HIGHEST);
    announce(top, SCALES.top, value, `${value} °C`);
    announce(end, SCALES.end, to, timeOf(to));
    const warmth = el('p', null, text('temp'), `: ${value.toFixed(1)}°C`);
    fill(info, warmth, el('p', null, text('time'), `: ${timeOf(from)} - ${timeOf(to)}`));
  }
}

/**
 * One line for every 2.5 degrees, so every second line meets a number of the scale.
 */
const guides = (): HTMLElement[] =>
  upTo(HIGHEST + 1, DEGREES_PER_MARK / 2).map((degree) => {
    const line = el('div', { class: 'timeline-guide' });
    line.style.bottom = percent(degree, HIGHEST);
    return line;
  });

function degrees(): HTMLElement {
  const marks = upTo(HIGHEST + 1, DEGREES_PER_MARK).map((degree) => {
    const mark = el('span', null, degree);
    mark.style.bottom = percent(degree, HIGHEST);
    return mark;
  });
  return el('div', { class: 'timeline-degrees' }, picture('icons/heater/thermo.png'), ...marks);
}

/** On phones every second mark has room. */
function hours(): HTMLElement {
  // Neither 0 nor 24 gets a mark. Phones show 04:00 to 20:00 in steps of four hours, other devices
  // 02:00 to 22:00 in steps of two.
  const marks = upTo(24, MUI.device === 'phone' ? 2 * HOURS_PER_MARK : HOURS_PER_MARK).map((hour) => {
    const mark = el('span', null, timeOf(hour * 60));
    mark.style.left = percent(hour, 24);
    return mark;
  });
  return el('div', { class: 'timeline-hours' }, ...marks);
}
