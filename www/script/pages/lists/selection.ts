/** Which devices a list shows, and in which order. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord, Filter, SceneRecord } from '../../core/records';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { inOrder } from '../order';

/** Whatever is set adds devices; what isn't set adds none. */
export interface Selection {
  all?: boolean;
  /** Index of a room. */
  room?: number;
  group?: string;
  favorites?: boolean;
  devices?: DeviceRecord[];
}

/**
 * The criteria are joined by "or", and keeps then narrows the result. An empty selection gives an
 * empty list.
 */
export function selectDevices(
  { all, room, group, favorites, devices }: Selection,
  keeps: Filter<DeviceRecord> = () => true,
): DeviceRecord[] {
  // Without devices the set is built from undefined and stays empty, so it names nothing.
  const named = new Set(devices?.map(({ index }) => index));
  // Room and group are first checked against undefined: a device without a room would otherwise
  // match a selection that sets none.
  const selected = SystemData.getDevices(
    (device) =>
      (all ||
        (room !== undefined && device.room === room) ||
        (group !== undefined && MDeviceGroupFactory.get(device) === group) ||
        (favorites && !!device.info._isFav) ||
        named.has(device.index)) &&
      keeps(device),
  );
  // With favorites set, the whole list follows _favOrder, so devices added by another criterion
  // and lacking that place come last.
  return inOrder(selected, (device) => (favorites ? device.info._favOrder : device.order));
}

export const favoriteScenes = (keeps: Filter<SceneRecord> = () => true): SceneRecord[] =>
  inOrder(
    SystemData.getScenes((scene) => !!scene._isFav && keeps(scene)),
    (scene) => scene._favOrder,
  );
