/** Trying another password or address on a gateway before anything of it is stored. */
import { CODES } from '../../../modules/gateway';
import { accessHash } from '../../../modules/gateway/hash';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { ask } from '../../services/gateway';
import { gatewayOf } from './screen';

/** A stored access hash would win over a new password, so it changes with it. */
export const withPassword = ({ at }: GatewayInfo, password: string): Partial<GatewayInfo> => ({
  password,
  ...(at && { at: accessHash(password) }),
});

export type Access = 'open' | 'refused' | 'silent';

export async function tryAccess(record: GatewayRecord, change: Partial<GatewayInfo>): Promise<Access> {
  const copy = { ...record, info: { ...record.info, ...change } };
  const [error] = await ask(gatewayOf(copy), '/info');
  if (!error) return 'open';
  return error.code === CODES.password ? 'refused' : 'silent';
}
