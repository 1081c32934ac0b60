/**
 * How stored records name a device. What the gateways run knows devices by their ids there, and other gateways by the
 * number that the primary gave them: the same for every phone of the home.
 */
import { SystemData } from '../../../modules/systemdata';
import { homeOf, isSame } from '../../../modules/systemdata/identity';
import {
  type DeviceReference,
  HMIP,
  isMeant,
  kindOf,
  type ReferenceKind,
} from '../../../modules/systemdata/identity/references';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';

export type { DeviceReference, ReferenceKind };
export { isMeant, kindOf };

/** The field by which an entry names another gateway than the primary; nothing for a device that it doesn't know. */
export function gatewayPart({ info }: DeviceRecord, ids: GatewayIds): { gateway?: string } | null {
  const isEverywhere = ['code', 'cloud'].includes(kindOf(info));
  const id = isEverywhere ? '' : ids.idOf(homeOf(info));
  return id === null ? null : id ? { gateway: id } : {};
}

const MAKERS: Record<ReferenceKind, (info: DeviceInfo, gateway: { gateway?: string }) => DeviceReference> = {
  radio: ({ sid, type, address }, gateway) => ({
    device: { ...(sid ? { id: String(sid) } : { sys: type, address }), ...gateway },
  }),
  code: ({ id }) => ({ id }),
  lan: ({ id }, gateway) => ({ id, ...gateway }),
  group: ({ id }, gateway) => ({ group: id, ...gateway }),
  cloud: ({ id, module }) => ({ device: { mod: 'cloud', sys: module, data: { device: id } } }),
};

/** Nothing for a device that can't take part: without an id, or behind a gateway that the primary doesn't know. */
export function referenceTo(device: DeviceRecord, ids: GatewayIds): DeviceReference | null {
  const { info } = device;
  const kind = kindOf(info);
  const gateway = gatewayPart(device, ids);
  const hasName = !!info.id || (kind === 'radio' && !!(info.sid || info.address));
  return gateway && hasName ? MAKERS[kind](info, gateway) : null;
}

/**
 * Nothing when this app doesn't have the device: the record keeps the reference as it is. Several may share their name,
 * such as the receivers on one remote control: of these the one that `fits` what is said of it.
 */
export function deviceOf(
  reference: DeviceReference | null | undefined,
  ids: GatewayIds,
  fits?: (info: DeviceInfo) => boolean,
): DeviceRecord | undefined {
  const devices = reference ? SystemData.getDevices((device) => isMeant(reference, device, ids)) : [];
  return (devices.length > 1 && fits && devices.find(({ info }) => fits(info))) || devices[0];
}

/** Whether the named gateway is no longer connected to the primary, which makes the device unknown. */
export function isDisconnected({ device, gateway = device?.gateway }: DeviceReference, ids: GatewayIds): boolean {
  return ids.indexOf(gateway) === undefined && !ids.has(gateway);
}

/** Whether two references mean one device, also one that this app doesn't have. */
export function sameDevice(one: DeviceReference, other: DeviceReference, ids: GatewayIds): boolean {
  const known = deviceOf(one, ids);
  if (known) return isMeant(other, known, ids);
  return JSON.stringify(identity(one, ids)) === JSON.stringify(identity(other, ids));
}

/** What names the device, without the fields that records add. */
function identity({ device, id, group, gateway }: DeviceReference, ids: GatewayIds): unknown[] {
  const place = device?.gateway ?? gateway;
  const at = ids.indexOf(place) ?? String(place);
  if (device?.data) return [device.mod, device.sys, String(device.data.device ?? device.data.id)];
  if (device)
    return ['radio', at, ...(isSame(device.id, device.id) ? [String(device.id)] : [device.sys, device.address])];
  return group === undefined ? ['id', at, String(id)] : ['group', at, String(group)];
}

/** Members of a device group name radio devices by their address, and say what kind of thing each is. */
export function memberOf(
  device: DeviceRecord,
  memberClass: string | undefined,
  ids: GatewayIds,
): DeviceReference | null {
  const { info } = device;
  const kind = kindOf(info);
  const reference = referenceTo(device, ids);
  if (!reference || kind === 'group' || (kind === 'radio' && !info.address)) return null;
  if (kind === 'cloud') return info.commands ? { device: { type: memberClass, ...reference.device } } : null;
  if (kind !== 'radio') return { id: info.id };
  const sys = info.address?.includes(HMIP) ? HMIP : info.type;
  return { device: { type: memberClass, sys, address: info.address, ...gatewayPart(device, ids) } };
}

/** Targets of a link also say which system they belong to. */
export function targetOf(device: DeviceRecord, ids: GatewayIds): DeviceReference | null {
  const { sid, address, gateway } = device.info;
  const reference = referenceTo(device, ids);
  switch (reference && kindOf(device.info)) {
    case 'radio':
      return sid ? { device: { ...reference!.device, sys: 'uxa', address } } : reference;
    case 'lan':
      return { ...reference, sys: 'uxa', address };
    case 'cloud': {
      const { data, ...part } = reference!.device!;
      return { device: { ...part, data: { ...data, ...(gateway !== undefined && { gateway }) } } };
    }
    default:
      return reference;
  }
}
