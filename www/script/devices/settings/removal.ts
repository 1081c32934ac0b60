/** Takes a device off its gateway. The record in the app is another matter. */
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayError, GatewayObject } from '../../core/gateway';
import { XC } from '../../core/host';
import type { DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { confirmed } from '../confirm';

/** The gateway could not reach the device, and so did not forget it. */
const NOT_UNLEARNED = '010002';

const unlearn = (device: DeviceRecord): Promise<GatewayError | null> =>
  new Promise((resolve) => {
    const done = (error: unknown): void => resolve(error as GatewayError | null);
    SystemData.removeDevices(({ index }) => index === device.index, { records: false, unlearn: true, done });
  });

/** False when the gateway keeps the device and the user wants to keep it too. */
export async function unlearned(device: DeviceRecord, gateway: GatewayObject | null): Promise<boolean> {
  const error = await busy(null, () => unlearn(device));
  if (error?.code !== NOT_UNLEARNED || !gateway) return true;
  const system = devicemanager.getSystem(device.info, gateway._gateway);
  if (!system?.forceDelSensor) return true;
  XC.debugf(`SystemData: unlearn device error: ${error.code} ${error.msg}`);
  if (!(await confirmed(text('t_err_delete_device')))) return false;
  const address = device.info.address ?? '';
  await busy(null, () => new Promise<void>((resolve) => system.forceDelSensor?.(gateway, address, () => resolve())));
  return true;
}
