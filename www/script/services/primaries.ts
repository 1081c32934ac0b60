/**
 * Several gateways as one system: the primary keeps the rules, device groups and alarm of all, the others are
 * registered on it as its secondaries. The truth is a file on each gateway, `_primary` and `_secondary` repeat it here.
 */
import { CODES, orEmpty } from '../../modules/gateway';
import { recordPath } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import { type Done, type GatewayError, type GatewayObject, NO_ANSWER, type Reply } from '../core/gateway';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { join, text } from '../ui/markup';
import { MNoty } from '../ui/noty';
import { prepareAlarm } from './alarm/preparation';
import { askList, isLockedCode, MGateway, sameMac, secondariesIn, uxaGateways } from './gateway';
import { lacksRole, loadGatewayConfig } from './gateway-files';
import { noteSettled, register, registerAgain, unsettled } from './registration';
import { askForPrimary, likelyPrimary } from './rivals';
import {
  choosePrimary,
  completeSecondaries,
  type FoundPrimary,
  gatherAround,
  giveRole,
  includes,
  makePrimary,
  makeSecondary,
  saveRole,
} from './roles';
import { storeInfo } from './stored-gateways';
import { renewHomematicVersions } from './sync/homematic';

type PrimaryDone = (error: GatewayError | null, record: GatewayRecord | null) => void;

/** Many screens ask for the primary at the start: they share one search. */
let search: Promise<FoundPrimary> | null = null;

export class MGatewayExtenderHandler {
  getConnectedGateways(primary: GatewayObject, done: Done): void {
    primary._executeRequest('/api/gateways', null, null, orEmpty(done));
  }

  /** The gateways that could become secondaries of this primary. */
  async getFreeGatewayExtender(
    primary: GatewayObject,
    record: GatewayRecord,
    done: (failed: boolean, records: GatewayRecord[]) => void,
  ): Promise<void> {
    const [error, connected] = await askList(primary, '/api/gateways');
    if (error) return done(true, []);
    const taken = [record.info.mac, ...secondariesIn(connected).map(({ mac }) => mac)];
    const isFree = ({ info }: GatewayRecord): boolean => !taken.some((mac) => sameMac(mac, info.mac));
    done(false, SystemData.getGateways(MGateway.isSecondaryCandidate).filter(isFree));
  }

  async getGatewayConfig(gateway: GatewayObject, done: Done): Promise<void> {
    done(...(await loadGatewayConfig(gateway)));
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
    if (isDemoted) saveRole(known, false);
    if (isDemoted || primaries.some(({ index }) => index !== known.index)) return this.getPrimaryGateway();
    if (!includes(primaries, known)) await this.giveRoleBack(known);
    await completeSecondaries(known);
  }

  /** What was emptied, by a factory reset or a restore, has lost the role that its record has. */
  async giveRoleBack(record: GatewayRecord): Promise<void> {
    const { _primary, _secondary } = record.info;
    const gateway = MGateway.getUXA(record)!;
    if (!(_primary || _secondary) || !(await lacksRole(gateway))) return;
    if (_primary) await makePrimary(record);
    else await makeSecondary(gateway, record);
  }

  /** A gateway that has taken the place of another has its role, or finds its own as one that was just set up. */
  async settleSuccessor(record: GatewayRecord, wasK2Plus?: boolean): Promise<void> {
    if (wasK2Plus !== MGateway.isK2Plus(record)) renewHomematicVersions(record);
    const { _primary, _secondary } = record.info;
    const gateway = MGateway.getUXA(record)!;
    if (!MGateway.isSecondaryCandidate(record)) storeInfo(record, { _primary: undefined, _secondary: undefined });
    else if (_primary || _secondary) await giveRole(gateway, record, !!_primary);
    else await this.addGateway(uxaGateways(), gateway, record);
  }

  /** Only the user can know that the home's primary is gone for good, and another one has to take its place. */
  async appoint(record: GatewayRecord): Promise<boolean> {
    return !(await makePrimary(record));
  }

  /** A primary that this app knows stays the primary. */
  setPrimariesAndSecondaries(records: GatewayRecord[], done?: PrimaryDone): void {
    const primary = MGateway.getLocalPrimary();
    void (primary ? gatherAround(primary, records) : settleRoles(records)).then((found) => done?.(...found));
  }

  setGateway(gateway: GatewayObject, record: GatewayRecord, isPrimary: boolean, done?: Done): void {
    void giveRole(gateway, record, isPrimary).then((result) => done?.(...result));
  }

  saveLocalGw = saveRole;

  /** Registers a secondary on the primary, or tells it the new address or password. */
  saveGatewayExtender(primary: GatewayObject, record: GatewayRecord, done?: Done): void {
    void register(primary, record).then((result) => done?.(...result));
  }

