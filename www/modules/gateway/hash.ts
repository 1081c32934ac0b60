/** The access hash of a gateway password. To the gateway it is as good as the password, so it is kept as secret. */
import { md5 } from 'js-md5';
import type { GatewayInfo } from '../../script/core/records';

export function accessHash(password: string): string {
  return md5(password).toUpperCase();
}

/** Of a gateway record: a stored hash wins over the password. */
export const accessHashOf = ({ at, password }: Pick<GatewayInfo, 'at' | 'password'>): string | undefined =>
  at || (password ? accessHash(password) : undefined);
