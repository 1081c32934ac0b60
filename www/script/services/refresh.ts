/** Brings one stored gateway up to date: address, id, cloud access, firmware offers, access token and alarm. */
import { CloudService } from '../../modules/cloudservice';
import { CODES } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { isBehind } from '../../modules/systemdata/identity';
import { CFG } from '../core/config';
import type { GatewayObject, Reply } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import { asSwitch, optional } from '../core/readers';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';
import { registerSids } from './account';
import { prepareAlarm } from './alarm';
import { MKxAlarmHandler } from './alarm/older';
import { type FirmwareOffer, findOffers } from './firmware/offers';
import { ccVersion } from './firmware/versions';
import { ask, MGateway, warnProtected } from './gateway';
import { hostOf, isFrom, mayNameServer } from './proof';
import { registerAgain } from './registration';
import { MAlertSoundsHandler } from './small/sounds';
import { isStillStored, storeInfo } from './stored-gateways';

/** The flag in a gateway's configuration that switches its cloud access off. */
const CLOUD_OFF = 0x40;

/** False when it doesn't answer, and isn't found elsewhere. */
export async function refreshGateway(
  record: GatewayRecord,
  offered: (offers: FirmwareOffer[]) => void,
): Promise<boolean> {
  const gateway = MGateway.getUXA(record)!;
  const [error, reply] = await ask(gateway, '/info');
  if (error?.code === CODES.password) warnProtected(record);
  if (error || !isFrom(record.info, reply)) return false;
  await takeOver(record, reply);
  void registerAgain(record);
  // The update service may be slow or out of reach: nothing else waits for it.
  void findFirmware(record).then(offered, () => {});
  if (MGateway.isK2Plus(record)) void completeRadioKey(gateway);
  await fetchToken(record);
  await refreshAlarm(record);
  return true;
}

/** `cfg` is a hexadecimal text; a gateway that tells none has cloud access. */
export const hasCloudAccess = (cfg: unknown): boolean => !(Number.parseInt(String(cfg), 16) & CLOUD_OFF);

/** What "/info" told. A field that a gateway leaves out stays as it is known. */
export async function takeOver(record: GatewayRecord, { sid, server, msv, cfg, rcs }: Reply): Promise<void> {
  if (!isStillStored(record)) return;
  storeInfo(record, {
    ...(sid !== undefined && { sid }),
    ...(msv !== undefined && { firmware: msv }),
    _cloudAccessActive: hasCloudAccess(cfg),
    _rcs: !!optional(asSwitch)(rcs),
  });
  registerSids();
  if (server === undefined || server === record.info.server) return;
  if (await mayNameServer(record.info, server)) storeInfo(record, { server });
}

async function findFirmware(record: GatewayRecord): Promise<FirmwareOffer[]> {
  if (MGateway.getGatewayType(record) !== 'corvane') return findOffers(record);
  const version = await ccVersion(record.info);
  if (typeof version === 'string') return findOffers(record, version);
  MNoty.error(text('errorGettingFw'));
  return findOffers(record);
}

/**
 * A gateway's first token may have to be made, which the second question asks for. The cloud may refuse the first one
 * while the gateway `isNewThere`. False when the last one is refused.
 */
export async function fetchToken(record: GatewayRecord, isNewThere = false): Promise<boolean> {
  const { server, sid, password, at, _cloudAccessActive } = record.info;
  if (!_cloudAccessActive || !server || !sid) return true;
  const cloud = new CloudService(hostOf(server), null, 'user', password || at || '');
  const askFor = (isNew: boolean): Promise<[unknown, string | undefined]> =>
    new Promise((resolve) => cloud.getAccessToken(sid, isNew, (error, token) => resolve([error, token])));
  let [error, token] = await askFor(false);
  if (!token && (!error || isNewThere)) [error, token] = await askFor(true);
  if (!token) return !error;
  storeInfo(record, { _token: token });
  return true;
}

async function refreshAlarm(record: GatewayRecord): Promise<void> {
  if (CFG.defaults.hasAlarm2 && MGateway.hasAlarm2(record)) {
    if (MRemoteHandler.isRemote()) MEvents.trigger(MEvents.ALARM_UPDATE);
    else {
      await prepareAlarm(record);
      bringSounds(record);
    }
  } else if (!MGateway.hasPrimaryCandidates() && MGateway.isKx(record)) {
    new MKxAlarmHandler().createAlarmTaskIfMissing({ gw: record });
  }
}

/** Speakers play the alarm's signals from the gateway that drives them. */
function bringSounds(record: GatewayRecord): void {
  const speakers = SystemData.getDevices((device) => device.info.mod === 'sonos' && isBehind(device, record));
  if (speakers.length) new MAlertSoundsHandler().init(record, () => {});
}

/** A K2+ that has an empty key for its IW radio gets one; one that names none has no such radio. */
async function completeRadioKey(gateway: GatewayObject): Promise<void> {
  const [error, reply] = await ask(gateway, 'getSi');
  if (error || reply.IWK !== '') return;
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const key = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  await ask(gateway, 'SendSc', { type: 'IW', data: `04${key.toUpperCase()}` });
}