  /** A gateway that was just set up finds its place. */
  async addGateway(records: GatewayRecord[], gateway: GatewayObject, record: GatewayRecord): Promise<void> {
    if (MGateway.getLocalPrimary()) {
      const hasPlace = !MGateway.isSecondaryCandidate(record) || (await makeSecondary(gateway, record));
      if (unsettled.has(record.info.mac!)) MNoty.info(text('gateway_not_connected_yet', record.name));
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

/**
 * What the gateways' files say holds: another phone may know more of this home. Silence proves nothing. Only where no
 * gateway has a role yet, one of them becomes the primary; who belongs to one that isn't found stays a secondary.
 */
async function settleRoles(records: GatewayRecord[]): Promise<FoundPrimary> {
  if (!records.some(MGateway.isPrimaryCandidate)) return [null, null];
  const { primaries, secondaries, error } = await readRoles(records);
  if (primaries.length) return followPrimary(primaries, records);
  // A primary that is only away for a moment must not lose its place, and with it the user's rules.
  if (error) return [error, null];
  const known = MGateway.getLocalPrimary();
  if (known && !includes(secondaries, known)) return gatherAround(known, records);
  if (!secondaries.length) return choosePrimary(records.find(MGateway.isPrimaryCandidate)!, records);
  for (const record of secondaries) saveRole(record, false);
  return [null, null];
}

interface Roles {
  primaries: GatewayRecord[];
  secondaries: GatewayRecord[];
  /** Of a gateway that could be the primary. */
  error: GatewayError | null;
}

/**
 * Asks one gateway after another. One that wants a password ends that, unless a primary was found before. The primary that
 * this phone knows stays one while it doesn't answer: another that calls itself so doesn't silently take its place.
 */
async function readRoles(records: GatewayRecord[]): Promise<Roles> {
  const roles: Roles = { primaries: [], secondaries: [], error: null };
  for (const record of records) {
    const [error, { type }] = await loadGatewayConfig(MGateway.getUXA(record)!);
    if (type === 'primary' || (error && record.info._primary)) roles.primaries.push(record);
    if (type === 'secondary') roles.secondaries.push(record);
    if (error?.code === CODES.password && !roles.primaries.length) return { ...roles, error };
    if (MGateway.isPrimaryCandidate(record)) roles.error ??= error;
  }
  return roles;
}

/** Of several primaries this phone keeps its own, or goes by the likely one. Nothing else changes until the user chooses. */
async function followPrimary(primaries: GatewayRecord[], records: GatewayRecord[]): Promise<FoundPrimary> {
  const [only, ...rivals] = primaries;
  if (!rivals.length) {
    saveRole(only!, true);
    return gatherAround(only!, records);
  }
  const likely = await likelyPrimary(primaries);
  const known = MGateway.getLocalPrimary();
  const primary = known && includes(primaries, known) ? known : likely.record;
  saveRole(primary, true);
  askForPrimary(primaries, likely, (chosen) => void decide(chosen, primaries));
  return [null, primary];
}

/** The user has chosen it: the others give up their place, once it has answered. */
async function decide(chosen: GatewayRecord, primaries: GatewayRecord[]): Promise<void> {
  const [unread] = await loadGatewayConfig(MGateway.getUXA(chosen)!);
  if (unread) return tellRefusal(chosen, unread);
  saveRole(chosen, true);
  for (const other of primaries) {
    if (other === chosen) continue;
    const [refused] = await giveRole(MGateway.getUXA(other)!, other, false);
    if (refused) dismissed.add(other.info.mac!);
    // One that is off for good is why the user was asked.
    if (refused && refused.code !== NO_ANSWER) tellRefusal(other, refused);
  }
  await makePrimary(chosen);
}

/** MAC addresses of former primaries that have yet to hear of it: they were off or locked when the user decided. */
const dismissed = new Set<string>();

/** Another phone may have decided otherwise since. */
async function dismiss(primary: GatewayRecord, records: GatewayRecord[]): Promise<void> {
  dismissed.delete(primary.info.mac!);
  const former = records.filter(({ info }) => dismissed.has(info.mac!));
  const [unread, { type }] = former.length ? await loadGatewayConfig(MGateway.getUXA(primary)!) : [null, {}];
  if (unread) return;
  for (const record of former) {
    const [refused] = type === 'primary' ? await giveRole(MGateway.getUXA(record)!, record, false) : [];
    if (!refused) dismissed.delete(record.info.mac!);
  }
}

function tellRefusal({ name }: GatewayRecord, { code }: GatewayError): void {
  const reason = isLockedCode(code) ? 't_info_gateway_locked' : code === CODES.password ? 'gatewayPwProtected2' : null;
  MNoty.warning(join(name, ': ', text(reason ?? 't_error_Gateway')));
}

/** A primary that has taken another's place may still lack its role, when an answer got lost. */
async function settlePrimary(primary: GatewayRecord): Promise<void> {
  const [error] = await loadGatewayConfig(MGateway.getUXA(primary)!);
  noteSettled(primary, !error);
  if (!error) await handler.giveRoleBack(primary);
}

let isRetrying = false;

/** Tried again at each heartbeat: gateways that were off or locked may take changes by now. */
async function retryUnsettled(): Promise<void> {
  const primary = MGateway.getLocalPrimary();
  const waiting = uxaGateways().filter(({ info: { mac } }) => !!mac && (unsettled.has(mac) || dismissed.has(mac)));
  if (isRetrying || !primary || !waiting.length) return;
  isRetrying = true;
  try {
    if (includes(waiting, primary)) await settlePrimary(primary);
    await dismiss(primary, waiting);
    for (const record of waiting.filter(({ info }) => info._secondary)) await registerAgain(record);
    await completeSecondaries(primary, waiting);
  } finally {
    isRetrying = false;
  }
}

MEvents.on(MEvents.HEARTBEAT_OK, MEvents.HEARTBEAT_FAILED, () => void retryUnsettled());
MGateway.searchPrimary = (done) => handler.getPrimaryGateway(done);
