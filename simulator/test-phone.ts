/** For tests of several phones in one home. */
import { SystemData } from '../www/modules/systemdata';
import type { GatewayRecord } from '../www/script/core/records';
import { homeConfig } from './config';
import { GATEWAYS, type GatewayKey } from './household';

export const recordOf = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ info }) => info.mac === GATEWAYS[key].mac)[0]!;

/** A phone that has added these gateways, in this order, and knows no role yet. */
export function newPhone(...keys: GatewayKey[]): void {
  const gateways = keys.map((key, order) => {
    const { _primary, _secondary, ...info } = homeConfig([key]).gateways![0]!.info;
    return { index: order + 1, name: key, info };
  });
  // Nor any password of the former one.
  SystemData.reset();
  SystemData.save({ gateways });
}
