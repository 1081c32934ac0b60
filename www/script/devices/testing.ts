/** Records and taps for the tests of device views. */
import { SystemData } from '../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayInfo } from '../core/records';

export const info = (fields: Partial<DeviceInfo>): DeviceInfo => ({ sys: 'uxa', ...fields });

/** A tap by the keyboard, which everything that can be tapped answers. */
export function press(element: Element | null | undefined): void {
  if (!element) throw new Error('nothing to press');
  element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
}

let count = 0;
/** A stored device with an address of its own. */
export function storedDevice(fields: Partial<DeviceInfo>, name = 'Lamp', room?: number): DeviceRecord {
  const device = SystemData.addDevice({ name, room, info: info({ address: `A${++count}`, ...fields }) });
  if (!device) throw new Error('refused as a duplicate');
  return device;
}

/** A home with nothing but one gateway. */
export function emptyHome(gateway: Partial<GatewayInfo> = {}): void {
  SystemData.reset();
  SystemData.addGateway('Home', { sys: 'uxa', hwv: 'C1', ip: '10.0.0.1', ...gateway });
}
