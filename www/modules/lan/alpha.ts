/** The Alpha 2 heating hub: whether it answers, its zones, and those that the phone drives itself. */
import type { StateMap } from '../../script/core/records';
import { type Answer, LanPeer, tell } from './peer';

export interface AlphaItem {
  /** "HEATAREA" is a zone. */
  dpt: string;
  name: string;
  address: string;
  number: number;
}

export function getDevices({ ip }: { sys: string; ip: string }, done: Answer<{ toJSON(): AlphaItem }[]>): void {
  const items = new LanPeer({ ip }).ask<AlphaItem[]>('devices');
  tell(
    items.then((list) => list.map((item) => ({ toJSON: () => item }))),
    done,
  );
}

/** A zone without a home gateway between. A number as its command is the wanted temperature in fifths of a degree. */
export function resolveZone({ ip, address }: { ip?: string; address?: string }) {
  const hub = new LanPeer({ ip });
  return {
    getStates: (done: Answer<StateMap>): void => tell(hub.ask<StateMap>('states', [address]), done),
    execute: (command: string | number, done: Answer): void => tell(hub.ask('command', [address, command]), done),
  };
}
