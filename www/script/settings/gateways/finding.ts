/** Finds a gateway in the network that the phone is in, also at another address than the one that the app knows. */
import type { GatewayRecord } from '../../core/records';
import { sameMac } from '../../services/gateway';
import { moveTo } from '../../services/refresh';
import { searchAnew } from '../../services/search';

export async function addressInNetwork(mac: unknown): Promise<string | undefined> {
  return (await searchAnew()).find(({ MAC }) => sameMac(MAC, mac))?.IP;
}

/** True when the gateway has got a new address, which its record then has. */
export async function foundAgain(record: GatewayRecord): Promise<boolean> {
  const address = await addressInNetwork(record.info.mac);
  if (!address || address === record.info.ip) return false;
  moveTo(record, address);
  return true;
}
