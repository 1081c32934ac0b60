/** The Alpha 2 heating hub: whether it answers, and its zones. */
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
