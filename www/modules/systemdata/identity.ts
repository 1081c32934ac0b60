/** When two device records mean the same device. */
import type { DeviceInfo } from '../../script/core/records';

const SAME = ['type', 'gateway', 'gid', 'mod', 'module', 'connection'];
const ADDRESSES = ['address', 'sid', 'id'];

const text = (value: unknown): string => String(value ?? '').toLowerCase();
/** A Homematic device has one name of the system when it was taught in here, and another when its gateway told of it. */
const systemOf = ({ sys }: DeviceInfo): string => (text(sys) === 'hm' ? 'uxa' : text(sys));

/** A device without any address is never the same as another. What only one record knows does not tell them apart. */
export function isSameDevice(one: DeviceInfo, other: DeviceInfo): boolean {
  if (systemOf(one) !== systemOf(other) || SAME.some((field) => text(one[field]) !== text(other[field]))) return false;
  const shared = ADDRESSES.filter((field) => text(one[field]) && text(other[field]));
  return shared.length > 0 && shared.every((field) => text(one[field]) === text(other[field]));
}
