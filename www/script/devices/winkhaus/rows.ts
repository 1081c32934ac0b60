/** The row of a door lock, which takes no taps while the lock turns. */
import type { DeviceCommand } from '../../core/records';
import { MUI } from '../../ui/mui';
import { imageButton } from '../buttons';
import { type Look, MIpListItem, type ReadPlan } from '../kit/rows';
import { NO_READS } from '../reads';
import { isTrue } from '../state-control';

/** Until a lock has turned. */
const RESPONSE_TIME = 8000;

const look: Look = {
  states: ['state'],
  picture: (_info, state) =>
    state === 'open' || state === 'closed' ? `icons/door/${state}.png` : 'icons/doorlock/stateless.png',
};

export class MWkDoorlockListItemView extends MIpListItem {
  protected readonly look = look;
  protected override readonly failure = 'error_device_not_reachable';
  private endSpinner?: () => void;

  protected override _renderRightItem(container: HTMLElement): void {
    if (MUI.device === 'tablet') this.addLock(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    if (MUI.device === 'phone') this.addLock(container);
  }
  private addLock(container: HTMLElement): void {
    if (this._device.info.subtype === 'bm') this.addMode(container);
    const lock = imageButton('buttons/btn_undefined.png')
      .setCallback(() => this.send('unlock'))
      .render(container);
    this.follow('locked', (locked) => {
      if (isTrue(locked)) lock.updateImg('buttons/btn_lock.png');
      else if (String(locked) === 'false') lock.updateImg('buttons/btn_unlock_red.png');
    });
  }
  private addMode(container: HTMLElement): void {
    const button = imageButton('buttons/btn_undefined.png')
      .setCallback(() => this.send('mode', this._states.get('mode') === 'night' ? 'day' : 'night'))
      .render(container);
    this.follow('mode', (mode) => {
      if (mode === 'day' || mode === 'night') button.updateImg(`icons/heater/${mode}_heating.png`);
    });
  }

  /** The row counts from the tap, whenever the gateway answers. A scene has no tap. */
  protected override readsAfter(command: string): ReadPlan {
    return command ? NO_READS : { waits: [RESPONSE_TIME] };
  }
  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    this.wait(2 * RESPONSE_TIME);
    // Also for the row that shows the lock by then: the bolt goes back by itself, and nobody tells.
    setTimeout(() => this._updateStates(), RESPONSE_TIME);
    super.send(value, ext);
  }
  protected override _commandFailed(): void {
    this._hideSpinner();
    super._commandFailed();
  }
  /** Lists show the spinner while they ask for states. It ends by itself: a silent lock must not keep its button covered. */
  protected override _showSpinner(): void {
    this.wait(RESPONSE_TIME);
  }
  private wait(milliseconds: number): void {
    super._showSpinner();
    this.endSpinner?.();
    this.endSpinner = this.scope.after(milliseconds, () => this._hideSpinner());
  }
}
