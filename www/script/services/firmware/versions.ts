/** Which firmware a gateway and its second chip run. */
import { accessHashOf, Gateway } from '../../../modules/gateway';
import { type FirmwarePart, VERSIONS } from '../../../modules/gateway/firmware';
import { type GatewayError, gatewayError, NO_ANSWER } from '../../core/gateway';
import type { GatewayInfo } from '../../core/records';
import { ask } from '../gateway';

type Access = Pick<GatewayInfo, 'ip' | 'password' | 'at'>;

/** The version, or the error of the gateway. */
export type VersionAnswer = string | { error: GatewayError; code: string };

/**
 * Hands failures back as a value: the refusal that ask reports, or NO_ANSWER when the reply holds
 * no version.
 */
async function readVersion(access: Access, part: FirmwarePart): Promise<VersionAnswer> {
  const gateway = new Gateway(access.ip ?? '');
  gateway._at = accessHashOf(access);
  const { name, params, read } = VERSIONS[part];
  const [refused, reply] = await ask(gateway, name, params);
  // A missing version becomes an empty string, which falls through to the error below just as a
  // refusal does; without the `??` it would count as a version called "undefined" or "null".
  const version = refused ? '' : String(read(reply) ?? '');
  const error = refused ?? gatewayError(NO_ANSWER, 'no version');
  return version || { error, code: error.code };
}

export const firmwareVersion = (access: Access): Promise<VersionAnswer> => readVersion(access, 'fw');
export const ccVersion = (access: Access): Promise<VersionAnswer> => readVersion(access, 'fwCC');
