/** The access hash of a gateway password. To the gateway it is as good as the password, so it is kept as secret. */
import { md5 } from 'js-md5';

export function accessHash(password: string): string {
  return md5(password).toUpperCase();
}
