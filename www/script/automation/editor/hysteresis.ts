/** How far a value must go back before its trigger can fire again: shown as the point that it must reach. */
import { type Child, el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { including, type Range } from '../model/values';

export interface Threshold {
  operator: '>=' | '<=';
  value: number;
}

export interface HysteresisField {
  element: HTMLElement;
  /** The threshold has moved, or looks the other way: the point follows, if there is one. */
  follow(): void;
}

/** Steps of a slider add up to 0.30000000000000004 otherwise. */
const cents = (value: number): number => Number(value.toFixed(2));

export function hysteresisField(field: {
  range: Range;
  unit: Child;
  distance: number | undefined;
  /** The distance from the threshold with which a new one begins. */
  first: number;
  threshold: () => Threshold;
  told: (distance: number | undefined) => void;
}): HysteresisField {
  const { range, unit, first, threshold, told } = field;
  let { distance } = field;
  /** For who ticks it again. */
  let last: number | undefined;
  const place = el('div');

  const set = (changed: number | undefined): void => {
    distance = changed;
    told(distance);
  };
  const begin = (): void => {
    const { operator, value } = threshold();
    const { min, max } = including(range, value);
    const room = operator === '>=' ? value - min : max - value;
    set(cents(Math.min(first, room)));
  };
  const draw = (): void => {
    if (distance === undefined) return fill(place);
    const { operator, value } = threshold();
    const point = operator === '>=' ? value - distance : value + distance;
    const { min, max } = including(range, point);
    const [from, to] = operator === '>=' ? [min, value] : [value, max];
    const callback = (changed: { value: number }): void => set(cents(Math.abs(value - changed.value)));
    const row = { name: 'hysteresis', value: cents(point), from, to, step: 1, unit, centerText: true, callback };
    fill(place, new MFormBuilder().addInputRange(row).build());
  };
  const tick = new MFormBuilder().addSwitch({
    name: 'has_hysteresis',
    label: text('hysteresis'),
    value: distance !== undefined,
    callback: (on) => {
      if (!on) last = distance;
      if (on && last === undefined) begin();
      else set(on ? last : undefined);
      draw();
    },
  });
  draw();
  return {
    element: el('div', { class: 'hysteresis-field' }, tick.build(), place),
    follow: () => {
      last = undefined;
      if (distance === undefined) return;
      begin();
      draw();
    },
  };
}
