/**
 * The number of a new rule, scene or group. Gateways give that of a deleted one again, and what still names the old one
 * would then mean the new: "Leaving home" would play the party's scene, and another phone would show the new one as the old.
 */
import { deletedIds, isAlarmRule } from '../../modules/gateway/records';
import { recordPath } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import { isSameIndex } from '../../modules/systemdata/identity';
import { type GatewayObject, gatewayError, NO_ANSWER } from '../core/gateway';
import { askList } from './gateway';
import { readSingle } from './single-record';

/** Where each kind is listed, and the field by which rules and scenes name it. */
const KINDS = {
  rle: ['/api/rules', 'rule'],
  act: ['/api/actions', 'action'],
  grp: ['/api/groups', 'group'],
} as const;
type Kind = keyof typeof KINDS;
export const isNumbered = (kind: string): kind is Kind => Object.hasOwn(KINDS, kind);

/** What the app itself has of the gateway's scenes and groups: another phone may have deleted some. */
const HELD: Partial<Record<Kind, (index?: number) => unknown[]>> = {
  act: (index) => SystemData.getActions(({ gateway }) => isSameIndex(gateway, index)).map(({ id }) => id),
  grp: (index) =>
    SystemData.getDevices(({ info }) => info.common_type === 'grp' && isSameIndex(info.gateway, index)).map(
      ({ info }) => info.id,
    ),
};

/** A list may lack some numbers. When none of the next is free either, the gateway has something else to say. */
export const TRIES = 5;

/** The numbers that a gateway lists, and those by which its rules and scenes name a record of the kind. */
async function numbersOf(gateway: GatewayObject, kind: Kind): Promise<{ known: string[]; named: string[] }> {
  const [list, field] = KINDS[kind];
  const paths = [...new Set([list, '/api/rules', '/api/actions'])];
  const replies = await Promise.all(paths.map((path) => askList(gateway, path)));
  const unread = replies.find(([error]) => error)?.[0];
  if (unread) throw unread;
  const named = JSON.stringify(replies).matchAll(new RegExp(`"${field}":"?(\\d+)`, 'g'));
  return { known: Object.keys(replies[0]![1]!), named: [...named].map(([, id]) => id!) };
}

/** The first of these numbers under which the gateway has nothing. */
async function firstFree(gateway: GatewayObject, kind: Kind, numbers: number[], taken: string[]): Promise<string> {
  const ids = numbers.map(String).filter((id) => !taken.includes(id) && !isAlarmRule(id));
  for (const id of ids.slice(0, TRIES)) {
    const [error, there] = await readSingle(gateway, recordPath(kind, id));
    if (error) throw error;
    if (!there) return id;
  }
  throw gatewayError(NO_ANSWER, 'no free number');
}
const numbersFrom = (first: number, count: number): number[] =>
  Array.from({ length: count }, (_, place) => first + place);

/** Null where the gateway may choose, as nobody knows a record that has gone. */
export async function freeNumber(gateway: GatewayObject, kind: Kind): Promise<string | null> {
  const { known, named } = await numbersOf(gateway, kind);
  const held = HELD[kind]?.(gateway._gateway?.index) ?? [];
  const used = [...named, ...held, ...deletedIds(gateway, kind)].map(String);
  const gone = used.filter((id) => !known.includes(id) && !isAlarmRule(id));
  if (!gone.length) return null;
  const last = Math.max(0, ...known.map((id) => (isAlarmRule(id) ? 0 : Number(id) || 0)));
  return firstFree(gateway, kind, numbersFrom(last + 1, TRIES + gone.length), gone);
}

const MOST_MESSAGES = 254;

/** Of a message, which stands among the gateway's scenes: the smallest number that is free and named by nobody. */
export async function messageNumber(gateway: GatewayObject): Promise<string> {
  const { known, named } = await numbersOf(gateway, 'act');
  return firstFree(gateway, 'act', numbersFrom(1, MOST_MESSAGES), [...known, ...named]);
}
