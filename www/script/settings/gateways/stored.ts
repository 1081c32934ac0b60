/** Takes gateways out of the app. */
import { isHub, SystemData } from '../../../modules/systemdata';
import { isBehind } from '../../../modules/systemdata/identity';
import type { GatewayRecord } from '../../core/records';
import { uxaGateways } from '../../services/gateway';
import { MEvents } from '../../ui/events';

/**
 * Takes a gateway out of the app, with its devices and the hubs that it drives: nobody could reach them any more. The
 * gateway itself forgets nothing. False when it was the last one.
 */
export function forgetGateway(record: GatewayRecord): boolean {
  const { index } = record;
  SystemData.deleteDevices((device) => isBehind(device, record));
  SystemData.deleteGateways((known) => known.index === index || (isHub(known) && Number(known.info.gateway) === index));
  if (!uxaGateways().length) return false;
  MEvents.trigger(MEvents.GATEWAY_DELETED, index);
  return true;
}
