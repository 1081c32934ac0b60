/** Winkhaus door locks: where they are, and what they tell who has their password. The home gateway does the rest. */
import { BASE64 } from '../../script/core/base64';
import { request } from '../../script/core/web';
import { discovery, type Found } from './discovery';

/** "WH_01" or "WH_02" in the id tells the model. */
export type FoundLock = Found & { id: string };
export const discoverWithTimeout = discovery<FoundLock>('winkhaus');

const TIMEOUT = 12_000;

/** A lock that answers but doesn't agree; the reason is its own word for it. */
export class LockRefusal extends Error {
  constructor(readonly reason?: string) {
    super(reason ?? 'refused');
  }
}

export async function askLock<T>(address: string, path: string, user: string, password: string): Promise<T> {
  const reply = await request({
    url: `https://${address}${path}`,
    method: 'GET',
    headers: {
      'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8',
      Authorization: `Basic ${BASE64.encode(`${user}:${password}`)}`,
    },
    timeout: TIMEOUT,
  });
  if (reply.status !== 200) throw new LockRefusal();
  const answer = JSON.parse(reply.text);
  if (answer?.XC_SUC === undefined) throw new LockRefusal(answer?.XC_ERR?.text);
  return answer.XC_SUC as T;
}
