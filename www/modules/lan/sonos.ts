/** Sonos players: where they are, and each one as the phone itself plays on it. */
import { discovery, type Found } from './discovery';
import { type Answer, LanPeer, tell } from './peer';

export interface FoundPlayer extends Found {
  port: number;
  uuid: string;
}
export const discoverWithTimeout = discovery<FoundPlayer>('sonos');

export function resolveDevice({ ip, port }: { ip?: string; port?: number; uuid?: string }) {
  const peer = new LanPeer({ ip, port });
  const read =
    <T>(name: string) =>
    (done: Answer<T>): void =>
      tell(peer.ask<T>(name), done);
  const command =
    (name: string) =>
    (value?: string, done?: Answer): void =>
      tell(peer.ask(name, value === undefined ? [] : [value]), done);
  return {
    isMuted: read<boolean>('isMuted'),
    getPlayState: read<string>('getPlayState'),
    getVolume: read<number>('getVolume'),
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
