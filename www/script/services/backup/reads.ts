/** What a backup of a gateway holds, and how each part of it is read. */
import { SecureConnection } from '../../../modules/gateway';
import { CFG } from '../../core/config';
import {
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { ask, MGateway } from '../gateway';
import { isMissingFile } from '../gateway-files';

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
  ['info', from('/info')],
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
  return Object.fromEntries(await Promise.all(members));
}

/** A file or list that the gateway doesn't have is no failure; its refusal is kept in its place. */
function memberOf(name: string, [error, reply]: Answer): Reply | undefined {
  if (!error) return reply;
  if (isMissingFile(error)) return { XC_ERR: { code: error.code, msg: error.msg } };
  if (/\b404$/.test(error.message)) return undefined;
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
function readHomematicKey(gateway: GatewayObject): Promise<Answer> {
  const connection = new SecureConnection(gateway._ip);
  if (gateway._at) connection.setGatewayPasswordHash(gateway._at);
  const data = { XC_FNC: 'GetConfig', sys: 'HmIP' };
  return new Promise((resolve) =>
    connection.doRequest({ path: '/cmd', data }, (error, reply) =>
      resolve(error ? [gatewayError(NO_ANSWER, error.message)] : [null, { XC_SUC: reply }]),
    ),
  );
}
