/** A level that the user sets, such as a brightness or a temperature: a slider under its name and value. */
import { asNumber, optional, recordOf } from '../../core/readers';
import type { DeviceInfo, StateValue } from '../../core/records';
import { MSliderView } from '../../ui/controls';
import { type Child, el, fill } from '../../ui/dom';
import { numberIn } from '../state-control';

export interface Level {
  state: string;
  range?: readonly [least: number, most: number];
  step?: number;
  unit?: string;
}

const levels = optional(recordOf({ min: optional(asNumber), max: optional(asNumber), step: optional(asNumber) }));
/** The levels that a device takes with a command, as its cloud tells them; nothing for a command that it doesn't offer. */
export function cloudLevels(
  { commands }: DeviceInfo,
  command: string,
): { min?: number; max?: number; step?: number } | null {
  const offered = Object(commands) as Record<string, unknown>;
  return Object.hasOwn(offered, command) ? (levels(Object(offered[command]).value) ?? {}) : null;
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
  const choose = (level: number): void => {
    write(level);
    set(level);
  };
  const slider = new MSliderView().setRange(least, most).setStep(step).setCallback(choose, write).render(place);
  return (level) => {
    if (slider.held) return;
    write(level);
    const number = numberIn(level);
    if (number !== null) slider.setValue(number);
  };
}
