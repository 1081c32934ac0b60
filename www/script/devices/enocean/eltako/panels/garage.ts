/** The panel of a garage door, which can only be sent to where it isn't. */

import { isKnown, type StateValue } from '../../../../core/records';
import type { MImageBtnView } from '../../../../ui/buttons';
import { el } from '../../../../ui/dom';
import { stateLook } from '../../../kit/details';
import { MEltakoBaseTestView } from './base';

/**
 * Ties the picture and both buttons to one state of the door. Each button has a test for when its
 * way is blocked, used twice: to swap its picture when the state changes, and again at the click,
 * so that the command depends on the state at that moment.
 */
const DOOR = 'doorState';

export class MEltakoFgtzTestView extends MEltakoBaseTestView {
  override readonly look = stateLook(DOOR, 'garage', (value) => (value === 'open' ? 'open' : 'closed'));

  protected override addControls(root: HTMLElement): void {
    const row = el('div', { class: 'device-buttons' });
    this.addWay(row, 'buttons/btn_up.png', 'open', (state) => state === 'open');
    // While the state is unknown neither way is blocked; any known state but "open" blocks
    // closing.
    this.addWay(row, 'buttons/btn_down.png', 'close', (state) => isKnown(state) && state !== 'open');
    root.append(row);
  }
  private addWay(row: HTMLElement, picture: string, command: string, isBlocked: (state: StateValue) => boolean): void {
    const button: MImageBtnView = this.addButton(row, picture, () => {
      if (!isBlocked(this._states.get(DOOR))) this.send(command);
    });
    this.follow(DOOR, (state) => void button.updateImg(isBlocked(state) ? 'icons/blocked.png' : picture));
  }
}
