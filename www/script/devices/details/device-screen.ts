/** What every detail screen of a device has: its states, its commands, and a notice when one fails. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceCommand, DeviceRecord, StateValue } from '../../core/records';
import { View } from '../../core/view';
import type { MImageBtnView } from '../../ui/buttons';
import { imageButton } from '../buttons';
import { Followed } from '../follow';
import { LaterReads, type ReadPlan } from '../reads';
import { commandOf, MStateControl, warnUnreachable } from '../state-control';

export abstract class DeviceScreen extends View {
  protected _value = 50;
  protected readonly _states: MStateControl;
  /** For devices whose states have to be asked for after a command. */
  protected readonly reads?: ReadPlan;
  private readonly followed = new Followed((state) => this._states.get(state));
  private readonly laterReads: LaterReads;

  constructor(protected readonly _device: DeviceRecord) {
    super();
    this._states = new MStateControl(_device, () => this._commandFailed());
    this.laterReads = new LaterReads(_device, this.scope);
  }

  /** Draws what shows a state, now and, once the screen is registered for updates, whenever the state changes. */
  protected follow(state: string, draw: (value: StateValue) => void): void {
    this.followed.add(state, draw);
  }
  /** Redraws what shows this state. */
  protected _onUpdate(name: string, _value?: StateValue): void {
    this.followed.update(name);
  }
  /** For screens that show live states; ends with the screen. */
  protected _registerForStateUpdates(): void {
    this.scope.add(CommandHandler.subscribeForDevice(this._device, (name, value) => this._onUpdate(name, value)));
  }

  protected send(value: string, ext?: DeviceCommand['ext']): void {
    this._states.exec(commandOf(value, ext), this.laterReads.prepare(this.reads));
  }
  /** What follows a state goes back to it. */
  protected _commandFailed(): void {
    if (this.scope.ended) return;
    warnUnreachable(this._device);
    for (const state of this.followed.states) this.followed.update(state);
  }

  protected addButton(row: HTMLElement, icon: string, callback: () => void): MImageBtnView {
    return imageButton(icon).setCallback(callback).render(row);
  }
}
