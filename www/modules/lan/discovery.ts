/** Searches the home's network for the hubs and devices of one vendor, which the app speaks to itself. */
import { MDemoHandler } from '../../script/core/modes';
import { XC_dgram } from '../../script/core/shim';
import { MValidator } from '../../script/core/validator';
import { EVERYONE, PORTS } from '../gateway/wire';

export interface Found {
  ip: string;
  name?: string;
  [field: string]: unknown;
}
export type FoundAll<T> = (error: Error | null, found?: T[]) => void;

/** Datagrams get lost, so the question is asked again. */
const AGAIN = 700;

/** Each address is told once; the search lasts as long as its caller says. */
export const discovery =
  <T extends Found>(vendor: string) =>
  (milliseconds: number, done: FoundAll<T>): void => {
    if (MDemoHandler.isDemo()) return done(null, []);
    const found = new Map<string, T>();
    const socket = XC_dgram.createSocket('udp4');
    const question = JSON.stringify({ kind: 'LAN_SEARCH', vendor });
    const ask = (): void => socket.send(question, 0, question.length, PORTS.lan, EVERYONE);
    let failure: Error | null = null;
    socket.on('error', (error) => {
      failure = error;
    });
    socket.on('message', (text) => {
      const peer = answerOf(text, vendor);
      if (peer) found.set(peer.ip, peer as T);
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

/** Anybody in the network may answer, and the address becomes part of those that are asked. */
function answerOf(text: string, vendor: string): Found | null {
  try {
    const { kind, vendor: from, found } = JSON.parse(text) ?? {};
    const isMeant = kind === 'LAN_FOUND' && from === vendor && typeof found?.ip === 'string';
    return isMeant && MValidator.validateIP(found.ip) ? found : null;
  } catch {
    return null;
  }
}
