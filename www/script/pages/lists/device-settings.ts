/** The settings of a device as a page, with the star that makes it a favourite. */
import { SystemData } from '../../../modules/systemdata';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MDeviceSettingsViewFactory } from '../../devices/settings/factory';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { type MViewPage, openOnce } from '../../ui/viewpage';

export async function openDeviceSettings(index: number): Promise<void> {
  const device = SystemData.getDevice(index);
  if (!device) return;
  const view = await MDeviceSettingsViewFactory.getView(device);
  const icon = `icons/devicetypes/${MDeviceGroupFactory.get(device) ?? 'other'}.png`;
  const page: MViewPage | undefined = openOnce({
    id: 'device-settings',
    icon,
    title: device.name,
    view,
    iconRight: {
      icon: 'favorites/inactive.png',
      label: MUI.text('favorites'),
      callback: () => {
        device.info._isFav = !device.info._isFav;
        SystemData.saveDevice(device);
        page?.header?.showStar(device.info._isFav);
        MEvents.trigger(device.info._isFav ? MEvents.FAVORITE_ADDED : MEvents.FAVORITE_DELETED, index);
      },
    },
  });
  page?.header?.showStar(!!device.info._isFav);
  // Some settings are saved one by one, with the page still open.
  const rename = (): void => page?.header?.update({ icon, title: SystemData.getDevice(index)?.name });
  page?.scope.add(MEvents.on(MEvents.DEVICE_EDITED, rename));
}
