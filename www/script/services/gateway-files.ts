/** The app's own files on a gateway: its role among the gateways, and copies of the configuration and the scenes. */
import { isMissing } from '../../modules/gateway';
import { pause } from '../core/async';
import { CFG } from '../core/config';
import { type GatewayError, type GatewayObject, NO_ANSWER, type Params, type Reply } from '../core/gateway';
import { ask, isLockedCode } from './gateway';

const TIMEOUT = 60_000;
/** For the small file of the role, and for what is asked again. */
const SHORT_TIMEOUT = 6_000;

export const readGatewayFile = (
  gateway: GatewayObject,
  path: string,
  timeout = TIMEOUT,
): Promise<[GatewayError | null, Reply]> => ask(gateway, path, null, { timeout });

/** What the file holds, to be written back if need be. Asked twice: after one lost answer that could not be done. */
async function readFormer(
  gateway: GatewayObject,
  path: string,
  timeout: number,
): Promise<[GatewayError | null, Reply]> {
  const [error, former] = await readGatewayFile(gateway, path, timeout);
  return error && !isMissing(error) ? readGatewayFile(gateway, path, SHORT_TIMEOUT) : [error, former];
}

/**
 * Gateways want a file emptied before it is written anew; whether that worked, the second answer tells. A file that
 * doesn't take its new content gets back what it held.
 */
export async function writeGatewayFile(
  gateway: GatewayObject,
  path: string,
  content: unknown,
  timeout = TIMEOUT,
): Promise<[GatewayError | null, Reply]> {
  const write = (data: unknown): Promise<[GatewayError | null, Reply]> =>
    ask(gateway, path, data as Params, { method: 'POST', timeout });
  const [unread, former] = await readFormer(gateway, path, timeout);
  const [uncleared] = await write(null);
  const isAway = unread?.code === NO_ANSWER && uncleared?.code === NO_ANSWER;
  if (uncleared && (isAway || isLockedCode(uncleared.code))) return [uncleared, {}];
  const first = await write(content);
  if (!first[0]) return first;
  const second = await write(content);
  if (second[0] && !unread) await write(former);
  return second;
}

/** The file that says whether a gateway is "primary" or "secondary"; a gateway without the file has no role. */
export interface RoleFile {
  type?: 'primary' | 'secondary';
  [field: string]: unknown;
}

/** No role at all for a file that is empty or can't be read. */
const readRoleOnce = (gateway: GatewayObject): Promise<[GatewayError | null, RoleFile?]> =>
  new Promise((resolve) => {
    const options = { timeout: SHORT_TIMEOUT };
    gateway._executeRequest(CFG.defaults.gatewayConfigFilePath, null, options, (...answer) =>
      resolve([answer[0], answer[1]]),
    );
  });

/** Another phone may just have emptied the file to write it anew. */
const REWRITING = 2_000;

/** Whoever finds no role may give one: a file without content is read again before that counts. */
export async function readRole(gateway: GatewayObject): Promise<[GatewayError | null, RoleFile]> {
  let [error, role] = await readRoleOnce(gateway);
  if (!error && !role) {
    await pause(REWRITING);
    [error, role] = await readRoleOnce(gateway);
  }
  return [error && !isMissing(error) ? error : null, error ? {} : (role ?? {})];
}

/** Whether the gateway was emptied, as by a factory reset or a restore. */
export async function lacksRole(gateway: GatewayObject): Promise<boolean> {
  const isWithout = async (): Promise<boolean> => {
    const [error, role] = await readRoleOnce(gateway);
    return error ? isMissing(error) : !role?.type;
  };
  if (!(await isWithout())) return false;
  await pause(REWRITING);
  return isWithout();
}
export const writeRole = (gateway: GatewayObject, role: RoleFile): Promise<[GatewayError | null, Reply]> =>
  writeGatewayFile(gateway, CFG.defaults.gatewayConfigFilePath, role, SHORT_TIMEOUT);
