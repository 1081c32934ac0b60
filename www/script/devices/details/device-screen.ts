/** What every detail screen of a device has: its states, its commands, and a notice when one fails. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceRecord, StateValue } from '../../core/records';
import { View } from '../../core/view';
import { MImageBtnView } from '../../ui/buttons';
import { MStateControl, warnUnreachable } from '../state-control';

const BUTTON_HEIGHT = 2.5;

export abstract class DeviceScreen extends View {
  protected _value = 50;
  protected readonly _states: MStateControl;

  constructor(protected readonly _device: DeviceRecord) {
    super();
    this._states = new MStateControl(_device, () => this._commandFailed());
  }

  /** Redraws what shows this state. */
  protected _onUpdate(_name: string, _value?: StateValue): void {}
  /** For screens that show live states; ends with the screen. */
  protected _registerForStateUpdates(): void {
    this.scope.add(CommandHandler.subscribeForDevice(this._device, (name, value) => this._onUpdate(name, value)));
  }
  /** The controls stay as they are; the next state puts them right. */
  protected _commandFailed(): void {
    if (!this.scope.ended) warnUnreachable(this._device);
  }

  protected addButton(row: HTMLElement, icon: string, callback: () => void): MImageBtnView {
    return new MImageBtnView().setImg(icon).setHeight(BUTTON_HEIGHT).setFade(true).setCallback(callback).render(row);
  }
}
