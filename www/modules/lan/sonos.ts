/** Sonos players: where they are, and each one as the phone itself plays on it. */
import { asNothing, asNumber, asWord, oneOf, optional, type Reader } from '../../script/core/readers';
import { discovery, type FoundBy } from './discovery';
import { type Answer, LanPeer, tell } from './peer';

/** Players tell their own port, and their record keeps it. */
const PORT = 1400;

export const discoverWithTimeout = discovery('sonos', { port: asNumber, uuid: asWord, name: optional(asWord) });
export type FoundPlayer = FoundBy<typeof discoverWithTimeout>;

export function resolveDevice({ ip, port = PORT }: { ip?: string; port?: number; uuid?: string }) {
  const peer = new LanPeer({ ip, port });
  const read =
    <T>(name: string, reader: Reader<T>) =>
    (done: Answer<T>): void =>
      tell(peer.ask(name, reader), done);
  const command =
    (name: string) =>
    (value?: string, done?: Answer): void =>
      tell(peer.ask(name, asNothing, value === undefined ? [] : [value]), done);
  return {
    isMuted: read('isMuted', oneOf(true, false)),
    getPlayState: read('getPlayState', asWord),
    getVolume: read('getVolume', asNumber),
    previous: command('previous'),
    next: command('next'),
    play: command('play'),
    pause: command('pause'),
    stop: command('stop'),
    mute: command('mute'),
    unmute: command('unmute'),
    setVolume: command('setVolume'),
  };
}
export type Player = ReturnType<typeof resolveDevice>;
