/**
 * Which device a stored reference means. Groups, rules, scenes and links name radio devices by their id or address at the
 * gateway, and another gateway by the number that the primary gave it.
 */
import type { DeviceInfo, DeviceRecord } from '../../../script/core/records';
import { SystemData } from '..';
import { isBehind, isSame } from '.';

/** Each kind has a form of its own. Learned codes lie on the primary, whichever gateway sends them. */
export type ReferenceKind = 'radio' | 'code' | 'lan' | 'group' | 'cloud';

type Id = string | number;

interface RadioPart {
  /** The device's id on its gateway, its `sid`. Without one its address and radio system name it. */
  id?: Id | null;
  sys?: string;
  address?: string;
  gateway?: Id;
  mod?: string;
  data?: { device?: Id | null; id?: Id | null; [field: string]: unknown };
  [field: string]: unknown;
}
/** Records add fields of their own, which are kept. */
export interface DeviceReference {
  /** Radio devices, and with `mod` those of a cloud. */
  device?: RadioPart;
  /** Devices on the LAN, and learned codes. */
  id?: Id | null;
  group?: Id | null;
  gateway?: Id;
  [field: string]: unknown;
}

/** Turns the primary's number for a gateway into the app's index; without a number that of the primary itself. */
interface GatewayNumbers {
  indexOf(id?: Id): number | undefined;
}

export function kindOf({ common_type, sys, type, mod }: DeviceInfo): ReferenceKind {
  if (common_type === 'grp') return 'group';
  if (sys === 'cloudservice') return 'cloud';
  if (type === 'CODE') return 'code';
  return mod ? 'lan' : 'radio';
}

/** Groups give the newer Homematic devices a system of their own. */
export const HMIP = 'HMIP';

/** Ids are given by each gateway, and for each kind apart. */
function isAt(device: DeviceRecord, named: Id | undefined, numbers: GatewayNumbers): boolean {
  return device.info.gateway === undefined || isBehind(device, { index: numbers.indexOf(named) });
}

function isNamed({ id, sys, address }: RadioPart, info: DeviceInfo): boolean {
  // Some that the gateway reaches by their own address in the network have no other id.
  if (isSame(id, id)) return isSame(id, info.sid) || (!!info.ip && isSame(id, info.id));
  return isSame(address, info.address) && (!sys || [info.type, HMIP].includes(sys));
}

/** Whether a stored reference means this device. Another writer may have left none in its place. */
export function isMeant(reference: DeviceReference | null, device: DeviceRecord, numbers: GatewayNumbers): boolean {
  const { info } = device;
  const { device: part, id, group, gateway } = reference ?? {};
  const kind = kindOf(info);
  if (part?.data) {
    // Devices on the LAN have this form too in older records.
    if (part.mod === 'cloud') return kind === 'cloud' && info.module === part.sys && isSame(part.data.device, info.id);
    return kind === 'lan' && info.mod === part.sys && isSame(part.data.id, info.id);
  }
  if (part) {
    return kind === 'radio' && isNamed(part, info) && isAt(device, part.gateway ?? gateway, numbers);
  }
  if (isSame(group, group)) return kind === 'group' && isSame(group, info.id) && isAt(device, gateway, numbers);
  if (!isSame(id, info.id)) return false;
  return kind === 'code' || (kind === 'lan' && isAt(device, gateway, numbers));
}

/** The devices that a record of this gateway names. Those at others are left out: only the primary knows their numbers. */
export function devicesNamed(references: readonly DeviceReference[], gateway?: number): DeviceRecord[] {
  const numbers = { indexOf: (id?: Id) => (isSame(id, id) ? undefined : gateway) };
  return SystemData.getDevices((device) => references.some((reference) => isMeant(reference, device, numbers)));
}
