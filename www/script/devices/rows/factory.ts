/** Makes the row of each device. */
import type { DeviceRecord } from '../../core/records';
import { type ViewClass, views } from '../../core/registry';
import { choose } from '../choice';
import { MDeviceGroupFactory } from '../classification/groups';
import type { MListItem } from './list-item';
import { MSimpleListItemView } from './simple';
import { rows } from './tables';

export const MDeviceListItemViewFactory = {
  /** A row that draws itself when it is rendered; none for a device that is never listed. All are made alike. */
  getView(device: DeviceRecord, addLocation = false): MListItem | null {
    if (!MDeviceGroupFactory.hasListView(device)) return null;
    const Row = views.get(choose(rows, device.info) ?? '') as ViewClass<MListItem> | undefined;
    return new (Row ?? MSimpleListItemView)(device, addLocation);
  },
};
