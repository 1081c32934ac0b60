/** The app's own files on a gateway: its role among the gateways, and copies of the configuration and the scenes. */
import { CFG } from '../core/config';
import { type GatewayError, type GatewayObject, NO_ANSWER, type Params, type Reply } from '../core/gateway';
import { ask } from './gateway';

const TIMEOUT = 60_000;
/** For the small file of the role, and for what is asked again. */
const SHORT_TIMEOUT = 6_000;
const MISSING = /failed to open file|not found/;

export const isMissingFile = (error: GatewayError): boolean => error.code === '000101' || MISSING.test(error.message);

export const readGatewayFile = (
  gateway: GatewayObject,
  path: string,
  timeout = TIMEOUT,
): Promise<[GatewayError | null, Reply]> => ask(gateway, path, null, { timeout });

/** Asked twice: what one lost answer leaves unread would be lost with the file's emptying. */
async function readFormer(
  gateway: GatewayObject,
  path: string,
  timeout: number,
): Promise<[GatewayError | null, Reply]> {
  const [error, former] = await readGatewayFile(gateway, path, timeout);
  return error && !isMissingFile(error) ? readGatewayFile(gateway, path, SHORT_TIMEOUT) : [error, former];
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
  if (unread?.code === NO_ANSWER && uncleared?.code === NO_ANSWER) return [uncleared, {}];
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

export async function readRole(gateway: GatewayObject): Promise<[GatewayError | null, RoleFile]> {
  const [error, role] = await readGatewayFile(gateway, CFG.defaults.gatewayConfigFilePath, SHORT_TIMEOUT);
  return error && !isMissingFile(error) ? [error, {}] : [null, error ? {} : role];
}
export const writeRole = (gateway: GatewayObject, role: RoleFile): Promise<[GatewayError | null, Reply]> =>
  writeGatewayFile(gateway, CFG.defaults.gatewayConfigFilePath, role, SHORT_TIMEOUT);
