/**
 * Which device is meant? By a gateway's list or message, which names its devices by address and id; and by an address
 * that a new device is to get. Two gateways may use the same one, so whoever knows the gateway says it.
 */
import type { GatewayError, GatewayObject } from '../../../script/core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../../script/core/records';
import { listedDevices } from '../../gateway/kit/addresses';
import { isHub, SystemData } from '..';
import { addressesOf, addressing, isSame, isSameIndex, unitOf } from './same';

export { addressesOf, isSame, isSameDevice, isSameIndex, unitOf } from './same';

type Gateway = Partial<Pick<GatewayRecord, 'index'>>;

/** A device as its gateway names it. */
export interface ListedDevice {
  type?: string;
  adr?: string;
  sid?: string | number;
}

/** The index of the gateway that reaches the device: a hub on the LAN is driven by one. */
export function homeOf({ gateway }: Partial<DeviceInfo>): number | undefined {
  const [hub] = SystemData.getGateways((record) => isSameIndex(record.index, gateway) && isHub(record), true);
  return hub?.info.gateway ?? gateway;
}
export const isBehind = ({ info }: Pick<DeviceRecord, 'info'>, { index }: Gateway): boolean =>
  isSameIndex(info.gateway, index) || isSameIndex(homeOf(info), index);

/** The gateways at this address of the network: those from which a message there may come. */
export const gatewaysAt = (ip: string): GatewayRecord[] => SystemData.getGateways(({ info }) => info.ip === ip);

/** Older records have longer addresses than their gateway tells. */
function isFormOf(told: string, stored: string): boolean {
  const [one, other] = [told.toLowerCase(), stored.toLowerCase()];
  return one.includes(other) || other.includes(one);
}

/**
 * The records that an entry means, several for a device that stands in several rooms. The address decides: gateways give
 * the id of a deleted device to another one. Without `gateways` nobody has told whose entry it is.
 */
export function devicesMeant({ type, adr, sid }: ListedDevice, gateways?: readonly Gateway[] | null): DeviceRecord[] {
  const isHere = (device: DeviceRecord): boolean =>
    (!type || isSame(device.info.type, type)) && (!gateways || gateways.some((gateway) => isBehind(device, gateway)));
  const named = SystemData.findDevices('address', adr).filter(isHere);
  const exact = named.filter(({ info }) => !info.sid || !sid || isSame(info.sid, sid));
  if (named.length) return exact.length ? exact : named;
  return SystemData.findDevices('sid', sid)
    .filter(isHere)
    .filter(({ info }) => !adr || !info.address || isFormOf(adr, info.address));
}

/** Devices of other vendors that a gateway drives have an id there. Learned codes and groups count theirs apart. */
export const lanDevicesMeant = (id: unknown, gateway: Gateway): DeviceRecord[] =>
  SystemData.findDevices('id', id).filter((device) => !!device.info.mod && isBehind(device, gateway));

/** The records that live on an actuator, with whichever of its channels. */
export function devicesOn({ type, address, gateway }: Partial<DeviceInfo>): DeviceRecord[] {
  const unit = unitOf(type, address);
  const isOn = ({ info }: DeviceRecord): boolean =>
    isSame(info.type, type) && addressesOf(info).some((own) => unitOf(type, own) === unit);
  return unit ? SystemData.getDevices((device) => isOn(device) && isBehind(device, { index: gateway })) : [];
}

/** Whether its address may be another device's too. */
export const isCounted = ({ type }: Partial<DeviceInfo>): boolean =>
  !!addressing.get(String(type).toLowerCase())?.areCounted;

/** Tells which of a gateway's entries the app has a record for: also one that lives on another channel or key of it. */
export function knownAt(gateway: Gateway): (entry: ListedDevice) => boolean {
  const nameOf = (type: unknown, address: unknown): string =>
    `${isCounted({ type: String(type) }) ? type : ''} ${unitOf(type, address)}`;
  const own = SystemData.getDevices((device) => isBehind(device, gateway));
  const names = new Set(own.flatMap(({ info }) => addressesOf(info).map((address) => nameOf(info.type, address))));
  return (entry) => names.has(nameOf(entry.type, entry.adr)) || devicesMeant(entry, [gateway]).length > 0;
}

/** Whether another device has this address already. One that a device brings along is the same everywhere. */
export function isTaken(info: Partial<DeviceInfo>): boolean {
  const { type, address: adr, gateway } = info;
  if (isCounted(info)) return devicesMeant({ type, adr }, [{ index: gateway }]).length > 0;
  return SystemData.findDevices('address', adr).some((known) => !isCounted(known.info));
}

/**
 * The addresses of a radio system that no new device may get: those of the app's devices, and those that the gateway lists,
 * where another phone may have taught in more.
 */
export function takenAddresses(
  type: string,
  gateway: GatewayObject,
  done: (error: GatewayError | null, addresses: string[]) => void,
): void {
  listedDevices(gateway, (error, entries) => {
    const own = SystemData.getDevices(({ info }) => isSame(info.type, type)).flatMap(({ info }) => addressesOf(info));
    const listed = entries.filter((entry) => isSame(entry.type, type)).map(({ adr }) => String(adr));
    done(error, [...new Set([...own, ...listed])]);
  });
}
