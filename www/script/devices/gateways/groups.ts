/** The device groups that the home has devices of, as a menu. */
import { SystemData } from '../../../modules/systemdata';
import { MGateway } from '../../services/gateway';
import { MUI } from '../../ui/mui';
import { catalogFor } from '../catalogs';
import { categoryIcon } from '../catalogs/items';
import { MDeviceGroupFactory } from '../classification/groups';

export interface GroupEntry {
  text: string;
  /** Path of the picture in the theme's folder. */
  icon: string;
  type: string;
}

export const MDeviceGroupListFactory = {
  /** In the order of the first gateway's catalog; groups that it doesn't teach are left to "all". */
  getListElements(): GroupEntry[] {
    const devices = SystemData.getDevices();
    if (!devices.length) return [];
    const first = MGateway.getFirstGw();
    const catalog = catalogFor((first && MGateway.getGatewayType(first)) ?? 'k2');
    const groups = new Set(devices.filter(MDeviceGroupFactory.hasListView).map(MDeviceGroupFactory.get));
    const listed = [...new Set([...Object.keys(catalog?.types ?? {}), 'other', 'input'])].filter((key) =>
      groups.has(key),
    );
    return [
      { text: MUI.text('all_devices'), icon: 'dashboard/devices.png', type: 'all' },
      ...listed.map((key) => ({ text: MUI.text(key), icon: categoryIcon(key), type: key })),
    ];
  },
};
