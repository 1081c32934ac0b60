/**
 * What a gateway has proven. An address may be remembered, typed, loaded with a configuration or named by anybody who
 * answers a search, and another phone may have changed the password. Both go into a record, or to another gateway, only
 * after the gateway itself, known by its MAC address, has answered there with them.
 */
import { CODES, gatewayFor } from '../../modules/gateway';
import { accessHash, accessHashOf } from '../../modules/gateway/hash';
import type { Answerer, Place } from '../../modules/gateway/presence';
import type { FoundGateway } from '../../modules/gateway/wire';
import { CFG } from '../core/config';
import type { GatewayObject, Reply } from '../core/gateway';
import type { GatewayInfo } from '../core/records';
import { cloudServerOf } from './cloud-server';
import { ask, sameMac, uxaGateways } from './gateway';

export type { Answerer, Place };

/** For the question whether a gateway is where a search, or a record, says. A busy one takes its time. */
const PROBE_TIME = 10_000;

/** Asked in the phone's own network, unless by way of the gateway object given. */
export async function probe(
  info: GatewayInfo,
  gateway: GatewayObject = gatewayFor(info),
  timeout = PROBE_TIME,
): Promise<Answerer> {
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
 * The access hash for a secure connection, which doesn't open with an old one. A gateway's reset button takes its password
 * away: it tells about itself without any then.
 */
export async function presentHashOf(info: GatewayInfo, ip = info.ip): Promise<string | undefined> {
  const at = accessHashOf(info);
  const isOpen = !!at && (await probe({ ...info, ip, password: undefined, at: undefined })) === 'itself';
  return isOpen ? undefined : at;
}

/**
 * The new address of a gateway, as a search has found it, and who has answered there. Null for one that is where it was:
 * anyone can answer a search in its name, and would be sent its access hash.
 */
export async function newPlaceOf(
  info: GatewayInfo,
  found: FoundGateway[],
  /** Who answers at the old address, for those who have just asked. */
  old?: Answerer,
): Promise<Place | null> {
  const ip = found.find(({ MAC }) => sameMac(MAC, info.mac))?.IP;
  if (!ip || ip === info.ip) return null;
  if (isStillThere(info, found, old ?? (info.ip ? await probe(info) : 'silent'))) return null;
  return { ip, answer: await probe({ ...info, ip }) };
}

/**
 * Who refuses the password tells nothing of itself: it is the same gateway unless the search has found another one
 * there, as after a change of the router.
 */
function isStillThere(info: GatewayInfo, found: FoundGateway[], answer: Answerer): boolean {
  if (answer !== 'refused') return answer === 'itself';
  const others = uxaGateways().filter((known) => !sameMac(known.info.mac, info.mac));
  const isOther = ({ MAC }: FoundGateway): boolean => others.some((known) => sameMac(known.info.mac, MAC));
  return !found.some((entry) => entry.IP === info.ip && isOther(entry));
}

/** Where the user himself has said that it is. Any other address comes from a search or a file, which anybody may answer. */
export const typedAt = (ip: string): Partial<GatewayInfo> => ({ ip, _typedIp: ip });
export const isTyped = ({ ip, _typedIp }: GatewayInfo): boolean => !!ip && ip === _typedIp;

/**
 * The gateway's password and the account's login go to the server that a gateway names, in words that anybody in the network
 * can say or change. So one that has a server gets another only when the app or the maker knows that.
 */
export const mayNameServer = async (info: GatewayInfo, server: unknown): Promise<boolean> =>
  isServer(server) && ((!info.server && isTyped(info)) || isKnownServer(info, server));

export async function isKnownServer({ hwv }: Pick<GatewayInfo, 'hwv'>, server: unknown): Promise<boolean> {
  if (!isServer(server)) return false;
  const isMeant = (name?: string): boolean => !!name && hostOf(name) === hostOf(server);
  const known = [CFG.links.cloudAccessServer, ...uxaGateways().map(({ info }) => info.server)];
  return known.some(isMeant) || isMeant(await cloudServerOf(hwv));
}
/** Anything more, such as a "@", would lead to another host. */
export const isServer = (server: unknown): server is string => /^[\w.-]+(:\d+)?$/.test(String(server));
export const hostOf = (server: unknown): string => String(server).split(':')[0]!.toLowerCase();
