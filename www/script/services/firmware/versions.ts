/** Which firmware a gateway and its second chip run. */
import { Gateway } from '../../../modules/gateway';
import { type GatewayError, gatewayError, NO_ANSWER, type Reply } from '../../core/gateway';
import { ask } from '../gateway';

/** The version, or the error of the gateway. */
export type VersionAnswer = string | { error: GatewayError; code: string };

export const CC_VERSION_LENGTH = 8;

async function readVersion(
  ip: string,
  password: string | undefined,
  name: string,
  params: { sys: string } | null,
  versionIn: (reply: Reply) => unknown,
): Promise<VersionAnswer> {
  const gateway = new Gateway(ip);
  if (password) gateway.password = password;
  const [refused, reply] = await ask(gateway, name, params);
  const version = refused ? '' : String(versionIn(reply) ?? '');
  const error = refused ?? gatewayError(NO_ANSWER, 'no version');
  return version || { error, code: error.code };
}

export const firmwareVersion = (ip: string, password?: string): Promise<VersionAnswer> =>
  readVersion(ip, password, 'GetSI', null, ({ FWV }) => FWV);

export const ccVersion = (ip: string, password?: string): Promise<VersionAnswer> =>
  readVersion(ip, password, 'GetSys', { sys: 'CM' }, (reply) =>
    reply.not_configurable?.firmware?.slice(0, CC_VERSION_LENGTH),
  );
