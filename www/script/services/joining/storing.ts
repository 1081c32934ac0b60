/** The one way in which a gateway of the user's comes into the configuration. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { CFG, type GatewayModel } from '../../core/config';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MGateway, sameMac, uxaGateways } from '../gateway';
import { MGatewayExtenderHandler } from '../primaries';
import { adopt } from '../registration';
import { storeInfo } from '../stored-gateways';

const storedWith = (mac: unknown): GatewayRecord | undefined =>
  mac ? uxaGateways().find(({ info }) => sameMac(info.mac, mac)) : undefined;

export const isStored = (mac: unknown): boolean => !!storedWith(mac);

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
  const known = storedWith(info.mac);
  if (known) return void renew(known, info);
  const record = SystemData.addGateway(name, info);
  MEvents.trigger(MEvents.GATEWAY_ADDED);
  void settle(record);
}

async function renew(known: GatewayRecord, { ip, hwv, server, password }: GatewayInfo): Promise<void> {
  // A stored hash would win over the new password.
  const { at: _at, password: _password, ...kept } = known.info;
  const record = { ...known, info: kept };
  storeInfo(record, { hwv, server: server ?? kept.server, ...(password && { password }) });
  MEvents.trigger(MEvents.GATEWAY_EDITED, record.index);
  await adopt(record, { ip });
}

/** Goes on after the user has left the setup. A gateway that doesn't tell its id stays stored, without a role. */
async function settle(record: GatewayRecord): Promise<void> {
  if (MGateway.isK2Plus(record)) return;
  const gateway = MGateway.getUXA(record)!;
  const sid = await new Promise<string | null>((resolve) =>
    UXAGatewayAdmin.K2.getSID(gateway, (error, id) => resolve(error ? null : (id ?? ''))),
  );
  if (sid === null) return;
  if (sid) record.info.sid = sid;
  const isStillThere = SystemData.saveGateway(record);
  if (!isStillThere) return;
  if (CFG.defaults.hasAlarm || !MGateway.hasPrimaryCandidates()) {
    const alarm = MGateway.getAlarmHandler(record);
    if ('createAlarmTaskIfMissing' in alarm) alarm.createAlarmTaskIfMissing({ gw: record });
  }
  await new MGatewayExtenderHandler().addGateway(uxaGateways(), gateway, record);
}
