/** Tells the add-device screen what was taught in. */
import type { DeviceRecord } from '../../../core/records';
import { MEvents } from '../../../ui/events';

/** Shows the settings of one device, or leaves the screen after several. */
export function announceTogether(devices: DeviceRecord[]): void {
  MEvents.trigger(MEvents.DEVICE_ADDED, devices.length === 1 ? devices[0]?.index : undefined);
}

/** Shows the settings of each device once those of the one before are saved. */
export function announceInTurn([first, ...others]: DeviceRecord[]): void {
  if (!first) return;
  const next = (): void => announceInTurn(others);
  MEvents.trigger(MEvents.DEVICE_ADDED, others.length ? [first.index, next] : first.index);
}

/** Shows the settings of the last of several channels. */
export function announceLast(devices: DeviceRecord[]): void {
  MEvents.trigger(MEvents.DEVICE_ADDED, devices.at(-1)?.index);
}
