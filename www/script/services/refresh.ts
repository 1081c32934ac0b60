/** Brings one stored gateway up to date: address, id, cloud access, firmware offers, access token and alarm. */
import { CloudService } from '../../modules/cloudservice';
import { CODES, gatewayFor } from '../../modules/gateway';
import type { FoundGateway } from '../../modules/gateway/wire';
import { SystemData } from '../../modules/systemdata';
import { CFG } from '../core/config';
import { type GatewayObject, NO_ANSWER, type Reply } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';
import { prepareAlarm } from './alarm';
import { MKxAlarmHandler } from './alarm/older';
import { type FirmwareOffer, findOffers } from './firmware/offers';
import { ccVersion } from './firmware/versions';
import { ask, isBehind, MGateway, sameMac, uxaGateways } from './gateway';
import { isStillStored, registerAgain } from './primaries';
import { MAlertSoundsHandler } from './small/sounds';

/** The flag in a gateway's configuration that switches its cloud access off. */
const CLOUD_OFF = 0x40;
/** For the question whether a gateway is still at its address. */
const PROBE_TIME = 5_000;

export async function refreshGateway(
  record: GatewayRecord,
  found: FoundGateway[],
  offered: (offers: FirmwareOffer[]) => void,
): Promise<void> {
  const { IP = record.info.ip! } = found.find(({ MAC }) => sameMac(MAC, record.info.mac)) ?? {};
  if (IP !== record.info.ip && !(await isStillThere(record, found))) moveTo(record, IP);
  const gateway = MGateway.getUXA(record)!;
  const [error, reply] = await ask(gateway, '/info');
  if (error?.code === CODES.password) MNoty.warning(text('gatewayPwProtected2'));
  if (error || !isStillStored(record)) return;
  takeOver(record, reply);
  // The update service may be slow or out of reach: nothing else waits for it.
  void findFirmware(record).then(offered, () => {});
  if (MGateway.isK2Plus(record)) void completeRadioKey(gateway);
  await fetchToken(record);
  await refreshAlarm(record);
}

/**
 * Anyone in the network can answer a search in a gateway's name, and would be sent its access hash: an address where the
 * gateway still answers is kept. One that refuses tells nothing of itself; it is the same unless the search has found
 * another gateway there, as after a change of the router.
 */
async function isStillThere({ info }: GatewayRecord, found: FoundGateway[]): Promise<boolean> {
  if (!info.ip) return false;
  const [error, { mac }] = await ask(gatewayFor(info), '/info', null, { timeout: PROBE_TIME });
  if (error?.code === NO_ANSWER) return false;
  if (!error && mac) return sameMac(mac, info.mac);
  const others = uxaGateways().filter((known) => !sameMac(known.info.mac, info.mac));
  const isOther = ({ MAC }: FoundGateway): boolean => others.some((known) => sameMac(known.info.mac, MAC));
  return !found.some((entry) => entry.IP === info.ip && isOther(entry));
}

/** For an address that a search has found. */
export function moveTo(record: GatewayRecord, ip: string): void {
  if (!isStillStored(record)) return;
  Object.assign(record.info, { ip, _foundIp: ip });
  SystemData.saveGateway(record);
  void registerAgain(record);
}

/** `cfg` is a hexadecimal text; a gateway that tells none has cloud access. */
export const hasCloudAccess = (cfg: unknown): boolean => !(Number.parseInt(String(cfg), 16) & CLOUD_OFF);

/** What "/info" told. A field that a gateway leaves out stays as it is known. */
export function takeOver(record: GatewayRecord, { sid, server, msv, cfg, rcs = false }: Reply): void {
  const { info } = record;
  if (!isStillStored(record)) return;
  if (sid !== undefined) info.sid = sid;
  if (msv !== undefined) info.firmware = msv;
  Object.assign(info, { _cloudAccessActive: hasCloudAccess(cfg), _rcs: rcs });
  if (server !== undefined && (info.ip !== info._foundIp || isKnownServer(server))) info.server = server;
  SystemData.saveGateway(record);
}

/** The gateway's login goes to its server: who was only found by a search can't name a new one. */
function isKnownServer(server: unknown): boolean {
  const known = [CFG.links.cloudAccessServer, ...uxaGateways().map(({ info }) => info.server)];
  return SERVER.test(String(server)) && known.some((name) => !!name && hostOf(name) === hostOf(server));
}
/** Anything more, such as a "@", would lead to another host. */
const SERVER = /^[\w.-]+(:\d+)?$/;
const hostOf = (server: unknown): string => String(server).split(':')[0]!.toLowerCase();

async function findFirmware(record: GatewayRecord): Promise<FirmwareOffer[]> {
  if (MGateway.getGatewayType(record) !== 'corvane') return findOffers(record);
  const version = await ccVersion(record.info);
  if (typeof version === 'string') return findOffers(record, version);
  MNoty.error(text('errorGettingFw'));
  return findOffers(record);
}

/** A gateway's first token may have to be made, which the second question asks for. False when it is refused. */
export async function fetchToken(record: GatewayRecord): Promise<boolean> {
  const { server, sid, password, at, _cloudAccessActive } = record.info;
  if (!_cloudAccessActive || !server || !sid) return true;
  const cloud = new CloudService(hostOf(server), null, 'user', password || at || '');
  const askFor = (isNew: boolean): Promise<[unknown, string | undefined]> =>
    new Promise((resolve) => cloud.getAccessToken(sid, isNew, (error, token) => resolve([error, token])));
  let [error, token] = await askFor(false);
  if (!error && !token) [error, token] = await askFor(true);
  if (!token || !isStillStored(record)) return !error;
  record.info._token = token;
  SystemData.saveGateway(record);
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
