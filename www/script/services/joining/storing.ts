/** The one way in which a gateway of the user's comes into the configuration. */
import { SystemData } from '../../../modules/systemdata';
import { CFG, type GatewayModel } from '../../core/config';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { registerSids } from '../account';
import { ask, gatewayWithMac, MGateway, uxaGateways } from '../gateway';
import { MGatewayExtenderHandler } from '../primaries';
import { isServer, isTyped } from '../proof';
import { adopt } from '../registration';
import { isStillStored, storeInfo } from '../stored-gateways';

export const isStored = (mac: unknown): boolean => !!gatewayWithMac(mac);

/** The gateway table's key of a stored gateway's model, or of one that is set up in the same way. */
export function modelKeyOf(record: GatewayRecord): string | undefined {
  const type = MGateway.getGatewayType(record);
  const models = Object.entries(CFG.gateways);
  const isSameType = ({ version: hwv }: GatewayModel): boolean =>
    MGateway.getGatewayType({ ...record, info: { sys: 'uxa', hwv } }) === type;
  const found =
    models.find(([, { version }]) => version === record.info.hwv) ?? models.find(([, one]) => isSameType(one));
  return found?.[0];
}

/** A gateway that was set up anew keeps its record, its role and its devices. */
export function storeGateway(name: string, info: GatewayInfo): void {
  const known = gatewayWithMac(info.mac);
  if (known) return void renew(known, info);
  const record = SystemData.addGateway(name, info);
  MEvents.trigger(MEvents.GATEWAY_ADDED);
  void completeNew(record);
}

async function renew(record: GatewayRecord, { ip, _typedIp, hwv, server, password }: GatewayInfo): Promise<void> {
  // A stored hash would win over the new password.
  storeInfo(record, { hwv, server: record.info.server || server, password: password || undefined, at: undefined });
  MEvents.trigger(MEvents.GATEWAY_EDITED, record.index);
  // A factory reset has emptied it.
  if ((await adopt(record, { ip, _typedIp })) === 'itself') await new MGatewayExtenderHandler().giveRoleBack(record);
}

/** Goes on after the user has left the setup. A gateway that doesn't tell its id stays stored, without a role. */
async function completeNew(record: GatewayRecord): Promise<void> {
  if (MGateway.isK2Plus(record)) return registerSids();
  const gateway = MGateway.getUXA(record)!;
  const [unread, { sid, server }] = await ask(gateway, '/info');
  if (unread || !isStillStored(record)) return;
  // One that is new here is taken at its word, once: the maker has more than one server.
  storeInfo(record, { ...(sid && { sid }), ...(isTyped(record.info) && isServer(server) && { server }) });
  registerSids();
  if (CFG.defaults.hasAlarm || !MGateway.hasPrimaryCandidates()) {
    const alarm = MGateway.getAlarmHandler(record);
    if ('createAlarmTaskIfMissing' in alarm) alarm.createAlarmTaskIfMissing({ gw: record });
  }
  await new MGatewayExtenderHandler().addGateway(uxaGateways(), gateway, record);
}
