/** Switches the siren on and off by hand. */
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { ControlScreen } from '../../kit/details';

export class MEltakoAlarmDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    // Each pair names the button's text first and the command for the siren second, so the two
    // must not be swapped.
    this.addButtons(root, [
      ['btn_on', 'alertOn'],
      ['btn_off', 'alertOff'],
    ]);
    root.append(el('p', { class: 'device-hint' }, text('t_eltako_siren_on')));
  }
}
