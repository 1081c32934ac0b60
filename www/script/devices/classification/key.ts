/** The word by which a device is classified, whatever system it belongs to. */
import type { DeviceInfo } from '../../core/records';

export function classificationKey({ data, type, module }: DeviceInfo): string {
  return String(data || type || module || '').toLowerCase();
}
