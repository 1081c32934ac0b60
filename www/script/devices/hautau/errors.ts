/** What HAUTAU devices report as wrong: names in one text, separated by commas. */
import type { StateValue } from '../../core/records';
import { type Child, el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MListView } from '../../ui/widgets';
import { saysYes } from '../state-control';

export const errorsIn = (error: StateValue): string[] =>
  saysYes(error)
    ? String(error)
        .split(',')
        .map((name) => `"${name.replaceAll(' ', '')}"`)
    : [];

/** The list is gone while nothing is wrong. A tap on an entry asks the device again. */
export function errorList(ask: () => void): { element: HTMLElement; show(errors: readonly string[]): void } {
  const element = el('div', { class: 'device-measures device-errors', hidden: true });
  const draw = (errors: readonly string[]): Child => {
    const place = el('div');
    new MListView()
      .setLabel(text('dev_reports_err'))
      .hideArrowIcon()
      .setList(errors.map((name) => ({ text: name, icon: 'icons/window_fan/alarm.png' })))
      .setCallback(ask)
      .render(place);
    return place;
  };
  return {
    element,
    show(errors) {
      element.hidden = !errors.length;
      fill(element, errors.length ? draw(errors) : null);
    },
  };
}
