/**
 * Several gateways as one system: the primary keeps the rules, device groups and alarm of all, the others are
 * registered on it as its secondaries. The truth is a file on each gateway, `_primary` and `_secondary` repeat it here.
 */
import { accessHashOf, CODES } from '../../modules/gateway';
import { type FoundGateway, recordPath } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import type { Done, GatewayError, GatewayObject, Reply } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { prepareAlarm } from './alarm/preparation';
import { ask, MGateway, primaryOrError, sameMac, secondariesIn, uxaGateways } from './gateway';
import { type RoleFile, readRole, writeRole } from './gateway-files';
import { readGatewayIds } from './gateway-ids';
import { foundGateways, searchNetwork } from './search';

type Found = [GatewayError | null, GatewayRecord | null];
type PrimaryDone = (error: GatewayError | null, record: GatewayRecord | null) => void;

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
    const taken = [record.info.mac, ...secondariesIn(connected).map(({ mac }) => mac)];
    const isFree = ({ info }: GatewayRecord): boolean => !taken.some((mac) => sameMac(mac, info.mac));
    done(false, SystemData.getGateways(MGateway.isSecondaryCandidate).filter(isFree));
  }

  async getGatewayConfig(gateway: GatewayObject, done: Done): Promise<void> {
    done(...(await readRole(gateway)));
  }

  getPrimaryGateway(done?: PrimaryDone): void {
    search ??= settleRoles(uxaGateways()).finally(() => {
      search = null;
    });
    void search.then((found) => done?.(...found));
  }

  /** A primary that this app knows stays the primary. */
  setPrimariesAndSecondaries(records: GatewayRecord[], done?: PrimaryDone): void {
    const primary = MGateway.getLocalPrimary();
    void (primary ? gatherAround(primary, records) : settleRoles(records)).then((found) => done?.(...found));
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
      if (MGateway.isSecondaryCandidate(record)) await makeSecondary(gateway, record);
      return;
    }
    const [, primary] = await settleRoles(records);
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

/**
 * What the gateways' files say holds: another phone may know more of this home. Only where every gateway is known and
 * answers, and none is the primary, one of them becomes it.
 */
async function settleRoles(records: GatewayRecord[]): Promise<Found> {
  if (!records.some(MGateway.isPrimaryCandidate)) return [null, null];
  const secondaries: GatewayRecord[] = [];
  let unread: GatewayError | null = null;
  for (const record of records) {
    const [error, { type }] = await readRole(MGateway.getUXA(record)!);
    if (error?.code === CODES.password) return [error, null];
    if (type === 'primary') {
      handler.saveLocalGw(record, true);
      return gatherAround(record, records);
    }
    if (type === 'secondary') secondaries.push(record);
    if (MGateway.isPrimaryCandidate(record)) unread ??= error;
  }
  // A primary that is only away for a moment must not lose its place, and with it the user's rules.
  if (unread) return [unread, null];
  const known = MGateway.getLocalPrimary();
  if (known && !secondaries.some(({ index }) => index === known.index)) return gatherAround(known, records);
  if (!secondaries.length || (await isWholeHome(records))) return choosePrimary(records);
  for (const record of secondaries) handler.saveLocalGw(record, false);
  return [null, null];
}

/** Whether a search finds all gateways that this app knows, and no other: that one could be the primary. */
async function isWholeHome(records: GatewayRecord[]): Promise<boolean> {
  // Many screens ask for the primary: who was found once isn't waited for again.
  if (MRemoteHandler.isRemote() || foundGateways().some(isForeign)) return false;
  const found = await searchNetwork();
  const isFound = ({ info }: GatewayRecord): boolean => found.some(({ MAC }) => sameMac(MAC, info.mac));
  return records.every(isFound) && !found.some(isForeign);
}
const isForeign = ({ MAC }: FoundGateway): boolean => !uxaGateways().some(({ info }) => sameMac(info.mac, MAC));

async function choosePrimary(records: GatewayRecord[]): Promise<Found> {
  const primary = records.find(MGateway.isPrimaryCandidate)!;
  const [error] = await giveRole(MGateway.getUXA(primary)!, primary, true);
  return error ? [error, null] : gatherAround(primary, records);
}

/** All others become its secondaries, the K3 gateways first. One that refuses doesn't stop the next. */
async function gatherAround(primary: GatewayRecord, records: GatewayRecord[]): Promise<Found> {
  const others = records.filter((record) => record.index !== primary.index && MGateway.isSecondaryCandidate(record));
  for (const isNext of [MGateway.isK3, MGateway.isK2]) {
    for (const record of others.filter(isNext)) await makeSecondary(MGateway.getUXA(record)!, record);
  }
  return [null, primary];
}

/** A gateway that is a primary itself has rules of its own: only the user can give it another place. */
async function makeSecondary(gateway: GatewayObject, record: GatewayRecord): Promise<void> {
  const [error, role] = await readRole(gateway);
  if (!error && role.type !== 'primary') await giveRole(gateway, record, false, role);
}

/** The record follows once the gateway has its role; a secondary also has to be known to the primary. */
async function giveRole(
  gateway: GatewayObject,
  record: GatewayRecord,
  isPrimary: boolean,
  known?: RoleFile,
): Promise<[GatewayError | null, Reply?]> {
  const [unread, role] = known ? [null, known] : await readRole(gateway);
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

/** One after another: two new gateways must not take the same id. */
let registered: Promise<unknown> = Promise.resolve();
function register(primary: GatewayObject, record: GatewayRecord): Promise<[GatewayError | null, Reply?]> {
  const result = registered.then(() => store(primary, record));
  registered = result;
  return result;
}

/** What another phone has told the primary, such as a password that this one doesn't know, stays. */
async function store(primary: GatewayObject, record: GatewayRecord): Promise<[GatewayError | null, Reply?]> {
  const index = record.index ?? uxaGateways().find(({ info }) => sameMac(info.mac, record.info.mac))?.index;
  if (index === undefined) return [null];
  const [unread, ids] = await readGatewayIds(primary);
  if (unread) return [unread];
  const { ip: address, mac } = record.info;
  const at = accessHashOf(record.info);
  const stored = ids.entriesOf(record);
  let result: [GatewayError | null, Reply?] = [null];
  for (const { id, ...entry } of stored.length ? stored : [{ id: ids.newIdFor(index) }]) {
    const renewed = { ...entry, type: 'uxa', address, ...(at && { at }), legacy: false, mac };
    const answer = await ask(primary, recordPath('gtw', id), renewed, { method: 'POST' });
    if (!result[0]) result = answer;
  }
  return result;
}

/** The primary reaches its secondaries by their address and access hash. False when it could not be told a new one. */
export async function registerAgain(record: GatewayRecord): Promise<boolean> {
  if (!record.info._secondary) return true;
  const [unknown, primary] = await primaryOrError();
  if (unknown || !primary) return !unknown;
  const [error] = await register(MGateway.getUXA(primary)!, record);
  return !error;
}

MGateway.findPrimary = (done) => handler.getPrimaryGateway(done);
