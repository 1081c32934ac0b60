/**
 * Who answers at an address? Routers hand out new ones after a power cut, and one gateway may get another's old one. So
 * every connection to a stored gateway asks here first: nothing is read there and nothing written before the gateway has
 * told its own MAC address at this address, once since the start and since the network came back.
 */
import { pause } from '../../script/core/async';
import type { Reply } from '../../script/core/gateway';
import { optional } from '../../script/core/readers';
import type { GatewayRecord } from '../../script/core/records';
import { isSame } from '../systemdata/identity/same';
import { contentOf, refusalIn } from './replies';
import { CODES } from './wire';

export type Answerer =
  | 'itself'
  /** It wants another password, and tells nothing of itself. */
  | 'refused'
  /** Another gateway, or who doesn't say which one it is. */
  | 'other'
  | 'silent';

export interface Place {
  ip: string;
  answer: Answerer;
}

/** A gateway as a connection knows it. The address changes when it is found elsewhere. */
export interface Sought {
  _ip: string;
  /** Older records have none: the gateway tells it. */
  _mac: string;
  readonly _at?: string;
  readonly _gateway?: GatewayRecord;
}

/** What only the services can do: `services/moved-gateways.ts` fills it in at the start. */
export const finder = {
  /**
   * Where a search finds the gateway: at another address, or at its own, where a damaged one may not say who it is.
   * `answer` is that of whoever is at its own, and may come later.
   */
  find: async (_sought: Sought, answer: Promise<Answerer>): Promise<Place | null> => answer.then(() => null),
  /** A record without a MAC address gets this one. False when it belongs to another gateway of the user's. */
  name: (_record: GatewayRecord, _mac: string): boolean => true,
};

/** The MAC address that was told last at each address. */
const told = new Map<string, string>();
/** The network was away, or the phone asleep: anybody may have any address by now. */
export const forgetPlaces = (): void => told.clear();
export const forgetPlace = (ip: string): void => void told.delete(ip);
export const macAt = (ip: string): string | undefined => told.get(ip);

/** Every answer to "/info" tells who is there, whoever has asked. */
export function notePlace(ip: string, reply: unknown): Reply {
  const about = optional((answer) => contentOf('/info', null, answer))(reply) ?? {};
  if (about.mac) told.set(ip, about.mac);
  else told.delete(ip);
  return about;
}

type Ask = () => Promise<Reply | undefined>;

/** A gateway that hasn't answered by then is also searched for. */
const PATIENCE = 2_000;

/**
 * `ask` sends "/info" to the gateway's address. Gives its answer when it was to be asked anew, or its refusal; nothing when
 * any other request may follow. Fails when the gateway isn't there and isn't found.
 */
export async function checkPlace(sought: Sought, ask: Ask, isAnew: boolean): Promise<Reply | undefined> {
  // Other requests of the same connection may change it meanwhile.
  const { _ip: ip } = sought;
  if (!isAnew && isSame(macAt(ip), sought._mac)) return undefined;
  const asked = answerOf(sought, isAnew ? ask : () => shared(sought, ask));
  const place = await placeOf(sought, asked);
  if (place?.answer === 'itself' && place.ip !== ip) {
    sought._ip = place.ip;
    return isAnew ? ask() : undefined;
  }
  const { answer, reply, error, isNameless } = await asked;
  if (answer === 'refused') return reply;
  if (place?.answer === 'refused') return { XC_ERR: { code: CODES.password, msg: 'access denied' } };
  // Who doesn't say who he is counts as the gateway if he refuses as gateways do, or if the search has found it here.
  const isDamaged = !!isNameless && (!!refusalIn(reply) || place?.answer === 'itself');
  if (answer === 'itself' || isDamaged) told.set(ip, sought._mac);
  else if (!isNameless || !isAnew) throw error ?? new Error('another gateway has this address');
  return isAnew ? reply : undefined;
}

/** Null when the gateway soon answers where it should be; otherwise what a search finds. */
async function placeOf(sought: Sought, asked: Promise<Told>): Promise<Place | null> {
  const answer = asked.then((told) => told.answer);
  return (await Promise.race([answer, pause(PATIENCE)])) === 'itself' ? null : finder.find(sought, answer);
}

/** Many requests at once share one question. One without an answer by now may be lost: who comes later asks anew. */
const running = new Map<string, { asked: number; reply: ReturnType<Ask> }>();

function shared({ _ip, _at }: Sought, ask: Ask): ReturnType<Ask> {
  const login = `${_ip} ${_at}`;
  const known = running.get(login);
  if (known && Date.now() - known.asked < PATIENCE) return known.reply;
  const reply = insist(ask).finally(() => running.get(login)?.reply === reply && running.delete(login));
  running.set(login, { asked: Date.now(), reply });
  return reply;
}

/** Whoever waits for a slow answer asks once more, as it may be lost, and takes the first that comes. */
async function insist(ask: Ask): Promise<Reply | undefined> {
  const first = ask();
  const isSlow = await Promise.race([first.then(() => false), pause(PATIENCE).then(() => true)]);
  return isSlow ? Promise.race([first, ask().catch(() => first)]) : first;
}

interface Told {
  answer: Answerer;
  reply?: Reply;
  error?: unknown;
  /** It answers, but doesn't say which gateway it is. */
  isNameless?: boolean;
}

async function answerOf(sought: Sought, ask: Ask): Promise<Told> {
  const { _ip: ip } = sought;
  let reply: Reply | undefined;
  try {
    reply = await ask();
  } catch (error) {
    forgetPlace(ip);
    return { answer: 'silent', error };
  }
  if (refusalIn(reply)?.code === CODES.password) return { answer: 'refused', reply };
  const { mac } = notePlace(ip, reply);
  if (!mac) return { answer: 'other', reply, isNameless: true };
  return { answer: isItself(sought, mac) ? 'itself' : 'other', reply };
}

function isItself(sought: Sought, mac: string): boolean {
  if (sought._mac || !sought._gateway) return isSame(mac, sought._mac);
  if (!finder.name(sought._gateway, mac)) return false;
  sought._mac = mac;
  return true;
}
