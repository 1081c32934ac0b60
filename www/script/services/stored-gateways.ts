/** Changes of stored gateway records. A record that went while a gateway was asked stays away. */
import { SystemData } from '../../modules/systemdata';
import type { GatewayInfo, GatewayRecord } from '../core/records';
import { sameMac, uxaGateways } from './gateway';

/** False once the demo has begun, or another configuration was loaded: its gateways have the same indexes. */
export const isStillStored = ({ index, info }: GatewayRecord): boolean =>
  uxaGateways().some((known) => known.index === index && sameMac(known.info.mac, info.mac));

export function storeInfo(record: GatewayRecord, change: Partial<GatewayInfo>): void {
  if (!isStillStored(record)) return;
  Object.assign(record.info, change);
  SystemData.saveGateway(record);
}
