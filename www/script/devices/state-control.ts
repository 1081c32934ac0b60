/** The one place where a device's view reads and writes states and sends commands. */
import { CommandHandler, mayRepeat } from '../../modules/commandhandler';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import type { DeviceCommand, DeviceInfo, DeviceRecord, StateValue } from '../core/records';
import { storage } from '../core/storage';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';

/** How long a command on its second try, and whatever follows it, goes by the cloud. */
const CLOUD_RETRY = 1000;

export class MStateControl {
  private underWay = 0;

  /**
   * With `_errorCallback` a failed command is told there, without it `done` is called as after a success. `_onWaiting`
   * hears when the first command goes out and when the last one has its answer.
   */
  constructor(
    private readonly _device: DeviceRecord,
    private readonly _errorCallback?: (error: unknown) => void,
    private readonly _onWaiting?: (isWaiting: boolean) => void,
  ) {}

  /** "?" stands for a state that has not come in yet. */
  get(name?: string): StateValue {
    return CommandHandler.getCurrentState(this.keyOf(name));
  }
  set(name: string | undefined, value: StateValue): void {
    CommandHandler.setState(this.keyOf(name), value);
  }
  private keyOf(name?: string): string {
    return `${this._device.index}:${name || 'state'}`;
  }

  /** In demo mode nothing is sent and nothing is called. */
  exec(command: DeviceCommand, done?: () => void): void {
    if (MDemoHandler.isDemo()) return;
    // That the last command failed is no longer true once this one succeeds.
    MNoty.outlived();
    if (!this.underWay++) this._onWaiting?.(true);
    this.send(command, done, false);
  }
  /** What follows a command at once belongs to the same wait. */
  private answered(tell?: () => void): void {
    try {
      tell?.();
    } finally {
      if (!--this.underWay) this._onWaiting?.(false);
    }
  }

  private send(command: DeviceCommand, done: (() => void) | undefined, isRetry: boolean): void {
    const { info, index } = this._device;
    const addressed = info.mod ? { ...command, id: info.id } : command;
    // Commands that wait for this one fail with it, and follow it to the cloud.
    const mayGoByCloud = !isRetry && mayUseCloud(info);
    CommandHandler.execute(index, addressed, false, (error) => {
      if (!error || !this._errorCallback) this.answered(done);
      else if (!mayGoByCloud || !mayRepeat(info, command, error)) this.answered(() => this._errorCallback?.(error));
      else {
        MRemoteHandler.useCloudFor(CLOUD_RETRY);
        this.send(command, done, true);
      }
    });
  }
}

export const commandOf = (value: string, ext?: DeviceCommand['ext']): DeviceCommand =>
  ext === undefined ? { value } : { value, ext };

/** Devices behind outside clouds are reached through the cloud anyway: a second try would be the same once more. */
const mayUseCloud = ({ sys }: DeviceInfo): boolean =>
  sys !== 'cloudservice' && storage.getItem('auto_use_cloud_access') === 'true' && !MRemoteHandler.isRemote();

export function warnUnreachable(device: DeviceRecord): void {
  MNoty.warning(text('error_device_not_reachable', { '%s': device.name }));
}

/** Some gateways tell their states as text. */
export const isTrue = (value: unknown): boolean => value === true || value === 'true';
/** Null for a state that tells no number. */
export const numberIn = (value: StateValue): number | null =>
  value === '' || Number.isNaN(Number(value)) ? null : Number(value);
