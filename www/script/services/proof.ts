/**
 * What a gateway has proven. An address may be remembered, typed, loaded with a configuration or named by anybody who
 * answers a search, and another phone may have changed the password. Both go into a record, or to another gateway, only
 * after the gateway itself, known by its MAC address, has answered there with them.
 */
import { CODES, gatewayFor } from '../../modules/gateway';
import { accessHash } from '../../modules/gateway/hash';
import type { FoundGateway } from '../../modules/gateway/wire';
import { CFG } from '../core/config';
import type { GatewayObject, Reply } from '../core/gateway';
import type { GatewayInfo } from '../core/records';
import { cloudServerOf } from './cloud-server';
import { ask, sameMac, uxaGateways } from './gateway';

export type Answer =
  | 'itself'
  /** It wants another password, and tells nothing of itself. */
  | 'refused'
  /** Another gateway, or who doesn't say which one it is. */
  | 'other'
  | 'silent';

export interface Place {
  ip: string;
  answer: Answer;
}

/** For the question whether a gateway is where a search, or a record, says. */
const PROBE_TIME = 5_000;

/** Asked in the phone's own network, unless by way of the gateway object given. */
export async function probe(
  info: GatewayInfo,
  gateway: GatewayObject = gatewayFor(info),
  timeout = PROBE_TIME,
): Promise<Answer> {
  const [error, reply] = await ask(gateway, '/info', null, { timeout });
  if (error) return error.code === CODES.password ? 'refused' : 'silent';
  return isFrom(info, reply) ? 'itself' : 'other';
}

/** Whether it is this gateway that has told about itself. Records of the first versions have no MAC address. */
export const isFrom = (info: GatewayInfo, { mac }: Reply): boolean => !info.mac || sameMac(mac, info.mac);

/** A stored access hash would win over a new password, so it changes with it. */
export const withPassword = ({ at }: GatewayInfo, password: string): Partial<GatewayInfo> => ({
  password,
  ...(at && { at: accessHash(password) }),
});

/**
 * The new address of a gateway, as a search has found it, and who has answered there. Null for one that is where it was:
 * anyone can answer a search in its name, and would be sent its access hash.
 */
export async function newPlaceOf(info: GatewayInfo, found: FoundGateway[]): Promise<Place | null> {
  const ip = found.find(({ MAC }) => sameMac(MAC, info.mac))?.IP;
  if (!ip || ip === info.ip || (await isStillThere(info, found))) return null;
  return { ip, answer: await probe({ ...info, ip }) };
}

/**
 * Who refuses the password tells nothing of itself: it is the same gateway unless the search has found another one
 * there, as after a change of the router.
 */
async function isStillThere(info: GatewayInfo, found: FoundGateway[]): Promise<boolean> {
  const answer = info.ip ? await probe(info) : 'silent';
  if (answer !== 'refused') return answer === 'itself';
  const others = uxaGateways().filter((known) => !sameMac(known.info.mac, info.mac));
  const isOther = ({ MAC }: FoundGateway): boolean => others.some((known) => sameMac(known.info.mac, MAC));
  return !found.some((entry) => entry.IP === info.ip && isOther(entry));
}

/** An address that only a search has named: who answers there may be lying. */
export const foundAt = (ip: string): Partial<GatewayInfo> => ({ ip, _foundIp: ip });

/** Logins go to a gateway's server: who was only found can name just one that the app or the maker knows. */
export async function mayNameServer({ ip, _foundIp, hwv }: GatewayInfo, server: unknown): Promise<boolean> {
  if (ip !== _foundIp) return true;
  const known = [CFG.links.cloudAccessServer, ...uxaGateways().map(({ info }) => info.server)];
  return isAmong(known, server) || isAmong([await cloudServerOf(hwv)], server);
}
const isAmong = (known: (string | undefined)[], server: unknown): boolean =>
  SERVER.test(String(server)) && known.some((name) => !!name && hostOf(name) === hostOf(server));
/** Anything more, such as a "@", would lead to another host. */
const SERVER = /^[\w.-]+(:\d+)?$/;
export const hostOf = (server: unknown): string => String(server).split(':')[0]!.toLowerCase();
