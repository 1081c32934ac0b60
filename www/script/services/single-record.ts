/**
 * One record by itself. A gateway that restarts, or is just being restored by another phone, may list half of what it has:
 * what seems to be missing counts as missing once the gateway has said so.
 */
import { CODES, isMissing } from '../../modules/gateway';
import { recordPath } from '../../modules/gateway/wire';
import {
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../core/gateway';
import { ask, isLockedCode } from './gateway';

/** Null for one that the gateway doesn't have; an error when it hasn't told. */
export async function readSingle(
  gateway: GatewayObject,
  target: string,
  params: Params | null = null,
): Promise<[GatewayError] | [null, Reply | null]> {
  const [error, record] = await ask(gateway, target, params);
  if (!error) return told(record);
  if (isMissing(error)) return [null, null];
  const isUntold = error.code === NO_ANSWER || error.code === CODES.password || isLockedCode(error.code);
  return isUntold || (await isRecovering(gateway)) ? [error] : [null, null];
}

/** In recovery mode a gateway refuses whatever it is asked. */
const isRecovering = async (gateway: GatewayObject): Promise<boolean> =>
  String((await ask(gateway, '/info'))[1].mode) === '0';

/** Some say in their answer that there is none. */
function told(record: Reply): [GatewayError] | [null, Reply | null] {
  if (Object.values(record).every((part) => part === null)) return [null, null];
  const reason = record.error;
  if (typeof reason !== 'string') return [null, record];
  return isMissing({ code: CODES.invalid, message: reason }) ? [null, null] : [gatewayError(NO_ANSWER, reason)];
}

export async function lacks(
  gateway: GatewayObject,
  kind: Parameters<typeof recordPath>[0],
  id: string | number,
): Promise<boolean> {
  const [error, record] = await readSingle(gateway, recordPath(kind, id));
  return !error && !record;
}
