/** The list of cameras, which cameras join while it is open. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { addDevice } from '../adding';
import { MDevicesListView } from './devices';

const cameras = (): DeviceRecord[] =>
  SystemData.getDevices(
    ({ info: { sys, module } }) => module === 'doorbird' || (sys === 'cloudservice' && module === 'ivideon'),
  );

export function cameraList(): MDevicesListView {
  const list = new MDevicesListView().showDevices(cameras()).setEmptyInfo({
    title: text('cams'),
    description: text('no_cams'),
    icon: 'icons/add.png',
    actionText: text('add'),
    callback: () => addDevice('cam'),
  });
  list.scope.add(MEvents.on(MEvents.DEVICE_ADDED, () => list.showDevices(cameras()).recreate()));
  return list;
}
