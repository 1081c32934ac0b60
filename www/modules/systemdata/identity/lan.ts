/**
 * Devices on the LAN have a number at the gateway that drives them. When another phone deletes one, the next new device
 * gets its number: what they have told of themselves decides which one is meant, before anything is sent by the number.
 */
import { type Done, type GatewayError, type GatewayObject, gatewayError } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import { isRecord } from '../../../script/core/readers';
import type { DeviceInfo, DeviceRecord, GatewayInfo, GatewayRecord, ToldDevice } from '../../../script/core/records';
import { orEmpty } from '../../gateway/records';
import { SystemData } from '..';
import { isBehind } from '.';
import { isSame, isSameIndex } from './same';

export const isOnLan = ({ sys, mod, common_type }: DeviceInfo): boolean =>
  sys === 'uxa' && !!mod && common_type !== 'grp';

/** Two hubs of a kind are told apart by their addresses, which older records hold as `ip`. */
export const isSameHub = (one: Partial<GatewayInfo>, other: Partial<GatewayInfo>): boolean =>
  isSame(one.type, other.type) && isSame(one.address ?? one.ip, other.address ?? other.ip);

type Kept = Record<string, ToldDevice>;

/** The vendor and the hub. The gateway may know a device under another type than the app. */
const ORIGIN = ['mod', 'gid'];
/** Fields that stay the same when the device gets another address. */
const LASTING = ['uuid', 'mac'];

/** Nothing when one of them doesn't tell. */
function agree(one: ToldDevice, other: ToldDevice, field: string): boolean | undefined {
  const isTold = [one, other].every((info) => String(info[field] ?? '') !== '');
  return isTold ? isSame(one[field], other[field]) : undefined;
}

type Fits = (address?: boolean) => boolean;

/** Whether both tell of one device. By its address it is known only where they don't tell what lasts. */
export function isSameLanDevice(one: ToldDevice, other: ToldDevice, fits: Fits = (address) => !!address): boolean {
  if (ORIGIN.some((field) => agree(one, other, field) === false)) return false;
  const lasting = LASTING.map((field) => agree(one, other, field)).find((isIt) => isIt !== undefined);
  return lasting ?? fits(agree(one, other, 'address'));
}

function idIn(kept: Kept, info: ToldDevice): string | undefined {
  const there = own(kept, info.id);
  // Another phone may have told the gateway the device's new address.
  const fits: Fits = (address) => address !== false || !!agree(info, there!, 'name');
  if (there && isSameLanDevice(info, there, fits)) return String(info.id);
  const found = Object.keys(kept).find((id) => isSameLanDevice(info, kept[id]!));
  // The list may lack the device for a moment, and a command to a number that no device has does nothing.
  return found ?? (there || info.id === undefined ? undefined : String(info.id));
}

/** Whoever dims a lamp sends many commands in a row. After the clock was set back, a list is old as well. */
const FRESH = 3000;
const read = new Map<string, { kept: Kept; time: number }>();

function readKept(gateway: GatewayObject): Promise<Kept> {
  return new Promise((resolve, reject) => {
    const take: Done = (error, reply) => {
      if (error) return reject(error);
      const kept = Object.fromEntries(Object.entries(Object(reply)).filter(([, record]) => isRecord(record))) as Kept;
      read.set(gateway._mac, { kept, time: Date.now() });
      renewRecords(gateway, kept);
      resolve(kept);
    };
    gateway._executeRequest('/api/devices', null, null, orEmpty(take));
  });
}

/** A record whose number is another device's now goes on without one: no state of the other is shown as its own. */
function renewRecords({ _gateway }: GatewayObject, kept: Kept): void {
  const isStored = ({ index, info }: GatewayRecord): boolean =>
    index === _gateway?.index && isSame(info.mac, _gateway.info.mac);
  if (!_gateway || !SystemData.getGateways(isStored).length) return;
  for (const device of SystemData.getDevices((one) => isOnLan(one.info) && isBehind(one, _gateway))) {
    const { id, ...info } = device.info;
    const now = idIn(kept, device.info);
    if (now === id || isSame(now, id)) continue;
    SystemData.saveDevice({ ...device, info: { ...info, ...(now !== undefined && { id: now }) } });
    SystemData.dropStates?.(device.index);
  }
}

/** The records follow what the gateway tells. */
export const renewLanIds = (gateway: GatewayObject): Promise<unknown> => readKept(gateway).catch(() => null);

/** The error's code when the gateway no longer has the device. */
export const GONE = 'gone';

/** The device's number, or an error when it has none, or the gateway doesn't tell. */
export function lanId(
  gateway: GatewayObject,
  info: ToldDevice,
  done: (error: GatewayError | null, id: string) => void,
): void {
  // Without a number the device is to be added: the last list may hold it though it was deleted since.
  const last = info.id === undefined ? undefined : read.get(gateway._mac);
  const known = last && Math.abs(Date.now() - last.time) < FRESH ? idIn(last.kept, info) : undefined;
  if (known !== undefined) return done(null, known);
  readKept(gateway).then(
    (kept) => {
      const id = idIn(kept, info);
      done(id === undefined ? gatewayError(GONE, 'the gateway no longer has the device') : null, id ?? '');
    },
    (error: GatewayError) => done(error, ''),
  );
}

const TOLD = [...ORIGIN, 'address', 'name'];

/**
 * Whether the gateway has all devices that the app knows behind a hub. They are what such a hub is known by when it has no
 * login and another phone has told the gateway its new address.
 */
export async function hasDevicesOf(gateway: GatewayObject, hub: GatewayInfo): Promise<boolean> {
  const isBehindIt = ({ info }: DeviceRecord): boolean =>
    isSame(info.gid, hub.id) && isSameIndex(info.gateway, hub.gateway);
  const known = SystemData.getDevices((device) => isOnLan(device.info) && isBehindIt(device));
  if (!known.length) return false;
  const kept = Object.values(await readKept(gateway));
  return known.every(({ info }) => kept.some((told) => TOLD.every((field) => agree(info, told, field))));
}

/** All devices of a hub that the gateway has, whoever added them. */
export function lanIdsBehind(
  gateway: GatewayObject,
  mod: string,
  { id }: Pick<GatewayInfo, 'id'>,
  done: (error: GatewayError | null, ids: string[]) => void,
): void {
  readKept(gateway).then(
    (kept) => {
      const behind = Object.entries(kept).filter(([, told]) => isSame(told.gid, id) && isSame(told.mod, mod));
      done(
        null,
        behind.map(([key]) => key),
      );
    },
    (error: GatewayError) => done(error, []),
  );
}
