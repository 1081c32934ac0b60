/**
 * Several gateways as one system: the primary keeps the rules, device groups and alarm of all, the others are
 * registered on it as its secondaries. The truth is a file on each gateway, `_primary` and `_secondary` repeat it here.
 */
import { CODES } from '../../modules/gateway';
import { recordPath } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import type { Done, GatewayError, GatewayObject, Reply } from '../core/gateway';
import type { GatewayRecord } from '../core/records';
import { prepareAlarm } from './alarm/preparation';
import { ask, MGateway, sameMac, secondariesIn, uxaGateways } from './gateway';
import { type RoleFile, readRole, writeRole } from './gateway-files';
import { register } from './registration';
import { askForPrimary, likelyPrimary } from './rivals';
import { isStillStored } from './stored-gateways';

type Found = [GatewayError | null, GatewayRecord | null];
type PrimaryDone = (error: GatewayError | null, record: GatewayRecord | null) => void;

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

  /** At the start: what this phone remembers may have changed, or have been wrong. */
  async checkRoles(): Promise<void> {
    const known = MGateway.getLocalPrimary();
    if (!known) return this.getPrimaryGateway();
    const { primaries, secondaries } = await readRoles(uxaGateways().filter(MGateway.isPrimaryCandidate));
    const isDemoted = includes(secondaries, known);
    if (isDemoted) handler.saveLocalGw(known, false);
    if (isDemoted || primaries.some(({ index }) => index !== known.index)) this.getPrimaryGateway();
  }

  /** A gateway that has taken the place of another, or was reset, lacks the role that its record has. */
  giveRoleBack(record: GatewayRecord): void {
    const { _primary, _secondary } = record.info;
    if (_primary || _secondary) this.setGateway(MGateway.getUXA(record)!, record, !!_primary);
  }

  /** Only the user can know that the home's primary is gone for good, and another one has to take its place. */
  async appoint(record: GatewayRecord): Promise<boolean> {
    const [error] = await choosePrimary(record, uxaGateways());
    if (!error) await prepareAlarm(record);
    return !error;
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
      const hasPlace = !MGateway.isSecondaryCandidate(record) || (await makeSecondary(gateway, record));
      return hasPlace ? undefined : this.checkRoles();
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
const includes = (records: GatewayRecord[], one: GatewayRecord): boolean =>
  records.some(({ index }) => index === one.index);

/**
 * What the gateways' files say holds: another phone may know more of this home. Silence proves nothing. Only where no
 * gateway has a role yet, one of them becomes the primary; who belongs to one that isn't found stays a secondary.
 */
async function settleRoles(records: GatewayRecord[]): Promise<Found> {
  if (!records.some(MGateway.isPrimaryCandidate)) return [null, null];
  const { primaries, secondaries, error } = await readRoles(records);
  if (primaries.length) return follow(primaries, records);
  // A primary that is only away for a moment must not lose its place, and with it the user's rules.
  if (error) return [error, null];
  const known = MGateway.getLocalPrimary();
  if (known && !includes(secondaries, known)) return gatherAround(known, records);
  if (!secondaries.length) return choosePrimary(records.find(MGateway.isPrimaryCandidate)!, records);
  for (const record of secondaries) handler.saveLocalGw(record, false);
  return [null, null];
}

interface Roles {
  primaries: GatewayRecord[];
  secondaries: GatewayRecord[];
  /** Of a gateway that could be the primary. */
  error: GatewayError | null;
}

/**
 * One after another; who wants a password ends it, unless the primary is known by then. The primary that this phone knows
 * stays one while it doesn't answer: another that calls itself so doesn't silently take its place.
 */
async function readRoles(records: GatewayRecord[]): Promise<Roles> {
  const roles: Roles = { primaries: [], secondaries: [], error: null };
  for (const record of records) {
    const [error, { type }] = await readRole(MGateway.getUXA(record)!);
    if (type === 'primary' || (error && record.info._primary)) roles.primaries.push(record);
    if (type === 'secondary') roles.secondaries.push(record);
    if (error?.code === CODES.password && !roles.primaries.length) return { ...roles, error };
    if (MGateway.isPrimaryCandidate(record)) roles.error ??= error;
  }
  return roles;
}

/** Of several primaries this phone keeps its own, or goes by the likely one. Nothing else changes until the user chooses. */
async function follow(primaries: GatewayRecord[], records: GatewayRecord[]): Promise<Found> {
  const [only, ...rivals] = primaries;
  if (!rivals.length) {
    handler.saveLocalGw(only!, true);
    return gatherAround(only!, records);
  }
  const likely = await likelyPrimary(primaries);
  const known = MGateway.getLocalPrimary();
  const primary = known && includes(primaries, known) ? known : likely;
  handler.saveLocalGw(primary, true);
  askForPrimary(primaries, likely, (chosen) => void lead(chosen, primaries));
  return [null, primary];
}

/** The user has chosen it: the others give up their place. */
async function lead(chosen: GatewayRecord, primaries: GatewayRecord[]): Promise<void> {
  handler.saveLocalGw(chosen, true);
  for (const other of primaries) if (other !== chosen) await giveRole(MGateway.getUXA(other)!, other, false);
  await gatherAround(chosen, uxaGateways());
  await prepareAlarm(chosen);
}

async function choosePrimary(primary: GatewayRecord, records: GatewayRecord[]): Promise<Found> {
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

/** False for one that is a primary itself: it has rules of its own, and only the user can give it another place. */
async function makeSecondary(gateway: GatewayObject, record: GatewayRecord): Promise<boolean> {
  const [error, role] = await readRole(gateway);
  if (!error && role.type !== 'primary') await giveRole(gateway, record, false, role);
  return role.type !== 'primary';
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

MGateway.findPrimary = (done) => handler.getPrimaryGateway(done);
