/** What all cards with devices do before one of them is taken. */
import { publicInfo } from '../../../../modules/taskmanager';
import { type DeviceRecord, isBehindCloud } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askDevice, askDevices } from '../../editor/devices';
import type { TaskHome } from '../home';

/** Devices for new elements; nobody is asked to choose the only one. */
export async function chooseDevices<D extends DeviceRecord>(devices: readonly D[]): Promise<readonly D[]> {
  if (!devices.length) MNoty.warning(text('no_available_devices'));
  return devices.length > 1 ? ((await askDevices(devices)) ?? []) : devices;
}

/** Another device for an element. */
export async function changeDevice<D extends DeviceRecord>(
  devices: readonly D[],
  current: D | undefined,
  { title, missing }: { title: TextKey; missing: TextKey },
): Promise<D | undefined> {
  if (devices.length) return askDevice(devices, { title: text(title), current });
  MNoty.warning(text(missing));
  return undefined;
}

/** Whether the gateway can speak to the device: outside clouds need its cloud access. */
export const isReached = ({ info }: Pick<DeviceRecord, 'info'>, home: TaskHome): boolean =>
  !isBehindCloud(info) || home.reachesClouds;

export function warnOfCloud(device: DeviceRecord, home: TaskHome): boolean {
  const isMissing = !isReached(device, home);
  if (isMissing) MNoty.warning(text('cloud_access_missing'));
  return isMissing;
}

/** How an element names its device. */
export const deviceInfo = ({ info }: DeviceRecord) => publicInfo(info);
