/**
 * Several gateways as one system: the primary keeps the rules, device groups and alarm of all, the others are
 * registered on it as its secondaries. The truth is a file on each gateway, `_primary` and `_secondary` repeat it here.
 */
import { accessHashOf, CODES } from '../../modules/gateway';
import { recordPath } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import type { Done, GatewayError, GatewayObject, Reply } from '../core/gateway';
import type { GatewayRecord } from '../core/records';
import { prepareAlarm } from './alarm/preparation';
import { ask, MGateway, uxaGateways } from './gateway';
import { type RoleFile, readRole, writeRole } from './gateway-files';

type Found = [GatewayError | null, GatewayRecord | null];
type PrimaryDone = (error: GatewayError | null, record: GatewayRecord | null) => void;

export const sameMac = (one: unknown, other: unknown): boolean =>
  String(one ?? '').toLowerCase() === String(other ?? '').toLowerCase();

/** False once the demo has begun, or another configuration was loaded: its gateways have the same indexes. */
export const isStillStored = ({ index, info }: GatewayRecord): boolean =>
  uxaGateways().some((known) => known.index === index && sameMac(known.info.mac, info.mac));

/** Many screens ask for the primary at the start: they share one search. */
let search: Promise<Found> | null = null;

export class MGatewayExtenderHandler {
  getConnectedGateways(primary: GatewayObject, done: Done): void {
    primary._executeRequest('/api/gateways', null, null, done);
  }

  /** The gateways that could become secondaries of this primary. */
  async getFreeGatewayExtender(
    primary: GatewayObject,
    record: GatewayRecord,
    done: (failed: boolean, records: GatewayRecord[]) => void,
  ): Promise<void> {
    const [error, connected] = await ask(primary, '/api/gateways');
    if (error) return done(true, []);
    const taken = [record.info.mac, ...Object.values(connected).map((entry: Reply) => entry.mac)];
    const isFree = ({ info }: GatewayRecord): boolean => !taken.some((mac) => sameMac(mac, info.mac));
    done(false, SystemData.getGateways(MGateway.isSecondaryCandidate).filter(isFree));
  }

  async getGatewayConfig(gateway: GatewayObject, done: Done): Promise<void> {
    done(...(await readRole(gateway)));
  }

  getPrimaryGateway(done?: PrimaryDone): void {
    search ??= findPrimary().finally(() => {
      search = null;
    });
    void search.then((found) => done?.(...found));
  }

  setPrimariesAndSecondaries(records: GatewayRecord[], done?: PrimaryDone): void {
    void assignRoles(records).then((found) => done?.(...found));
  }

  setGateway(gateway: GatewayObject, record: GatewayRecord, isPrimary: boolean, done?: Done): void {
    void giveRole(gateway, record, isPrimary).then((result) => done?.(...result));
  }

  saveLocalGw(record: GatewayRecord, isPrimary: boolean): void {
    if (!isStillStored(record)) return;
    const former = isPrimary ? SystemData.getGateways(({ info }) => !!info._primary) : [];
    for (const { info } of former) delete info._primary;
    record.info[isPrimary ? '_primary' : '_secondary'] = true;
    delete record.info[isPrimary ? '_secondary' : '_primary'];
    SystemData.saveGateway(record);
  }

  /** Registers a secondary on the primary, or tells it the new address or password. */
  saveGatewayExtender(primary: GatewayObject, record: GatewayRecord, done?: Done): void {
    void register(primary, record).then((result) => done?.(...result));
  }

  /** A gateway that was just set up finds its place. */
  async addGateway(records: GatewayRecord[], gateway: GatewayObject, record: GatewayRecord): Promise<void> {
    if (MGateway.getLocalPrimary()) {
      if (MGateway.isSecondaryCandidate(record)) await giveRole(gateway, record, false);
      return;
    }
    const [, primary] = await assignRoles(records);
    if (primary) await prepareAlarm(primary);
  }

  deleteGateway(
    primary: GatewayObject | null,
    id: string | number | null | undefined,
    done: (error: unknown, reply?: Reply) => void,
  ): void {
    if (!primary) done('no_uxa');
    else if (id === undefined || id === null || id === '') done('no_id');
    else primary._executeRequest(recordPath('gtw', id), null, { method: 'POST' }, done);
  }
}

const handler = new MGatewayExtenderHandler();

async function findPrimary(): Promise<Found> {
  const records = uxaGateways();
  const roles: RoleFile['type'][] = [];
  let unread: GatewayError | null = null;
  for (const record of records) {
    const [error, { type }] = await readRole(MGateway.getUXA(record)!);
    if (error?.code === CODES.password) return [error, null];
    if (type === 'primary') {
      handler.saveLocalGw(record, true);
      return assignRoles(records);
    }
    roles.push(type);
    if (MGateway.isPrimaryCandidate(record)) unread ??= error;
  }
  // A secondary has a primary. One that is only away for a moment must not lose its place, and with it the user's rules.
  return unread && roles.includes('secondary') ? [unread, null] : assignRoles(records);
}

/** The first K3 gateway becomes the primary when there is none yet; all others become its secondaries. */
async function assignRoles(records: GatewayRecord[]): Promise<Found> {
  if (!MGateway.hasPrimaryCandidates()) return [null, null];
  const candidates = records.filter(MGateway.isPrimaryCandidate);
  const others = records.filter((record) => !MGateway.isPrimaryCandidate(record));
  let primary = MGateway.getLocalPrimary();
  for (const record of [...candidates, ...others]) {
    const gateway = MGateway.getUXA(record)!;
    if (!primary && MGateway.isPrimaryCandidate(record)) {
      const [error] = await giveRole(gateway, record, true);
      if (error) return [error, null];
      primary = record;
    } else if (primary && record.index !== primary.index && MGateway.isSecondaryCandidate(record)) {
      await giveRole(gateway, record, false);
    }
  }
  return [null, primary];
}

/** The record follows once the gateway has its role; a secondary also has to be known to the primary. */
async function giveRole(
  gateway: GatewayObject,
  record: GatewayRecord,
  isPrimary: boolean,
): Promise<[GatewayError | null, Reply?]> {
  const [unread, role] = await readRole(gateway);
  if (unread) return [unread];
  const type = isPrimary ? 'primary' : 'secondary';
  const [error, saved] = role.type === type ? [null, role] : await writeRole(gateway, { ...role, type });
  if (error) return [error];
  const primary = MGateway.getLocalPrimary();
  if (!isPrimary && !primary) return [null, saved];
  const result: [GatewayError | null, Reply?] = isPrimary
    ? [null, saved]
    : await register(MGateway.getUXA(primary)!, record);
  handler.saveLocalGw(record, isPrimary);
  return result;
}

async function register(
  primary: GatewayObject,
  { index, info }: GatewayRecord,
): Promise<[GatewayError | null, Reply?]> {
  const id = index ?? SystemData.getGateways((known) => sameMac(known.info.mac, info.mac))[0]?.index;
  if (id === undefined) return [null];
  const at = accessHashOf(info);
  const entry = { type: 'uxa', address: info.ip, ...(at && { at }), legacy: false, mac: info.mac };
  return ask(primary, recordPath('gtw', id), entry, { method: 'POST' });
}

MGateway.findPrimary = (done) => handler.getPrimaryGateway(done);
