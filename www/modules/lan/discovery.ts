/** Searches the home's network for the hubs and devices of one vendor, which the app speaks to itself. */
import { MDemoHandler } from '../../script/core/modes';
import {
  asJson,
  type Fields,
  matching,
  oneOf,
  optional,
  type Reader,
  type RecordOf,
  recordOf,
} from '../../script/core/readers';
import { XC_dgram } from '../../script/core/shim';
import { MValidator } from '../../script/core/validator';
import { EVERYONE, PORTS } from '../gateway/wire';

export interface Found {
  ip: string;
}
export type FoundAll<T> = (error: Error | null, found?: T[]) => void;
/** What the search of a vendor finds. */
export type FoundBy<Search> = Search extends (milliseconds: number, done: FoundAll<infer T>) => void ? T : never;

/** Datagrams get lost, so the question is asked again. */
const AGAIN = 700;

/** Anybody in the network may answer, and the address becomes part of those that are asked. */
const place = { ip: matching(MValidator.validateIP) };

/** `fields` is what a peer tells besides its address. Each address is told once; the caller says how long it takes. */
export function discovery<F extends Fields>(vendor: string, fields: F) {
  type Peer = Found & RecordOf<F>;
  const answer = recordOf({
    kind: oneOf('LAN_FOUND'),
    vendor: oneOf(vendor),
    found: recordOf({ ...place, ...fields }),
  }) as unknown as Reader<{ found: Peer }>;
  const peerIn = optional((datagram) => answer(asJson(datagram)).found);

  return (milliseconds: number, done: FoundAll<Peer>): void => {
    if (MDemoHandler.isDemo()) return done(null, []);
    const found = new Map<string, Peer>();
    const socket = XC_dgram.createSocket('udp4');
    const question = JSON.stringify({ kind: 'LAN_SEARCH', vendor });
    const ask = (): void => socket.send(question, 0, question.length, PORTS.lan, EVERYONE);
    let failure: Error | null = null;
    socket.on('error', (error) => {
      failure = error;
    });
    socket.on('message', (text) => {
      const peer = peerIn(text);
      if (peer) found.set(peer.ip, peer);
    });
    socket.on('listening', () => {
      ask();
      setTimeout(ask, Math.min(AGAIN, milliseconds / 2));
    });
    socket.bind(0);
    setTimeout(() => {
      socket.close();
      if (failure && !found.size) done(failure);
      else done(null, [...found.values()]);
    }, milliseconds);
  };
}
