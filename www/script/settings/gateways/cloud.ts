/** The way to a gateway through the maker's cloud: the gateway is registered there, and opens and closes it. */
import { accessHashOf, CODES, UXAGatewayAdmin } from '../../../modules/gateway';
import { pause } from '../../core/async';
import { type GatewayError, type Reply, unlessDone } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { registerSids } from '../../services/account';
import { cloudServerOf } from '../../services/cloud-server';
import { ask } from '../../services/gateway';
import { fetchToken, hasCloudAccess, takeOver } from '../../services/refresh';
import { storeInfo } from '../../services/stored-gateways';
import type { TextKey } from '../../texts/keys';
import { gatewayOf, noticeFor } from './screen';

const { K2 } = UXAGatewayAdmin;
const PORT = 80;
/** The cloud takes a moment until it knows a gateway, and its access. */
const AFTER_REGISTRATION = 5_000;
const BEFORE_TOKEN = 2_000;

interface CloudState {
  isOn: boolean;
  notice?: TextKey;
  /** The cloud lets nobody through to a gateway without a password. */
  needsPassword?: boolean;
}
const failed = (notice: TextKey): CloudState => ({ isOn: false, notice });

export async function openCloud(record: GatewayRecord): Promise<CloudState> {
  const hasPassword = await isProtected(record);
  if (hasPassword === null) return failed('errorgettingsysteminfo');
  if (!hasPassword) return { isOn: false, needsPassword: true };
  const [unknown, about] = await ask(gatewayOf(record), '/info');
  if (unknown) return failed('errorConfiguringCloudAccess');
  if (!about.sid) return register(record, await serverOf(record));
  // It stays where it is registered, whatever server new ones get.
  await takeOver(record, about);
  return activate(record, record.info.server || (await serverOf(record)));
}
const serverOf = async ({ info }: GatewayRecord): Promise<string> => `${await cloudServerOf(info.hwv)}:${PORT}`;

export async function closeCloud(record: GatewayRecord): Promise<CloudState> {
  const error = await switchCloud(record, false);
  if (error) return { isOn: true, notice: noticeFor(error, 'error_general') };
  storeInfo(record, { _cloudAccessActive: false });
  return { isOn: false };
}

/** Asks the gateway by way of the cloud. Who got through may also let the cloud switch tasks and the alarm. */
export async function testCloud(record: GatewayRecord): Promise<boolean> {
  const gateway = gatewayOf(record);
  gateway.setCloudAccess(true);
  const [error] = await ask(gateway, '/info');
  return !error;
}
export async function letCloudSwitch(record: GatewayRecord): Promise<void> {
  const [error] = await ask(gatewayOf(record), '/config', { rcs: 1 });
  if (!error) storeInfo(record, { _rcs: true });
}

/** Only a gateway that tells about itself without a password has none. Null when it doesn't answer. */
async function isProtected({ info }: GatewayRecord): Promise<boolean | null> {
  const answer = await new Promise<Reply | undefined>((resolve) => K2.getGatewayInfos(info.ip ?? '', null, resolve));
  if (answer?.data) return false;
  return answer?.error?.code === CODES.password || null;
}

async function switchCloud(record: GatewayRecord, isOn: boolean): Promise<GatewayError | null> {
  const [error] = await answerOf((done) => K2.activateCloudAccess(gatewayOf(record), isOn, done));
  return unlessDone(error, () => says(record, ({ cfg }) => cfg !== undefined && hasCloudAccess(cfg) === isOn));
}
/** What the gateway says of itself, when it does. */
const says = async (record: GatewayRecord, isDone: (about: Reply) => boolean): Promise<boolean> => {
  const [silent, about] = await ask(gatewayOf(record), '/info');
  return !silent && isDone(about);
};

async function activate(record: GatewayRecord, server: string): Promise<CloudState> {
  const error = await switchCloud(record, true);
  if (error) return failed(noticeFor(error, 'errorActivatingCloudAccess'));
  storeInfo(record, { server, _cloudAccessActive: true });
  return withToken(record, BEFORE_TOKEN);
}

/** Without it no outside cloud can start a rule. Who leaves the page meanwhile gets it all the same. */
async function withToken(record: GatewayRecord, wait: number): Promise<CloudState> {
  registerSids();
  await pause(wait);
  const isRefused = !(await fetchToken(record, true));
  return isRefused ? { isOn: true, notice: 'errorGettingCloudServicesToken' } : { isOn: true };
}

/** The record is changed only once the last step has succeeded: half a registration would look like a whole one. */
async function register(record: GatewayRecord, server: string): Promise<CloudState> {
  const [unread, own] = await answerOf((done) => K2.requestPublicKey(gatewayOf(record), done));
  if (unread || !own?.key) return failed('errorConfiguringCloudAccess');
  // Other gateways, which are asked meanwhile, may have another server.
  K2.setCloudServer(server);
  K2.setCloudServerUrl(`https://${server}`);
  const [refused, place] = await answerOf((done) => K2.registerAtCloudServer(own.key, done));
  if (refused || !place?.sid || !place.pk) return failed('errorConfiguringCloudAccess');
  const { sid, pk } = place;
  const [cserver] = server.split(':');
  const settings = { cloud: 1, cserver, cport: PORT, at: accessHashOf(record.info), sid, ckey: pk };
  const [refusal] = await answerOf((done) => K2.setConfig(gatewayOf(record), settings, done));
  const error = await unlessDone(refusal, () => says(record, (about) => about.sid === sid));
  if (error) return failed(noticeFor(error, 'errorConfiguringCloudAccess'));
  storeInfo(record, { server, sid, _cloudAccessActive: true });
  return withToken(record, AFTER_REGISTRATION);
}

type Answered<R> = (done: (error: GatewayError | null, reply?: R) => void) => void;
const answerOf = <R = Reply>(call: Answered<R>): Promise<[GatewayError | null, R | undefined]> =>
  new Promise((resolve) => call((error, reply) => resolve([error, reply])));
