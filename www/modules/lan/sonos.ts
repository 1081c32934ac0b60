/** Sonos players: where they are, and each one as the phone itself plays on it. */
import { calledBack } from '../../script/core/async';
import { asName, asNumber, asSwitch, asWord, optional, type Reader } from '../../script/core/readers';
import { discovery, type FoundBy } from './discovery';
import { asDone, LanPeer, type PeerCallback, unlessRefused } from './peer';

/** Players may tell another port, and their record keeps it. */
const PORT = 1400;

export const discoverWithTimeout = discovery('sonos', {
  port: (told) => optional(asNumber)(told) ?? PORT,
  uuid: asWord,
  name: optional(asName),
});
export type FoundPlayer = FoundBy<typeof discoverWithTimeout>;

export interface PlayerPlace {
  ip?: string;
  port?: number;
}

/** Milliseconds that a player has to tell who it is, and that all of them have to answer a search. */
const ANSWER_TIME = 2000;
const SEARCH_TIME = 1000;

/** Where the player is now: routers give its address to another one. Fails when it is nowhere. */
export async function findPlayer({ ip, port = PORT, uuid }: PlayerPlace & { uuid?: string }): Promise<PlayerPlace> {
  const isThere = async (): Promise<boolean> => {
    const own = await new LanPeer({ ip, port }).ask('getUuid', asWord, [], ANSWER_TIME).catch(() => null);
    return own === uuid;
  };
  if (!uuid || (await isThere())) return { ip, port };
  const found = await new Promise<FoundPlayer[]>((resolve) => {
    discoverWithTimeout(SEARCH_TIME, (_error, players = []) => resolve(players));
  });
  const player = found.find((each) => each.uuid === uuid);
  if (!player) throw new Error('the player is not there');
  return { ip: player.ip, port: player.port };
}

export function resolveDevice({ ip, port = PORT }: PlayerPlace) {
  const peer = new LanPeer({ ip, port });
  const read =
    <T>(name: string, reader: Reader<T>) =>
    (done: PeerCallback<T>): void =>
      calledBack(peer.ask(name, reader), done);
  const command =
    (name: string) =>
    (value?: string, done?: PeerCallback): void =>
      calledBack(peer.ask(name, asDone, value === undefined ? [] : [value]), done);
  return {
    isMuted: read('isMuted', unlessRefused(asSwitch)),
    getPlayState: read('getPlayState', unlessRefused(asWord)),
    getVolume: read('getVolume', unlessRefused(asNumber)),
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
