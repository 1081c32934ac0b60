/** Reads the states of those LAN devices that tell nothing by themselves, while a list shows them. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { GatewayObject } from '../../core/gateway';
import { own } from '../../core/own';
import type { DeviceRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';

/** By vendor: the kinds that are polled, and every how many seconds their state should be new. */
const POLLED: Record<string, { types: string[]; period: number }> = {
  hautau: { types: ['temperature', 'drive', 'hscd', 'hscdi', 'fan'], period: 20 },
  siegenia: { types: ['fan', 'window', 'door'], period: 20 },
};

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
  /** Made anew each time: the way to it may have changed between home and cloud. */
  get _uxa(): GatewayObject | null {
    return MGateway.getUXA(MGateway.getLocalPrimary() ?? MGateway.getFirstGw());
  }
  /** The devices that are asked together, by their period in seconds. */
  readonly _poll = new Map<number, { devices: DeviceRecord[]; timer: MIpDevicePollHandlerTimer }>();

  register(device: DeviceRecord): void {
    const options = own(POLLED, device.info.mod);
    if (!options?.types.includes(device.info.type ?? '')) return;
    // Twice as often, so that no state is older than the period.
    const period = Math.round(options.period / 2);
    const known = this._poll.get(period);
    if (known) known.devices.push(device);
    else {
      const devices = [device];
      const timer = new MIpDevicePollHandlerTimer(period, (restart) => {
        void this.refresh(devices, period);
        restart();
      });
      this._poll.set(period, { devices, timer });
    }
  }

  destroy(): void {
    for (const { timer } of this._poll.values()) timer.destroy();
    this._poll.clear();
  }

  /** The gateway's own clock says how old a state is. */
  private async refresh(devices: DeviceRecord[], period: number): Promise<void> {
    const gateway = this._uxa;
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
