/** The settings of a device as a page, with the star that makes it a favourite. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MDeviceSettingsViewFactory } from '../../devices/settings/factory';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';

const PAGE = 'device-settings';
const star = ({ info }: DeviceRecord): string => `favorites/${info._isFav ? 'active' : 'inactive'}.png`;

export async function openDeviceSettings(index: number): Promise<void> {
  const device = SystemData.getDevice(index);
  if (!device) return;
  const view = await MDeviceSettingsViewFactory.getView(device);
  // The screen may have been loaded first, and the second tap of an impatient user with it.
  if (MPageHandler.has(PAGE)) return;
  const page: MViewPage = new MViewPage({
    id: PAGE,
    icon: `icons/devicetypes/${MDeviceGroupFactory.get(device) ?? 'other'}.png`,
    title: device.name,
    view,
    iconRight: {
      icon: star(device),
      label: MUI.text('favorites'),
      callback: () => {
        device.info._isFav = !device.info._isFav;
        SystemData.saveDevice(device);
        const image = page.header?.getView().querySelector<HTMLImageElement>('.nav.right img');
        if (image) image.src = MUI.icon(star(device));
        MEvents.trigger(device.info._isFav ? MEvents.FAVORITE_ADDED : MEvents.FAVORITE_DELETED, device.index);
      },
    },
  });
}
