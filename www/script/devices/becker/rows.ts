/** The rows of Becker Centronic devices. What they do can be seen at the window, so a failed command tells nothing. */
import { MUI } from '../../ui/mui';
import { type ButtonLine, ButtonRow } from '../kit/rows';
import { motorLook, movesOf, POSITIONS } from './motors';

export class MBkShadingListItemView extends ButtonRow {
  protected readonly look = motorLook;
  protected override _states = this.silentStates();

  protected get buttons(): readonly ButtonLine[] {
    const moves = movesOf(this._device.info);
    return MUI.device === 'tablet' ? [...POSITIONS, ...moves] : moves;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MBkSwitchListItemView extends ButtonRow {
  protected readonly look = motorLook;
  protected override _states = this.silentStates();
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_on', 'moveUp'],
    ['btn_off', 'moveDown'],
  ];
}
