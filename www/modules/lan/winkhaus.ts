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
  if (reply.status !== 200) throw new LockRefusal();
  const answer = asJson(reply.text);
  if (!isRecord(answer)) throw new OddAnswer('no record');
  if (answer.XC_SUC !== undefined) return read(answer.XC_SUC);
  throw new LockRefusal(isRecord(answer.XC_ERR) ? optional(asWord)(answer.XC_ERR.text) : undefined);
}
