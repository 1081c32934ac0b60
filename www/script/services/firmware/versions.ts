/** Which firmware a gateway and its second chip run. */
import { accessHashOf, Gateway } from '../../../modules/gateway';
import { type GatewayError, gatewayError, NO_ANSWER, type Reply } from '../../core/gateway';
import type { GatewayInfo } from '../../core/records';
import { ask } from '../gateway';

type Access = Pick<GatewayInfo, 'ip' | 'password' | 'at'>;

/** The version, or the error of the gateway. */
export type VersionAnswer = string | { error: GatewayError; code: string };

export const CC_VERSION_LENGTH = 8;

async function readVersion(
  access: Access,
  name: string,
  params: { sys: string } | null,
  versionIn: (reply: Reply) => unknown,
): Promise<VersionAnswer> {
  const gateway = new Gateway(access.ip ?? '');
  gateway._at = accessHashOf(access);
  const [refused, reply] = await ask(gateway, name, params);
  const version = refused ? '' : String(versionIn(reply) ?? '');
  const error = refused ?? gatewayError(NO_ANSWER, 'no version');
  return version || { error, code: error.code };
}

export const firmwareVersion = (access: Access): Promise<VersionAnswer> =>
  readVersion(access, 'GetSI', null, ({ FWV }) => FWV);

export const ccVersion = (access: Access): Promise<VersionAnswer> =>
  readVersion(access, 'GetSys', { sys: 'CM' }, (reply) =>
    reply.not_configurable?.firmware?.slice(0, CC_VERSION_LENGTH),
  );
