/** Changes of stored gateway records. A record that went while a gateway was asked stays away. */
import { SystemData } from '../../modules/systemdata';
import type { GatewayInfo, GatewayRecord } from '../core/records';
import { sameMac, uxaGateways } from './gateway';

const storedOf = ({ index, info }: GatewayRecord): GatewayRecord | undefined =>
  uxaGateways().find((known) => known.index === index && sameMac(known.info.mac, info.mac));

/** False once the demo has begun, or another configuration was loaded: its gateways have the same indexes. */
export const isStillStored = (record: GatewayRecord): boolean => !!storedOf(record);

/** The caller's record may be older than the stored one: both get the change, and no more. Undefined takes a field away. */
export function storeInfo(record: GatewayRecord, change: Partial<GatewayInfo>): void {
  const stored = storedOf(record);
  if (!stored) return;
  // A new address is one that the user has typed only when it is told together with that.
  const fields = Object.entries({ ...('ip' in change && { _typedIp: undefined }), ...change });
  for (const info of [record.info, stored.info]) {
    Object.assign(info, Object.fromEntries(fields));
    for (const [field, value] of fields) if (value === undefined) delete info[field];
  }
  SystemData.saveGateway(stored);
}
