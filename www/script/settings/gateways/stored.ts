/** Takes gateways out of the app. */
import { isHub, SystemData } from '../../../modules/systemdata';
import { isBehind, isSameIndex } from '../../../modules/systemdata/identity';
import type { GatewayRecord } from '../../core/records';
import { uxaGateways } from '../../services/gateway';
import { MEvents } from '../../ui/events';
import { join, Markup, text } from '../../ui/markup';

/** Before a gateway goes: its devices go with it. */
export function deletionQuestion(record: GatewayRecord): Markup {
  const question = text('gateway_delete_confirmation');
  const devices = SystemData.getDevices((device) => isBehind(device, record)).length;
  return devices ? join(question, new Markup('<br><br>'), text('gateway_devices_go', devices)) : question;
}

/**
 * Takes a gateway out of the app, with its devices, the hubs that it drives and the names of its scenes: nobody could reach
 * them any more. The gateway itself forgets nothing. False when it was the last one.
 */
export function forgetGateway(record: GatewayRecord): boolean {
  const { index } = record;
  SystemData.deleteDevices((device) => isBehind(device, record));
  SystemData.deleteAction(({ gateway }) => isSameIndex(gateway, index));
  SystemData.deleteGateways((known) => known.index === index || (isHub(known) && Number(known.info.gateway) === index));
  if (!uxaGateways().length) return false;
  MEvents.trigger(MEvents.GATEWAY_DELETED, index);
  return true;
}
