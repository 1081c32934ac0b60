/** The app's own files on a gateway: its role among the gateways, and copies of the configuration and the scenes. */
import { isMissing } from '../../modules/gateway';
import { pause } from '../core/async';
import { CFG } from '../core/config';
import type { GatewayError, GatewayObject, Params, Reply } from '../core/gateway';
import { ask, isLockedCode } from './gateway';

const TIMEOUT = 60_000;
/** For the small file of the role. */
const SHORT_TIMEOUT = 6_000;

export const readGatewayFile = (
  gateway: GatewayObject,
  path: string,
  timeout = TIMEOUT,
): Promise<[GatewayError | null, Reply]> => ask(gateway, path, null, { timeout });

/**
 * Gateways want a file emptied before it is written anew; whether that worked, the second answer tells. A file that
 * doesn't take its new content gets back what it held: one that can't be read is left alone.
 */
export async function writeGatewayFile(
  gateway: GatewayObject,
  path: string,
  content: unknown,
  timeout = TIMEOUT,
): Promise<[GatewayError | null, Reply]> {
  const write = (data: unknown): Promise<[GatewayError | null, Reply]> =>
    ask(gateway, path, data as Params, { method: 'POST', timeout });
  const [unread, former] = await readGatewayFile(gateway, path, timeout);
  if (unread && !isMissing(unread)) return [unread, {}];
  const [uncleared] = await write(null);
  if (isLockedCode(uncleared?.code)) return [uncleared, {}];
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

/** Another phone may just have emptied the file to write it anew. */
const REWRITING = 2_000;

/** Whoever finds no role may give one: a file without content is read again before that counts. */
export async function loadGatewayConfig(gateway: GatewayObject): Promise<[GatewayError | null, RoleFile]> {
  const read = () => readGatewayFile(gateway, CFG.defaults.gatewayConfigFilePath, SHORT_TIMEOUT);
  let [error, role] = await read();
  if (!error && !Object.keys(role).length) {
    await pause(REWRITING);
    [error, role] = await read();
  }
  return [error && !isMissing(error) ? error : null, error ? {} : role];
}

/** Whether the gateway was emptied, as by a factory reset or a restore. */
export async function lacksRole(gateway: GatewayObject): Promise<boolean> {
  const [error, { type }] = await loadGatewayConfig(gateway);
  return !error && !type;
}
export const saveGatewayConfig = (gateway: GatewayObject, role: RoleFile): Promise<[GatewayError | null, Reply]> =>
  writeGatewayFile(gateway, CFG.defaults.gatewayConfigFilePath, role, SHORT_TIMEOUT);
