/**
 * How rules, scenes, groups and links name a gateway: by the id under which the primary knows it, the same for every
 * phone of the home. The index of a gateway record is this phone's own number. A reference without an id means the
 * primary itself.
 */
import type { GatewayError, GatewayObject } from '../core/gateway';
import type { GatewayInfo, GatewayRecord } from '../core/records';
import { ask, MGateway, type Secondary, sameMac, secondariesIn, uxaGateways } from './gateway';

type Id = string | number | null | undefined;

const isNone = (id: Id): boolean => id === undefined || id === null || id === '';

/** A gateway that has taken the place of another stands under that one's MAC address until the primary has heard of it. */
const isMeant = ({ mac }: Secondary, { info }: GatewayRecord): boolean =>
  sameMac(mac, info.mac) || (!!info._replaces && sameMac(mac, info._replaces));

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

  /** For a gateway that the primary doesn't know yet: its index, or else a number that no rule can mean yet. */
  newIdFor(index: number): string {
    if (!this.has(index)) return String(index);
    const taken = [...this.secondaries.map(({ id }) => Number(id) || 0), ...uxaGateways().map((known) => known.index)];
    return String(Math.max(...taken) + 1);
  }

  private find(id: Id): Secondary | undefined {
    return this.secondaries.find((entry) => String(entry.id) === String(id));
  }
}

/** Asks the primary. */
export async function readGatewayIds(primary: GatewayObject): Promise<[GatewayError] | [null, GatewayIds]> {
  const [error, connected] = await ask(primary, '/api/gateways');
  return error ? [error] : [null, new GatewayIds(primary._gateway!, secondariesIn(connected))];
}
