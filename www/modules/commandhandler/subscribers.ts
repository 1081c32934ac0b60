/** Who wants to know of which device. Kept by device, so that a state message costs no more in a large home. */
import type { DeviceRecord, StateValue } from '../../script/core/records';
import { guarded, type Subscription } from '../../script/core/scope';

interface Subscriber {
  update(name: string, value?: StateValue): void;
  refresh?(): void;
  noConnection?(): void;
  spinner?(): void;
}
type Notice = 'refresh' | 'noConnection' | 'spinner';

export class Subscribers {
  /**
   * No set in here stays empty: the last subscriber to leave takes its device's entry along. `has`
   * relies on that.
   */
  private byDevice = new Map<number, Set<Subscriber>>();

  /**
   * A subscriber counts once per device, however often it is added, so one `unsubscribe` ends it
   * there. That call reads `devices` again: the list must stay unchanged until then.
   */
  add(devices: DeviceRecord[], subscriber: Subscriber): Subscription {
    for (const { index } of devices) {
      const known = this.byDevice.get(index);
      if (known) known.add(subscriber);
      else this.byDevice.set(index, new Set([subscriber]));
    }
    return {
      unsubscribe: () => {
        for (const { index } of devices) {
          const known = this.byDevice.get(index);
          known?.delete(subscriber);
          if (known?.size === 0) this.byDevice.delete(index);
        }
      },
    };
  }
  has(device: number): boolean {
    return this.byDevice.has(device);
  }
  clear(): void {
    this.byDevice.clear();
  }
  update(device: number, name: string, value: StateValue): void {
    // Goes through a copy, as an update may add or remove subscribers; the live set would also
    // visit the newcomers.
    for (const subscriber of [...(this.byDevice.get(device) ?? [])]) guarded(() => subscriber.update(name, value));
  }
  notify(notice: Notice, device: number): void {
    for (const subscriber of [...(this.byDevice.get(device) ?? [])]) guarded(() => subscriber[notice]?.());
  }
  refreshAll(): void {
    // Whoever listens to three devices is in three sets, but is refreshed once.
    const all = new Set([...this.byDevice.values()].flatMap((known) => [...known]));
    for (const subscriber of all) guarded(() => subscriber.refresh?.());
  }
}
