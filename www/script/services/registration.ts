/**
 * What the primary knows of its secondaries: the address and access hash by which it reaches each, under an id that rules
 * name. It is told only what a gateway has just proven, so whoever changes or looks at a record may call at any time.
 */
import { accessHashOf, CODES } from '../../modules/gateway';
import { recordPath } from '../../modules/gateway/wire';
import { sameContent } from '../core/format';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import type { GatewayInfo, GatewayRecord } from '../core/records';
import { TRIES } from './free-number';
import { ask, askList, MGateway, primaryOrError, type Secondary, sameMac, uxaGateways } from './gateway';
import { loadGatewayConfig } from './gateway-files';
import { GatewayIds, namedIn, readGatewayIds } from './gateway-ids';
import { type Answerer, probe } from './proof';
import { readSingle } from './single-record';
import { isStillStored, storeInfo } from './stored-gateways';

type Answered = [GatewayError | null, Reply?];

/** How long a gateway may think about an address or a password that the user has typed. */
const PATIENCE = 10_000;

/** One after another: two new gateways must not take the same id. */
let registered: Promise<unknown> = Promise.resolve();

/** Adds the gateway's entry at the primary or brings it up to date. With `renews` only the latter. */
export function register(primary: GatewayObject, record: GatewayRecord, renews = false): Promise<Answered> {
  const result = registered.then(() => store(primary, record, renews));
  // One that has yet to get its role has nothing to renew: that settles nothing.
  const isPlaced = !renews || !!record.info._secondary;
  // A failure is its caller's alone.
  registered = result.then(([error]) => (error || isPlaced) && noteSettled(record, !error)).catch(() => {});
  return result;
}

/**
 * MAC addresses of gateways of which the primary has yet to hear, or that have yet to get their role: one of the two was
 * off or locked. `primaries.ts` makes up for it.
 */
export const unsettled = new Set<string>();
export function noteSettled({ info: { mac } }: GatewayRecord, isSettled: boolean): void {
  if (!mac) return;
  if (isSettled) unsettled.delete(mac);
  else unsettled.add(mac);
}

async function store(primary: GatewayObject, record: GatewayRecord, renews: boolean): Promise<Answered> {
  // What is told is what was asked about, also when the record changes meanwhile.
  const info = { ...record.info };
  const answer = await probe(info);
  if (answer !== 'itself') return [gatewayError(answer === 'refused' ? CODES.password : NO_ANSWER, answer)];
  const [unread, ids] = await readGatewayIds(primary);
  if (unread) return [unread];
  const stored = ids.entriesOf(record);
  const index = record.index ?? uxaGateways().find((known) => sameMac(known.info.mac, info.mac))?.index;
  if (!stored.length && (index === undefined || (renews && !(await callsItselfSecondary(record))))) return [null];

  const [unknown, entries] = stored.length ? [null, stored] : await newEntry(primary, ids, record, index!);
  if (unknown) return [unknown];
  let result: Answered = [null];
  for (const { id, ...entry } of entries) {
    const renewed = renewedEntry(entry, info);
    if (sameContent(entry, renewed)) continue;
    const saved = await ask(primary, recordPath('gtw', id), renewed, { method: 'POST' });
    if (!result[0]) result = saved;
  }
  if (!result[0] && info._replaces) storeInfo(record, { _replaces: undefined });
  return result;
}

/** Under a number that nobody uses: not the primary's list, which may lack some, and not what its rules name. */
async function newEntry(
  primary: GatewayObject,
  ids: GatewayIds,
  record: GatewayRecord,
  index: number,
): Promise<[GatewayError] | [null, Secondary[]]> {
  const lists = await Promise.all(['/api/rules', '/api/actions', '/api/groups'].map((list) => askList(primary, list)));
  const unread = lists.find(([error]) => error)?.[0];
  if (unread) return [unread];
  const named = namedIn(lists.map(([, records]) => records));
  let known = ids;
  for (let tries = 0; tries < TRIES; tries++) {
    const own = known.entriesOf(record);
    if (own.length) return [null, own];
    const id = known.newIdFor(index, named);
    const [error, present] = await readSingle(primary, recordPath('gtw', id));
    if (error) return [error];
    if (!present) return [null, [{ id }]];
    known = new GatewayIds(known.primary, [...known.secondaries, { ...present, id }]);
  }
  return [gatewayError(NO_ANSWER, 'no free number')];
}

/** What another phone has told the primary, such as a password that this one doesn't know, stays. */
function renewedEntry(entry: Omit<Secondary, 'id'>, info: GatewayInfo): Reply {
  const at = accessHashOf(info);
  return { ...entry, type: 'uxa', address: info.ip, ...(at && { at }), legacy: false, mac: info.mac };
}

/** For a gateway that the primary doesn't have: when its own file doesn't say so either, another phone has taken it out. */
async function callsItselfSecondary(record: GatewayRecord): Promise<boolean> {
  return isStillStored(record) && (await loadGatewayConfig(MGateway.getUXA(record)!))[1].type === 'secondary';
}

/**
 * Brings the primary's entry up to date. False when it could not be told. Away from home nothing is known of addresses:
 * the next start there tells it.
 */
export async function registerAgain(record: GatewayRecord): Promise<boolean> {
  if (!MGateway.isSecondaryCandidate(record) || MRemoteHandler.isRemote()) return true;
  const [unknown, primary] = await primaryOrError();
  if (unknown) noteSettled(record, false);
  if (unknown || !primary || sameMac(primary.info.mac, record.info.mac)) return !unknown;
  const [error] = await register(MGateway.getUXA(primary)!, record, true);
  return !error;
}

/** The record gets another address or password once the gateway has answered with it, and the primary hears of it. */
export async function adopt(record: GatewayRecord, change: Partial<GatewayInfo>): Promise<Answerer> {
  const changed = { ...record, info: { ...record.info, ...change } };
  // An address is one in the phone's own network, also while the gateways are reached through the cloud.
  const gateway = change.ip ? undefined : MGateway.getUXA(changed)!;
  const answer = await probe(changed.info, gateway, PATIENCE);
  if (answer === 'itself') storeProven(record, change);
  return answer;
}

/** For what the gateway has proven already. */
export function storeProven(record: GatewayRecord, change: Partial<GatewayInfo>): void {
  storeInfo(record, change);
  void registerAgain(record);
}
