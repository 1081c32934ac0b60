/** The page of the add-device screen. */
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { ADD_DEVICE, MAddDeviceView } from './screen';

/**
 * While the page is open, another call does nothing: the open page keeps its room and category,
 * and no second one is stacked on it.
 */
export function openAddDevice(room: number, category?: string): void {
  if (MPageHandler.has(ADD_DEVICE)) return;
  const view = new MAddDeviceView(room, category);
  new MViewPage({ id: ADD_DEVICE, icon: 'menu/add_devices.png', title: text('add_device'), view });
}
