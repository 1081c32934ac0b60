/** Winkhaus door locks: where they are, and what they tell who has their password. The home gateway does the rest. */
import { BASE64 } from '../../script/core/base64';
import { asJson, asWord, isRecord, OddAnswer, optional, type Reader } from '../../script/core/readers';
import { request } from '../../script/core/web';
import { discovery, type FoundBy } from './discovery';

/** "WH_01" or "WH_02" in the id tells the model. */
export const discoverWithTimeout = discovery('winkhaus', { id: asWord });
export type FoundLock = FoundBy<typeof discoverWithTimeout>;

const TIMEOUT = 12_000;

/** A lock that answers but doesn't agree; the reason is its own word for it. */
export class LockRefusal extends Error {
  constructor(readonly reason?: string) {
    super(reason ?? 'refused');
  }
}

export async function askLock<T>(
  address: string,
  path: string,
  read: Reader<T>,
  user: string,
  password: string,
): Promise<T> {
  const reply = await request({
    url: `https://${address}${path}`,
    method: 'GET',
    headers: {
      'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8',
      Authorization: `Basic ${BASE64.encode(`${user}:${password}`)}`,
    },
    timeout: TIMEOUT,
  });
  const isFine = reply.status === 200;
  const answer = isFine ? asJson(reply.text) : optional(asJson)(reply.text);
  if (isFine && !isRecord(answer)) throw new OddAnswer('no record');
  const { XC_SUC: content, XC_ERR: refused } = Object(answer);
  if (isFine && content !== undefined) return read(content);
  throw new LockRefusal(optional(asWord)(Object(refused).text));
}
