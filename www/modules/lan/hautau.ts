/** The Hautau hub: where it is, and what hangs on its bus. */
import { discovery } from './discovery';
import { type Answer, LanPeer, tell } from './peer';

export interface HautauEntry {
  /** On the bus, from 0 to 255. */
  address: number;
  /** Code of the model. */
  type: number;
  SoftwareVersion?: string;
}
/** A range of bus addresses, or some of them. */
export type BusAddresses = { start: number; end: number } | { custom: readonly number[] };

export const discoverWithTimeout = discovery('hautau');

/** The hub asks one address after another. */
const BUS_TIMEOUT = 60_000;

export function getDeviceList({ ip }: { ip: string }, where: BusAddresses, done: Answer<HautauEntry[]>): void {
  tell(new LanPeer({ ip }).ask<HautauEntry[]>('devices', [where], BUS_TIMEOUT), done);
}

/** The subtype of each model, as the home gateway knows it. */
export const Gateway = {
  DEVICETYPE_MAP: {
    0: 'razk',
    1: 'multisensor',
    2: 'outputbox',
    5: 'ventra301',
    9: 'primat',
    101: 'ska20',
    102: 'sm2',
    103: 'hscd',
    105: 'ventra',
    109: 'sm3',
  } as Record<number, string>,
};
