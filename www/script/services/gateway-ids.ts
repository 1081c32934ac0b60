/**
 * How rules, scenes, groups and links name a gateway: by the id under which the primary knows it, the same for every
 * phone of the home. The index of a gateway record is this phone's own number. A reference without an id means the
 * primary itself.
 */
import type { GatewayError, GatewayObject } from '../core/gateway';
import type { GatewayInfo, GatewayRecord } from '../core/records';
import { storage } from '../core/storage';
import { askList, MGateway, type Secondary, sameMac, secondariesIn, uxaGateways } from './gateway';

type Id = string | number | null | undefined;

const isNone = (id: Id): boolean => id === undefined || id === null || id === '';

/**
 * A gateway that has taken the place of another stands under that one's MAC address until the primary has heard of it, or
 * until the other comes back.
 */
const isMeant = ({ mac }: Secondary, { info }: GatewayRecord): boolean =>
  sameMac(mac, info.mac) ||
  (!!info._replaces && sameMac(mac, info._replaces) && !uxaGateways().some((known) => sameMac(known.info.mac, mac)));
const isMeantBy = (mac: string, record?: GatewayRecord): boolean => !!record && isMeant({ id: '', mac }, record);

/** What the record of a gateway notes when another one, with this MAC address, takes its place. */
export const placeTakenBy = (info: GatewayInfo, mac: unknown): Partial<GatewayInfo> => ({
  _replaces: info._replaces ?? (sameMac(info.mac, mac) ? undefined : info.mac),
});

export class GatewayIds {
  /** With the list of `getSecondaryGateways`, or as `readGatewayIds` gets it from the primary. */
  constructor(
    readonly primary: GatewayRecord,
    readonly secondaries: Secondary[],
  ) {}

  /**
   * The id for a reference to something on this gateway of the app: empty for the primary, null for a gateway that the
   * primary doesn't know, whose devices can't take part.
   */
  idOf(index: Id): string | null {
    if (isNone(index) || Number(index) === this.primary.index) return '';
    return this.entriesOf(MGateway.getGatewayByIndex(index!)).at(-1)?.id ?? null;
  }

  /** The index of the gateway that a reference names; nothing when this app doesn't have it. */
  indexOf(id?: Id): number | undefined {
    const { index } = this.primary;
    if (isNone(id)) return index;
    const entry = this.find(id);
    if (entry?.mac) return uxaGateways().find((record) => isMeant(entry, record))?.index;
    // Older references name the primary by its index on the phone that wrote them.
    return !this.has(id) && Number(id) === index ? index : undefined;
  }

  /** Whether the primary knows a gateway under this id. */
  has(id: Id): boolean {
    return !!this.find(id);
  }

  /** What the primary has stored of a gateway: more than one entry where phones once numbered it apart. */
  entriesOf(record: GatewayRecord | undefined): Secondary[] {
    return record?.info.mac ? this.secondaries.filter((entry) => isMeant(entry, record)) : [];
  }

  /**
   * For a gateway that the primary doesn't know yet: the number that it had there before, which rules may go on naming;
   * its index; or else a number that no rule can mean yet. `named` are those that the primary's records use.
   */
  newIdFor(index: number, named: ReadonlySet<string> = new Set()): string {
    const former = Object.entries(formerIds(this.primary));
    const own = former.find(([id, mac]) => !this.has(id) && isMeantBy(mac, MGateway.getGatewayByIndex(index)));
    if (own) return own[0];
    const taken = [...this.secondaries.map(({ id }) => id), ...former.map(([id]) => id), ...named];
    if (!taken.includes(String(index))) return String(index);
    const numbers = [...taken.map((id) => Number(id) || 0), ...uxaGateways().map((known) => known.index)];
    return String(Math.max(...numbers) + 1);
  }

  private find(id: Id): Secondary | undefined {
    return this.secondaries.find((entry) => String(entry.id) === String(id));
  }
}

/** Asks the primary. */
export async function readGatewayIds(primary: GatewayObject): Promise<[GatewayError] | [null, GatewayIds]> {
  const [error, connected] = await askList(primary, '/api/gateways');
  if (error) return [error];
  const ids = new GatewayIds(primary._gateway!, secondariesIn(connected));
  remember(ids);
  return [null, ids];
}

/** By the primary's MAC address: which of this phone's gateways it has had under which id. */
const FORMER = 'gatewayIds';
type Former = Record<string, string>;

const allFormer = (): Record<string, Former> => storage.getJson(FORMER) ?? {};
/** A new primary that has taken the place of the former goes on with its rules. */
export const formerIds = ({ info }: GatewayRecord): Former => {
  const all = allFormer();
  return [info.mac, info._replaces].map((mac) => all[String(mac).toLowerCase()]).find(Boolean) ?? {};
};

function remember(ids: GatewayIds): void {
  const { primary } = ids;
  const known = formerIds(primary);
  const present = uxaGateways().flatMap((record) => ids.entriesOf(record).map(({ id }) => [id, record.info.mac!]));
  if (!primary.info.mac || present.every(([id, mac]) => known[id!] === mac)) return;
  const changed = { ...known, ...Object.fromEntries(present) };
  storage.setJson(FORMER, { ...allFormer(), [primary.info.mac.toLowerCase()]: changed });
}

/** The ids of gateways that this phone has had, and that the user has taken out of it. */
export const removedIds = (primary: GatewayRecord): string[] =>
  Object.entries(formerIds(primary)).flatMap(([id, mac]) =>
    uxaGateways().some((record) => isMeantBy(mac, record)) ? [] : [id],
  );

/** The ids of gateways that records name, wherever in them. */
export function namedIn(value: unknown, found = new Set<string>()): Set<string> {
  if (typeof value !== 'object' || !value) return found;
  const { gateway } = value as { gateway?: Id | object };
  if (typeof gateway !== 'object' && !isNone(gateway)) found.add(String(gateway));
  for (const part of Object.values(value)) namedIn(part, found);
  return found;
}
