/** Makes the row of each device. */
import type { DeviceRecord } from '../../core/records';
import { type ViewClass, views } from '../../core/registry';
import { choose } from '../choice';
import { MDeviceGroupFactory } from '../classification/groups';
import type { MListItem } from './list-item';
import { MSimpleListItemView } from './simple';
import { rows } from './tables';

export const MDeviceListItemViewFactory = {
  /** A row that draws itself when it is rendered; none for a device that is never listed. */
  getView(device: DeviceRecord, addLocation = false): MListItem | null {
    if (!MDeviceGroupFactory.hasListView(device)) return null;
    const chosen = choose(rows, device.info);
    const Row = chosen && (views.get(chosen.view) as ViewClass<MListItem> | undefined);
    return Row ? new Row(device, ...chosen.args, addLocation) : new MSimpleListItemView(device, addLocation);
  },
};
