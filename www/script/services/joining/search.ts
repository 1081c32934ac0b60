/** Finding gateways in the network that the phone is in. */
import type { FoundGateway } from '../../../modules/gateway/wire';
import type { Scope } from '../../core/scope';
import { sameMac } from '../gateway';
import { searchAnew } from '../search';

/** A gateway that changes its network is looked for in passes, until it is found or the time is up. */
const PASS = 5_000;
const PATIENCE = 90_000;

/** A gateway that runs an access point of its own is its own router. */
export const isOwnRouter = ({ IP, GW }: FoundGateway): boolean => IP === GW;

export async function findByMac(
  scope: Scope,
  mac: string,
  accepts: (found: FoundGateway) => boolean | Promise<boolean> = () => true,
): Promise<FoundGateway | null> {
  for (let left = PATIENCE; left > 0 && !scope.ended; left -= PASS) {
    const found = await searchAnew(PASS, scope);
    const sought = found.find((entry) => sameMac(entry.MAC, mac));
    if (sought && (await accepts(sought))) return sought;
  }
  return null;
}
