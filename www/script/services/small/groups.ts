/**
 * Device groups, which the primary gateway keeps. It gives the number of a deleted one to the next: a group is known again
 * by its type and its members, which the app's record holds as they were told last.
 */
import { CODES } from '../../../modules/gateway';
import { groupLookup } from '../../../modules/gateway/systems/groups';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import { sameContent } from '../../core/format';
import { type GatewayError, type GatewayObject, gatewayError } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MGateway } from '../gateway';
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

const membersOf = (devices: unknown): unknown[] => (Array.isArray(devices) ? devices : []);

/** Other phones change members too. */
export function isSameGroup(one: GatewayGroup, other: GatewayGroup): boolean {
  const [known, there] = [membersOf(one.devices), membersOf(other.devices)];
  const isShared = known.some((member) => there.some((another) => sameContent(member, another)));
  return String(one.type) === String(other.type) && (isShared || !known.length || !there.length);
}

const isMeant = ({ type, _members }: DeviceInfo, there: GatewayGroup): boolean =>
  isSameGroup({ type, devices: _members as GroupMember[] }, there);

/** What the gateway has told of a group. */
export function rememberMembers(device: DeviceRecord, { devices = [] }: GatewayGroup): void {
  if (sameContent(device.info._members, devices)) return;
  device.info._members = structuredClone(devices);
  SystemData.saveDevice(device);
}

/** The group that the record means; null when it has gone. */
export async function readGroup(
  gateway: GatewayObject,
  info: DeviceInfo,
): Promise<[GatewayError] | [null, GatewayGroup | null]> {
  const [error, group] = await readSingle(gateway, recordPath('grp', info.id));
  if (error) return [error];
  return [null, group && isMeant(info, group) ? group : null];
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

/** Whoever dims a group sends many commands in a row. */
const FRESH = 3000;
const seen = new Map<string, number>();

groupLookup.refusal = async (gateway, info) => {
  const name = `${gateway._mac} ${info.id}`;
  if (Date.now() - (seen.get(name) ?? 0) < FRESH) return null;
  const [error, there] = await readGroup(gateway, info);
  if (there) seen.set(name, Date.now());
  if (error || there) return error;
  for (const device of groupsAt(gateway)) if (device.info.id === info.id) forgetGroup(device);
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
    if (listed && isMeant(device.info, listed)) rememberMembers(device, listed);
    else if ((await readGroup(gateway, device.info))[1] === null) forgetGroup(device);
  }
}
