/** Gives gateways their places: in the file on each, at the primary that has to know its secondaries, and in the records. */
import { SystemData } from '../../modules/systemdata';
import type { GatewayError, GatewayObject, Reply } from '../core/gateway';
import type { GatewayRecord } from '../core/records';
import { endAlarm, wakeAlarmKeys } from './alarm/handover';
import { prepareAlarm } from './alarm/preparation';
import { MGateway, uxaGateways } from './gateway';
import { lacksRole, loadGatewayConfig, type RoleFile, saveGatewayConfig } from './gateway-files';
import { readGatewayIds } from './gateway-ids';
import { noteSettled, register } from './registration';
import { followCopies } from './small/codes';
import { isStillStored, storeInfo } from './stored-gateways';

/** What a search for the primary, or a choice, comes to. */
export type FoundPrimary = [GatewayError | null, GatewayRecord | null];

export const includes = (records: GatewayRecord[], one: GatewayRecord): boolean =>
  records.some(({ index }) => index === one.index);

export function saveRole(record: GatewayRecord, isPrimary: boolean): void {
  if (!isStillStored(record)) return;
  const former = isPrimary ? SystemData.getGateways(({ info }) => !!info._primary) : [];
  for (const { info } of former) delete info._primary;
  const role = { _primary: isPrimary || undefined, _secondary: !isPrimary || undefined };
  Object.assign(record.info, role);
  // The gateway may have taken long: the user has changed its name meanwhile, or its token has come.
  storeInfo(MGateway.getGatewayByIndex(record.index)!, role);
  if (isPrimary && !includes(former, record)) void followCopies();
}

/** Makes a gateway the home's primary, the first or a new one. */
export async function makePrimary(primary: GatewayRecord): Promise<GatewayError | null> {
  const [error] = await choosePrimary(primary, uxaGateways());
  if (!error) await prepareAlarm(primary);
  return error;
}

export async function choosePrimary(primary: GatewayRecord, records: GatewayRecord[]): Promise<FoundPrimary> {
  const [error] = await giveRole(MGateway.getUXA(primary)!, primary, true);
  return error ? [error, null] : gatherAround(primary, records);
}

/** All others become its secondaries, the K3 gateways first. One that refuses doesn't stop the next. */
export async function gatherAround(primary: GatewayRecord, records: GatewayRecord[]): Promise<FoundPrimary> {
  const others = records.filter((record) => record.index !== primary.index && MGateway.isSecondaryCandidate(record));
  for (const isNext of [MGateway.isK3, MGateway.isK2]) {
    for (const record of others.filter(isNext)) await makeSecondary(MGateway.getUXA(record)!, record);
  }
  return [null, primary];
}

/** False for one that is a primary itself: it has rules of its own, and only the user can give it another place. */
export async function makeSecondary(gateway: GatewayObject, record: GatewayRecord): Promise<boolean> {
  const [error, role] = await loadGatewayConfig(gateway);
  noteSettled(record, !error);
  if (!error && role.type !== 'primary') await giveRole(gateway, record, false, role);
  return role.type !== 'primary';
}

/** Before the role changes: by that whoever tries again, after a lost answer or a new start, sees what is left to do. */
async function handOverAlarm(
  gateway: GatewayObject,
  record: GatewayRecord,
  { type: former }: RoleFile,
  type: RoleFile['type'],
): Promise<GatewayError | null> {
  if (former === type || !MGateway.isK3(record)) return null;
  // One without a role may have been restored from the backup of a main gateway.
  if (type === 'secondary') return endAlarm(gateway, record);
  return former ? wakeAlarmKeys(gateway) : null;
}

/** The record follows once the gateway has its role; a secondary also has to be known to the primary. */
export async function giveRole(
  gateway: GatewayObject,
  record: GatewayRecord,
  isPrimary: boolean,
  known?: RoleFile,
): Promise<[GatewayError | null, Reply?]> {
  const [unread, role] = known ? [null, known] : await loadGatewayConfig(gateway);
  const type = isPrimary ? 'primary' : 'secondary';
  const failed = unread ?? (await handOverAlarm(gateway, record, role, type));
  const [error, saved] =
    failed || role.type === type ? [failed, role] : await saveGatewayConfig(gateway, { ...role, type });
  noteSettled(record, !error);
  if (error) return [error];
  const primary = MGateway.getLocalPrimary();
  if (!isPrimary && !primary) return [null, saved];
  const result: [GatewayError | null, Reply?] = isPrimary
    ? [null, saved]
    : await register(MGateway.getUXA(primary)!, record);
  saveRole(record, isPrimary);
  return result;
}

/**
 * Those that never got their place, as one of the two was locked or off or the app ended meanwhile, and those that have lost
 * it. One that another phone has taken out of the primary has neither role nor entry, and stays out.
 */
export async function completeSecondaries(primary: GatewayRecord, records = uxaGateways()): Promise<void> {
  const [error, ids] = await readGatewayIds(MGateway.getUXA(primary)!);
  if (error) return;
  for (const record of records) {
    if (record.index === primary.index || !MGateway.isSecondaryCandidate(record)) continue;
    const gateway = MGateway.getUXA(record)!;
    const isKnown = ids.entriesOf(record).length > 0;
    const isHalf = async (): Promise<boolean> =>
      isKnown ? lacksRole(gateway) : (await loadGatewayConfig(gateway))[1].type === 'secondary';
    if (!record.info._secondary || (await isHalf())) await makeSecondary(gateway, record);
  }
}
