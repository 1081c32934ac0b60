/** Device groups, which the primary gateway keeps. The app's record goes when that has none under its number. */
import { CODES } from '../../../modules/gateway';
import { groupLookup } from '../../../modules/gateway/systems/groups';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { isSame, isSameIndex } from '../../../modules/systemdata/identity';
import { sameContent } from '../../core/format';
import { type GatewayError, type GatewayObject, gatewayError } from '../../core/gateway';
import { own } from '../../core/own';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { ask, MGateway } from '../gateway';
import { listShelf } from '../keeping';
import { readSingle } from '../single-record';
import { isStillStored } from '../stored-gateways';
import type { GroupMember } from './group-members';

export interface GatewayGroup {
  type?: string;
  /** Absent while the group has no members. */
  devices?: GroupMember[];
  [field: string]: unknown;
}

/** What the gateway has told of a group. */
export function rememberMembers(device: DeviceRecord, { devices = [] }: GatewayGroup): void {
  if (sameContent(device.info._members, devices)) return;
  device.info._members = structuredClone(devices);
  SystemData.saveDevice(device);
}

/**
 * Null when it has gone: a gateway that is busy may refuse to tell of it, and lists it all the same. One without any list is
 * new, or is being restored: there nobody has deleted a group.
 */
export async function getGroup(
  gateway: GatewayObject,
  { id }: DeviceInfo,
): Promise<[GatewayError] | [null, GatewayGroup | null]> {
  const [unread, group] = await readSingle(gateway, recordPath('grp', id));
  if (unread) return [unread];
  if (group) return [null, group];
  const [error, groups] = await ask(gateway, '/api/groups');
  return error ? [error] : [null, own(groups, String(id)) ?? null];
}

/** Takes a group out of the app that its gateway no longer has. */
export function forgetGroup({ index }: DeviceRecord): void {
  SystemData.removeDevices((device) => device.index === index, { records: true, unlearn: false });
  MEvents.trigger(MEvents.DEVICE_DELETED, index);
}

/** None once another configuration was loaded: its gateways have the same indexes. */
const groupsAt = ({ _gateway }: GatewayObject): DeviceRecord[] =>
  _gateway && isStillStored(_gateway)
    ? SystemData.getDevices(
        ({ info }) => info.common_type === 'grp' && !!info.id && isSameIndex(info.gateway, _gateway.index),
      )
    : [];

/** Whoever dims a group sends many commands in a row. After the clock was set back, a look is old as well. */
const FRESH = 3000;
const seen = new Map<string, number>();

groupLookup.refusal = async (gateway, info) => {
  const name = `${gateway._mac} ${info.id}`;
  if (Math.abs(Date.now() - (seen.get(name) ?? 0)) < FRESH) return null;
  const [error, there] = await getGroup(gateway, info);
  if (error) return error;
  // Groups never change their type: a number that shutters have got by now must not hear what was meant for lamps.
  if (there && isSame(there.type ?? info.type, info.type)) {
    seen.set(name, Date.now());
    return null;
  }
  for (const device of groupsAt(gateway)) if (!there && device.info.id === info.id) forgetGroup(device);
  // After what the row says of a command that failed.
  setTimeout(() => MNoty.warning(text('t_gone')));
  return gatewayError(CODES.noFile, 'the group has gone');
};

/** Rows are drawn by the dozen: one look serves them all. */
const PERIOD = 10_000;
let looked = Number.NEGATIVE_INFINITY;

/** Groups that another phone has deleted leave the app. */
export async function followGroups({ info }: DeviceRecord): Promise<void> {
  const gateway = MGateway.getUXA(MGateway.getGatewayByIndex(info.gateway));
  if (!gateway || performance.now() - looked < PERIOD) return;
  looked = performance.now();
  const known = await listShelf<GatewayGroup>(gateway, 'grp')
    .read()
    .catch(() => null);
  if (!known) return;
  for (const device of groupsAt(gateway)) {
    const listed = known[device.info.id!];
    if (listed) rememberMembers(device, listed);
    else if ((await getGroup(gateway, device.info))[1] === null) forgetGroup(device);
  }
}
