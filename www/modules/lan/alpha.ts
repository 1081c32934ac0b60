/** The Alpha 2 heating hub: whether it answers, its zones, and those that the phone drives itself. */
import { calledBack } from '../../script/core/async';
import {
  asName,
  asNumber,
  asState,
  asWord,
  listOf,
  mapOf,
  optional,
  type Reader,
  recordOf,
} from '../../script/core/readers';
import type { StateMap } from '../../script/core/records';
import { asDone, LanPeer, type PeerCallback, WEB_PORT, withName } from './peer';

const item = withName(
  recordOf({
    /** "HEATAREA" is a zone. */
    dpt: asWord,
    name: optional(asName),
    address: asWord,
    number: asNumber,
  }),
);
export type AlphaItem = ReturnType<typeof item>;

const hubAt = (ip?: string): LanPeer => new LanPeer({ ip, port: WEB_PORT });

export function getDevices({ ip }: { sys: string; ip: string }, done: PeerCallback<{ toJSON(): AlphaItem }[]>): void {
  const items = hubAt(ip).ask('devices', listOf(item));
  calledBack(
    items.then((list) => list.map((one) => ({ toJSON: () => one }))),
    done,
  );
}

const states: Reader<StateMap> = mapOf(asState);

/** A zone without a home gateway between. A number as its command is the wanted temperature in fifths of a degree. */
export function resolveZone({ ip, address }: { ip?: string; address?: string }) {
  const hub = hubAt(ip);
  return {
    getStates: (done: PeerCallback<StateMap>): void => calledBack(hub.ask('states', states, [address]), done),
    execute: (command: string | number, done: PeerCallback): void =>
      calledBack(hub.ask('command', asDone, [address, command]), done),
  };
}
