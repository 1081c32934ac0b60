/** What a backup of a gateway holds, and how each part of it is read. */
import { CODES, isMissing, SecureConnection } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { isBehind } from '../../../modules/systemdata/identity';
import { CFG } from '../../core/config';
import {
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../core/gateway';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';
import { presentHashOf } from '../proof';
import { isBackup, isDevice, listedIn, partOf } from './form';

/** The gateway's replies as they came, by the names of the rows below. */
export type Backup = Record<string, Reply | undefined>;

type Answer = [GatewayError | null, Reply?];
type Row = [
  name: string,
  read: (gateway: GatewayObject) => Promise<Answer>,
  applies?: (record: GatewayRecord) => boolean,
];

const TIMEOUT = 60_000;

const from =
  (target: string, params: Params | null = null) =>
  (gateway: GatewayObject): Promise<Answer> =>
    ask(gateway, target, params, { timeout: TIMEOUT });

const hasHomematicIp = (record: GatewayRecord): boolean => !MGateway.isK2(record);

const READS: Row[] = [
  ['info', (gateway) => ask(gateway, '/info')],
  ['getsi', from('GetSI')],
  ['getstates', from('getStates', { config: 1 })],
  ['getall', from('GetAll'), MGateway.isKx],
  ['gettask', readK2PlusTasks, MGateway.isK2Plus],
  ['hmipkey', readHomematicKey, hasHomematicIp],
  ['hmipdevs', from('GetSys', { sys: 'HmIP' }), hasHomematicIp],
  ['gatewaygws', from('/api/gateways')],
  ['gatewaydevices', from('/api/devices')],
  ['gatewayrules', from('/api/rules')],
  ['gatewaygroups', from('/api/groups')],
  ['gatewayactions', from('/api/actions')],
  ['localconfig', from(CFG.defaults.systemConfigFilePath)],
  ['localscenes', from(CFG.defaults.sceneConfigFilePath)],
];

/** Fails with the first part that can't be read: a backup with holes would be found out too late. */
export async function readBackup(record: GatewayRecord): Promise<Backup> {
  const gateway = MGateway.getUXA(record)!;
  const rows = READS.filter(([, , applies]) => applies?.(record) ?? true);
  const members = rows.map(async ([name, read]) => [name, memberOf(name, await read(gateway))] as const);
  const backup = Object.fromEntries(await Promise.all(members));
  if (!isBackup(backup) || lacksHomematicIp(backup) || isBeingRestored(backup, record))
    throw new Error('The gateway has not told everything');
  return backup;
}

/** It tells the states of such devices, and nothing of what they are. */
const lacksHomematicIp = (backup: Backup): boolean =>
  'hmipdevs' in backup &&
  !listedIn(partOf(backup, 'hmipdevs')).length &&
  listedIn(partOf(backup, 'getstates')).some(({ adr }) => String(adr).includes('HmIP'));

const LISTS_OF_DEVICES = ['getstates', 'hmipdevs', 'gatewaydevices'];

/** It lists no device, though it has given ids to some that the app knows: another phone has just emptied it. */
function isBeingRestored(backup: Backup, record: GatewayRecord): boolean {
  const listed = LISTS_OF_DEVICES.flatMap((name) => listedIn(partOf(backup, name)));
  // Remote controls are kept by the primary, whichever gateway has learned them.
  const isFromList = ({ sid, mod, common_type }: DeviceInfo): boolean => !!(sid || mod) && common_type !== 'grp';
  return (
    !listed.some(isDevice) && SystemData.getDevices((one) => isFromList(one.info) && isBehind(one, record)).length > 0
  );
}

const NO_FILE = 'failed to open file';
/** A file or list that the gateway doesn't have. Of a device it may also say that it was "not found". */
export const isNone = (error: GatewayError): boolean =>
  error.message.includes(NO_FILE) || ([CODES.noFile, NO_ANSWER].includes(error.code) && isMissing(error));

/** What isn't there is no failure; the gateway's refusal is kept in its place. */
function memberOf(name: string, [error, reply]: Answer): Reply | undefined {
  // Each gateway has radio addresses.
  const isUnread = name === 'getsi' && !Object.keys(Object(reply)).length;
  if (!error && !isUnread) return reply;
  if (error?.message.includes(NO_FILE)) return { XC_ERR: { code: error.code, msg: error.msg } };
  if (error && isNone(error)) return undefined;
  throw new Error(`Failed to get ${name}`);
}

function readK2PlusTasks(gateway: GatewayObject): Promise<Answer> {
  return new Promise((resolve) =>
    gateway.executeRequestK2Plus({ XC_FNC: 'GetTask', at: gateway._at }, ({ data, error }) =>
      resolve([error ?? null, data]),
    ),
  );
}

/** The key of the Homematic IP devices never travels in the clear. */
async function readHomematicKey(gateway: GatewayObject): Promise<Answer> {
  // This connection doesn't find out by itself who is at the address, nor whether that still has a password.
  const [at] = await Promise.all([presentHashOf(gateway._gateway!.info), ask(gateway, '/info')]);
  const connection = new SecureConnection(gateway._ip);
  if (at) connection.setGatewayPasswordHash(at);
  const data = { XC_FNC: 'GetConfig', sys: 'HmIP' };
  return new Promise((resolve) =>
    connection.doRequest({ path: '/cmd', data }, (error, reply) =>
      resolve(error ? [gatewayError(NO_ANSWER, error.message)] : [null, { XC_SUC: reply }]),
    ),
  );
}
