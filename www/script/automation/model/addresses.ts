/** Addresses as tasks store them, from the longer or older forms of the records. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { firstEight } from '../../../modules/gateway/kit/addresses';
import type { DeviceInfo } from '../../core/records';
import { MGateway } from '../../services/gateway';

/** `candidate` is the kind of device that the address is compared with. */
export function normalizeAddress(info: Partial<DeviceInfo> | null | undefined, candidate?: string): string {
  const address = String(info?.address ?? '');
  if (!info || !address || info._ver === 'k2+') return address;
  const { storedAddress = firstEight } = devicemanager.speechOf(info);
  return storedAddress(address, { info, isKx: MGateway.isAtKx(info), candidate });
}
