/** What the rows of a settings screen work with: the device, its live states, its commands, and the form. */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceCommand, DeviceInfo, DeviceRecord, GatewayRecord, StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import type { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { Followed } from '../follow';
import { commandOf, MStateControl, warnUnreachable } from '../state-control';

export class SettingsForm {
  readonly builder = new MFormBuilder();
  readonly gateway?: GatewayRecord;
  /** The device was just taught in. */
  isNew = false;
  private readonly followed = new Followed((name) => this.state(name));
  private readonly watchers: { name: string; run: (value: unknown) => void }[] = [];
  private readonly states: MStateControl;

  constructor(
    readonly device: DeviceRecord,
    readonly scope: Scope,
    /** Shows another view in the form's place. */
    readonly replaceBy: (view: View) => void,
  ) {
    this.gateway = MGateway.getGatewayByIndex(device.info.gateway);
    this.states = new MStateControl(device);
  }

  get info(): DeviceInfo {
    return this.device.info;
  }
  /** None for a device that no gateway of the home holds, and in demo mode. */
  get uxa(): GatewayObject | null {
    return this.gateway?.info.sys === 'uxa' && !MDemoHandler.isDemo() ? MGateway.getUXA(this.gateway) : null;
  }

  /** Empty for a field that this form doesn't have. */
  entered(name: string): string {
    return this.builder.getValue(name).trim();
  }
  /** Where a decimal comma counts as a point. */
  enteredNumber(name: string): string {
    return this.entered(name).replace(',', '.');
  }
  /** For options that take effect as they are touched. */
  store(change: Partial<DeviceInfo>): void {
    Object.assign(this.device.info, change);
    SystemData.saveDevice(this.device);
  }

  /** Tells whoever watches a field what the user has set it to. */
  tell(name: string, value: unknown): void {
    for (const watcher of this.watchers) if (watcher.name === name) watcher.run(value);
  }
  watch(name: string, run: (value: unknown) => void): void {
    this.watchers.push({ name, run });
  }

  // States

  state(name: string): StateValue {
    return this.states.get(name);
  }
  /** Draws now, and again whenever the state changes. The device is asked for its states once. */
  follow(state: string, draw: (value: StateValue) => void): void {
    const isFirst = !this.followed.states.length;
    this.followed.add(state, draw);
    if (!isFirst) return;
    this.scope.add(CommandHandler.subscribeForDevice(this.device, (name) => this.followed.update(name)));
    CommandHandler.getStatesForDevice(this.device);
  }

  // Commands

  /** False, and a notice, when the device didn't take it. Nothing is sent in demo mode. */
  send(value: string, ext?: DeviceCommand['ext']): Promise<boolean> {
    return busy(text('pleasewait'), () => this.move(value, ext));
  }
  /** The same without a wait over the app: "Stop" has to be in reach. */
  async move(value: string, ext?: DeviceCommand['ext']): Promise<boolean> {
    const isTaken = await this.exec(value, ext);
    if (!isTaken && !this.scope.ended) warnUnreachable(this.device);
    return isTaken;
  }
  /** The same in silence, for buttons that try a device out. */
  exec(value: string, ext?: DeviceCommand['ext']): Promise<boolean> {
    if (MDemoHandler.isDemo()) return Promise.resolve(true);
    return new Promise((resolve) => {
      new MStateControl(this.device, () => resolve(false)).exec(commandOf(value, ext), () => resolve(true));
    });
  }
}
