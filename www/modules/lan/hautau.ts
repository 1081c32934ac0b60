/** The Hautau hub: where it is, and what hangs on its bus. */
import { calledBack } from '../../script/core/async';
import { asNumber, asText, listOf, optional, recordOf } from '../../script/core/readers';
import { discovery } from './discovery';
import { LanPeer, type PeerCallback, WEB_PORT } from './peer';

const entry = recordOf({
  /** On the bus, from 0 to 255. */
  address: asNumber,
  /** Code of the model. */
  type: asNumber,
  SoftwareVersion: optional(asText),
});
export type HautauEntry = ReturnType<typeof entry>;
/** A range of bus addresses, or some of them. */
export type BusAddresses = { start: number; end: number } | { custom: readonly number[] };

export const discoverWithTimeout = discovery('hautau', {});

/** The hub asks one address after another. */
const BUS_TIMEOUT = 60_000;

export function getDeviceList({ ip }: { ip: string }, where: BusAddresses, done: PeerCallback<HautauEntry[]>): void {
  calledBack(new LanPeer({ ip, port: WEB_PORT }).ask('devices', listOf(entry), [where], BUS_TIMEOUT), done);
}

/** The subtype of each model: what it can do, as the home gateway and the app tell it apart. */
export const Gateway = {
  DEVICETYPE_MAP: {
    0: 'general',
    1: 'multisensor',
    2: 'general',
    5: 'ventra',
    9: 'drive',
    101: 'ska20cd',
    102: 'drive',
    103: 'hscd',
    105: 'ventra',
    109: 'drive',
  } as Record<number, string>,
};
