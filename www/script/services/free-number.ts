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

/** Null where the gateway may choose, as nobody knows a record that has gone. */
export async function freeNumber(gateway: GatewayObject, kind: Kind): Promise<string | null> {
  const [list, field] = KINDS[kind];
  const paths = [...new Set([list, '/api/rules', '/api/actions'])];
  const replies = await Promise.all(paths.map((path) => askList(gateway, path)));
  const unread = replies.find(([error]) => error)?.[0];
  if (unread) throw unread;
  const known = Object.keys(replies[0]![1]!);
  const named = JSON.stringify(replies).matchAll(new RegExp(`"${field}":"?(\\d+)`, 'g'));
  const held = HELD[kind]?.(gateway._gateway?.index) ?? [];
  const used = [...[...named].map(([, id]) => id), ...held, ...deletedIds(gateway, kind)].map(String);
  const gone = used.filter((id) => !known.includes(id) && !isAlarmRule(id));
  if (!gone.length) return null;
  const last = Math.max(0, ...known.map((id) => (isAlarmRule(id) ? 0 : Number(id) || 0)));
  const next = Array.from({ length: TRIES + gone.length }, (_none, place) => String(last + 1 + place));
  for (const id of next.filter((one) => !gone.includes(one) && !isAlarmRule(one)).slice(0, TRIES)) {
    const [error, there] = await readSingle(gateway, recordPath(kind, id));
    if (error) throw error;
    if (!there) return id;
  }
  throw gatewayError(NO_ANSWER, 'no free number');
}
