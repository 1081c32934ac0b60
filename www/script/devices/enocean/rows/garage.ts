/** Eltako's plug for garage doors, which opens a closed door and closes an open one. */
import { isKnown, type StateValue } from '../../../core/records';
import { imageButton } from '../../buttons';
import { ControlRow, stateLook, withUnknown } from '../../kit/rows';

const DOOR = 'doorState';

export class MEltakoFgtzListItemView extends ControlRow {
  protected readonly look = withUnknown(
    stateLook(DOOR, 'garage', (state) => (state === 'open' ? 'open' : 'closed')),
    'closed',
  );

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addWay(container, 'buttons/btn_up.png', 'open', (state) => state !== 'open');
    this.addWay(container, 'buttons/btn_down.png', 'close', (state) => state === 'open');
  }
  /** Only the way that changes something is free, and none before the door has told where it is. */
  private addWay(row: HTMLElement, picture: string, command: string, leads: (state: StateValue) => boolean): void {
    const isFree = (state = this._states.get(DOOR)): boolean => isKnown(state) && leads(state);
    const button = imageButton(picture)
      .setCallback(() => {
        if (isFree()) this.send(command);
      })
      .render(row);
    this.follow(DOOR, (state) => void button.updateImg(isFree(state) ? picture : 'icons/blocked.png'));
  }
}
