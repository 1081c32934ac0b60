/** The one place where a device's view reads and writes states and sends commands. */
import { CommandHandler, mayRepeat, outcomeOf } from '../../modules/commandhandler';
import type { GatewayError } from '../core/gateway';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import { type DeviceCommand, type DeviceInfo, type DeviceRecord, isKnown, type StateValue } from '../core/records';
import { storage } from '../core/storage';
import { closedBy, MGateway, warnProtected } from '../services/gateway';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';
import { by, choose, type ViewChoice } from './choice';
import { afterCommand } from './reads';

type Read = ReturnType<typeof afterCommand>;

/** The command that has failed last, and when. */
let lastFailure = { command: '', at: 0 };
/** Whether the user still reads that a command has failed. The clock may have been set back since. */
export const isFailureNew = (): boolean => Math.abs(Date.now() - lastFailure.at) < 3000;

/** Milliseconds for which all commands go by the cloud once one had to be tried again there. */
const CLOUD_RETRY = 1000;

export class MStateControl {
  private underWay = 0;

  /**
   * With `_errorCallback` a failed command is told there, without it `onDone` is called as after a success. `_onWaiting`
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

  /** In demo mode nothing is sent and nothing is called: the device only seems to do it. */
  exec(command: DeviceCommand, onDone?: () => void): void {
    if (MDemoHandler.isDemo()) {
      const outcome = outcomeOf(this._device.info, command, (state) => this.get(state));
      for (const [state, value] of Object.entries(outcome)) this.set(state, value);
      return;
    }
    if (!this.underWay++) this._onWaiting?.(true);
    this.send(command, onDone, afterCommand(this._device, command), false);
  }
  /** What follows a command at once belongs to the same wait. */
  private answered(tell?: () => void): void {
    try {
      tell?.();
    } finally {
      if (!--this.underWay) this._onWaiting?.(false);
    }
  }

  private send(command: DeviceCommand, onDone: (() => void) | undefined, read: Read, isRetry: boolean): void {
    const { info, index } = this._device;
    const name = `${index} ${command.value}`;
    const addressed = info.mod ? { ...command, id: info.id } : command;
    // Commands that wait for this one fail with it, and follow it to the cloud.
    const mayGoByCloud = !isRetry && mayUseCloud(info);
    const answer = (error?: unknown): void => {
      if (error && this._errorCallback && mayGoByCloud && mayRepeat(info, command, error)) {
        MRemoteHandler.useCloudFor(CLOUD_RETRY);
        return this.send(command, onDone, read, true);
      }
      // An older "down" that arrives says nothing of a "stop" that didn't.
      if (!error && name === lastFailure.command) MNoty.succeeded(index);
      this.answered(error && this._errorCallback ? () => this.failed(name, error) : onDone);
      read();
    };
    CommandHandler.execute(index, addressed, false, answer, true);
  }
  /** The view says that the device can't be reached. Where the gateway wants its password, the user can do something. */
  private failed(command: string, error: unknown): void {
    lastFailure = { command, at: Date.now() };
    this._errorCallback?.(error);
    const gateway = MGateway.getGatewayByIndex(this._device.info.gateway);
    if (gateway && closedBy(error as GatewayError) === 'gatewayPwProtected') warnProtected(gateway);
  }
}

export const commandOf = (value: string, ext?: DeviceCommand['ext']): DeviceCommand =>
  ext === undefined ? { value } : { value, ext };

/**
 * What opens the house, by vendor, gets no second try: the first may have arrived with only its answer lost, and somebody
 * may have closed the door since.
 */
const sentOnce: ViewChoice = by('mod', {
  'hautau winkhaus': 'always',
  siegenia: by('subtype', { 'geniusA geniusB': null }, 'always'),
});

/** The cloud leads to gateways. Devices behind outside clouds, and those that the phone drives itself, have one way. */
const mayUseCloud = (info: DeviceInfo): boolean =>
  !CommandHandler.drivers.has(info.sys) &&
  !choose(sentOnce, info) &&
  storage.getItem('auto_use_cloud_access') === 'true' &&
  !MRemoteHandler.isRemote();

export function warnUnreachable(device: DeviceRecord): void {
  MNoty.about(device.index).warning(text('error_device_not_reachable', { '%s': device.name }));
}

/** Some gateways tell their states as text. */
export const isTrue = (value: unknown): boolean => value === true || value === 'true';
/** Others say yes by 1, by "on" or by the name of what was found. A state that isn't known says no: it alarms nobody. */
export const saysYes = (value: unknown): boolean =>
  isKnown(value) && !['', 'false', 'off', '0'].includes(String(value));
/** Null for a state that tells no number. */
export const numberIn = (value: StateValue): number | null =>
  value === '' || Number.isNaN(Number(value)) ? null : Number(value);
