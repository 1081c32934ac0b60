/**
 * Of each learned remote control the primary gateway has a copy, which rules and groups refer to by its number. Another
 * primary gives other numbers: a copy is known by its codes.
 */
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { own } from '../../core/own';
import type { DeviceRecord } from '../../core/records';
import { MGateway } from '../gateway';
import type { GatewayIds } from '../gateway-ids';
import { allOn, Keeper, type Keeping, listShelf, type Shelf, sameFields } from '../keeping';

export type CodeCopy = {
  name?: string;
  sys?: string;
  type?: string;
  /** By the names of the keys. */
  codes?: Record<string, string>;
  /** The output, for infrared codes only. */
  address?: string;
  /** The gateway that sends the codes. */
  gid?: number;
};
type Code = [key: string, code: string];

const codesIn = ({ codes }: CodeCopy): Code[] => Object.entries(Object(codes));

/** What stands in the seventh and eighth digit of a radio code. */
const RADIO = [81, 82, 83];
export const isInfrared = (code: string): boolean => !RADIO.includes(Number.parseInt(String(code).slice(6, 8), 10));

/** Radio codes find their way without an output. */
const withOutput = ({ address, ...copy }: CodeCopy): CodeCopy =>
  codesIn(copy).some(([, code]) => isInfrared(code)) ? { ...copy, address } : copy;

export function copyOf({ name, info }: DeviceRecord, ids: GatewayIds): CodeCopy {
  const gateway = MGateway.getGatewayByIndex(info.gateway);
  // Without an id it would be a code of the primary's own.
  const gid = ids.idOf(info.gateway) ?? (gateway?.info._secondary && ids.newIdFor(gateway.index));
  return withOutput({
    name,
    sys: 'CODE',
    type: info.subtype ?? 'custom',
    codes: Object.fromEntries(codesOf(info).map(({ key, code }) => [key, code])),
    address: info.address,
    ...(gid && { gid: Number(gid) }),
  });
}

/** Names are changed, and one that has no keys yet has nothing else. */
function isMeant(one: CodeCopy, other: CodeCopy): boolean {
  const [known, there] = [one, other].map((copy) => codesIn(copy).map(([, code]) => code)) as [string[], string[]];
  if (other.sys !== 'CODE') return false;
  return known.length && there.length ? known.some((code) => there.includes(code)) : isSame(one.name, other.name);
}

/** Other phones may have added keys to the copy; its other fields are this phone's. */
const keeping: Keeping<CodeCopy, CodeCopy & { keys: Code[] }> = {
  partsOf: ({ codes, ...fields }) => ({ ...fields, keys: codesIn({ codes }) }),
  recordOf: ({ keys, ...fields }, there, edited) =>
    withOutput({
      ...there,
      ...fields,
      codes: Object.fromEntries(keys),
      address: fields.address ?? there?.address ?? edited.address,
    }),
  names: {},
  sets: ['keys'],
  marksOf: ({ keys }) => keys.map(([, code]) => code),
};

const isUsed = (id: string, { index }: DeviceRecord): boolean =>
  SystemData.findDevices('id', id).some((other) => other.info.type === 'CODE' && other.index !== index);

/**
 * The id of the device's copy. One that has never had an id may have been left by a lost answer: as it was sent, as other
 * phones learn the same keys.
 */
export function copyAmong(known: Record<string, CodeCopy>, device: DeviceRecord, copy: CodeCopy): string | null {
  const { id } = device.info;
  if (id && isMeant(copy, own(known, id) ?? {})) return id;
  const isAsSent = (there: CodeCopy): boolean => sameFields({ ...there, name: '' }, { ...copy, name: '' });
  const isIt = (there: CodeCopy): boolean => codesIn(copy).length > 0 && (id ? isMeant(copy, there) : isAsSent(there));
  return Object.keys(known).find((other) => isIt(known[other]!) && !isUsed(other, device)) ?? null;
}

/**
 * Writes what was changed since `before`, and gives the id. What the copy has besides, other phones have learned; without
 * `before` all but that is new.
 */
export async function saveCopy(
  shelf: Shelf<CodeCopy>,
  device: DeviceRecord,
  ids: GatewayIds,
  before?: DeviceRecord,
): Promise<string> {
  const known = await allOn(shelf);
  const copy = copyOf(device, ids);
  const opened = before ? copyOf(before, ids) : copy;
  const id = copyAmong(known, device, opened);
  const there = id && known[id];
  if (!there) return new Keeper(shelf, null, copy, keeping).save(copy);
  const codes = Object.fromEntries(codesIn(there).filter(([key]) => Object.hasOwn(Object(opened.codes), key)));
  return new Keeper(shelf, id, { ...(before ? opened : there), codes }, keeping).save(copy, 'mine');
}

export const copiesAt = (primary: Parameters<typeof listShelf>[0]): Shelf<CodeCopy> => listShelf(primary, 'dev');
