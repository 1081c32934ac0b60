/** The list of cameras, which cameras join while it is open. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { addDevice } from '../adding';
import { MDevicesListView } from './devices';

/** Door stations have a camera too. */
const isCamera = (device: DeviceRecord): boolean =>
  MDeviceGroupFactory.get(device) === 'cam' || ['doorbird', 'ivideon'].includes(device.info.module ?? '');
/**
 * A new selection at each call; a device stored later is missing from an array handed out before.
 */
const cameras = (): DeviceRecord[] => SystemData.getDevices(isCamera);

export function cameraList(): MDevicesListView {
  const list = new MDevicesListView().showDevices(cameras()).setEmptyInfo({
    title: text('cams'),
    description: text('no_cams'),
    icon: 'icons/add.png',
    actionText: text('add'),
    callback: () => addDevice('cam'),
  });
  // The cameras are selected again before the list is redrawn, or the new one would be left out.
  // The subscription belongs to the list's own scope, not to the caller.
  list.scope.add(MEvents.on(MEvents.DEVICE_ADDED, () => list.showDevices(cameras()).recreate()));
  return list;
}
