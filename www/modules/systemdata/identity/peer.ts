/**
 * Gateways, hubs, fans and locks whose records hold a login. A loaded configuration may come from anybody, so the login that
 * this app knows is passed on only to the same device at the same place.
 */
import { isSameIndex } from './same';

interface Peer {
  index: number;
  info: Record<string, unknown>;
}
type Kind = 'gateways' | 'devices';
type Home = Record<Kind, Peer[]>;

const NAMES = ['mac', 'id', 'address', 'username', 'ip'];
/** Fields of a record that say where its login is sent. */
const PLACE = ['ip', 'address', 'port', 'server'];

const text = (value: unknown): string => String(value ?? '').toLowerCase();

/** With the field's name: what one has as its id, another may have as its MAC address. */
export function peerNameOf({ info }: Pick<Peer, 'info'>): string {
  const field = NAMES.find((name) => text(info[name]));
  return field ? `${field} ${text(info[field])}` : '';
}

/** Finds the present record that means the same as one of another configuration, whatever the numbers there. */
export function knownIn(present: Home): (kind: Kind, peer: Peer, theirs: Home) => Peer | undefined {
  // Ids are given by each gateway for itself, and the gateways' numbers by each phone.
  const wholeName = (kind: Kind, peer: Peer, { gateways }: Home): string => {
    const { sys, type, gateway } = peer.info;
    const home = gateways.find(({ index }) => isSameIndex(index, gateway));
    const behind = gateway === undefined || (home && [peerNameOf(home), text(home.info.sys), text(home.info.gateway)]);
    const name = peerNameOf(peer);
    const itsType = name.startsWith('mac ') ? '' : text(type);
    return JSON.stringify([kind, text(sys), itsType, name, behind]);
  };
  const kinds = ['gateways', 'devices'] as const;
  const named = kinds.flatMap((kind) => present[kind].filter(peerNameOf).map((peer) => [kind, peer] as const));
  const known = new Map(named.map(([kind, peer]) => [wholeName(kind, peer, present), peer]));
  return (kind, peer, theirs) => known.get(wholeName(kind, peer, theirs));
}

/** The fields that bring a record to the place of another. */
export const peerPlaceOf = ({ info: known }: Peer, { info }: Peer): Record<string, unknown> =>
  Object.fromEntries(PLACE.filter((field) => field in known || field in info).map((field) => [field, known[field]]));

const addressOf = ({ info }: Pick<Peer, 'info'>): string => PLACE.map((field) => text(info[field])).join(' ');
export const isAtSamePlace = (one: Peer, other: Peer): boolean => addressOf(one) === addressOf(other);
export const nameAndPlaceOf = (peer: Pick<Peer, 'info'>): string => `${peerNameOf(peer)} at ${addressOf(peer)}`;
