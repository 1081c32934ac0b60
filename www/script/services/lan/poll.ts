/** Reads the states of those LAN devices that tell nothing by themselves, while a list shows them. */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { groupBy } from '../../core/format';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';

type Restart = () => void;

export class MIpDevicePollHandlerTimer {
  _timer?: ReturnType<typeof setTimeout>;
  _running = false;

  constructor(
    readonly _time: number,
    readonly _callback: (restart: Restart) => void,
  ) {
    this.start();
  }
  start(): void {
    if (this._running) return;
    this._running = true;
    this._timer = setTimeout(() => {
      this._running = false;
      this._callback(() => this.start());
    }, this._time * 1000);
  }
  destroy(): void {
    clearTimeout(this._timer);
    this._running = false;
  }
}

export class MIpDevicePollHandler {
  /** For devices whose gateway isn't known. Made anew each time, as the app may have gone over to the cloud. */
  get _uxa(): GatewayObject | null {
    return MGateway.getUXA(MGateway.getLocalPrimary() ?? MGateway.getFirstGw());
  }
  /** The devices that are asked together, by their period in seconds. */
  readonly _poll = new Map<number, { devices: DeviceRecord[]; timer: MIpDevicePollHandlerTimer }>();

  register(device: DeviceRecord): void {
    const polled = device.info.mod ? devicemanager.getSystem(device.info)?.polled : undefined;
    if (!polled?.types.includes(device.info.type ?? '')) return;
    // Twice as often, so that no state is older than it may be.
    const period = Math.round(polled.period / 2);
    const known = this._poll.get(period);
    if (known) known.devices.push(device);
    else {
      const devices = [device];
      const timer = new MIpDevicePollHandlerTimer(period, (restart) => {
        this.refresh(devices, period);
        restart();
      });
      this._poll.set(period, { devices, timer });
    }
  }

  destroy(): void {
    for (const { timer } of this._poll.values()) timer.destroy();
    this._poll.clear();
  }

  /** Each gateway numbers its devices, and those that were added under a former primary stay there. */
  private refresh(devices: DeviceRecord[], period: number): void {
    const groups = Object.values(groupBy(devices, ({ info }) => String(info.gateway)));
    for (const group of groups) void this.refreshAt(MGateway.getUXAByDevice(group[0]!) ?? this._uxa, group, period);
  }
  /** The gateway's own clock says how old a state is. */
  private async refreshAt(gateway: GatewayObject | null, devices: DeviceRecord[], period: number): Promise<void> {
    if (!gateway) return;
    const states = await new Promise<Record<string, { _T?: unknown }> | undefined>((resolve) =>
      CommandHandler.getStatesBuffered(gateway, resolve),
    );
    if (!states) return;
    const [error, { time }] = await ask(gateway, '/info');
    if (error || !time || !this._poll.has(period)) return;
    for (const device of devices) {
      const state = states[device.info.id ?? ''];
      if (state && Number(time) - Number(state._T) > period) CommandHandler.getStatesForDevice(device);
    }
  }
}
