/** Asks for a number of minutes with a slider. */
import type { Scope } from '../../core/scope';
import { MSliderView } from '../../ui/controls';
import { MViewDlg } from '../../ui/dialogs';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';

export interface Minutes {
  range: readonly [least: number, most: number];
  step: number;
  start: number;
}

/** `chosen` gets the minutes that the slider shows, and isn't called when the user cancels. */
export function askMinutes(owner: Scope, { range: [least, most], step, start }: Minutes, chosen: (m: number) => void) {
  let minutes = start;
  const render = (container: HTMLElement): void => {
    const shown = el('output', { class: 'minutes-value' });
    const write = (value: number): void => {
      minutes = value;
      fill(shown, `${value} Min.`);
    };
    write(start);
    container.append(shown);
    new MSliderView().setRange(least, most).setStep(step).setValue(start).setCallback(write, write).render(container);
  };
  const dialog = new MViewDlg({ render })
    .setTitle(text('minutes'))
    .setOkText(text('apply'))
    .showCancel()
    .setCallback(() => chosen(minutes))
    .show();
  owner.onEnd(() => dialog.hide());
}
