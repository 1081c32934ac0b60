/** A level that the user sets, such as a brightness or a temperature: a slider under its name and value. */
import type { StateValue } from '../../core/records';
import { MSliderView } from '../../ui/controls';
import { type Child, el, fill } from '../../ui/dom';
import { numberIn } from '../state-control';

export interface Level {
  state: string;
  range?: readonly [least: number, most: number];
  step?: number;
  unit?: string;
}

/** "?" stands for a level that isn't known. */
export const withUnit = (value: StateValue, unit = '%'): string => `${value === '' ? '?' : value} ${unit}`.trim();

/** The result shows a level; one outside the range leaves the thumb where it is. */
export function drawLevel(
  block: HTMLElement,
  name: Child,
  { range: [least, most] = [0, 100], step = 1, unit }: Omit<Level, 'state'>,
  set: (level: number) => void,
): (level: StateValue) => void {
  const written = el('output', { class: 'device-level-value' });
  const place = el('div', { class: 'device-level-slider' });
  block.append(el('span', null, name), written, place);
  const write = (level: StateValue): void => fill(written, withUnit(level, unit));
  const slider = new MSliderView().setRange(least, most).setStep(step).setCallback(set, write).render(place);
  return (level) => {
    write(level);
    const number = numberIn(level);
    if (number !== null) slider.setValue(number);
  };
}
