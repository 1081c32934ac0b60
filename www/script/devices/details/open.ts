/** Opens the detail screen of a device as a page. */
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceDetailViewFactory } from './factory';

const PAGE = 'device-detail';

/** The screen may have to be loaded first; whoever left the list meanwhile doesn't want it any more. */
export async function openDeviceDetail(device: DeviceRecord, icon: string, owner: Scope): Promise<void> {
  const view = await MDeviceDetailViewFactory.getView(device);
  if (!view || owner.ended || MPageHandler.has(PAGE)) return;
  new MViewPage({ id: PAGE, view, icon, title: device.name });
}
