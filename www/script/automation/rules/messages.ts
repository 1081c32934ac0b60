/** Messages that the account service sends by mail or push, as rules name them. */
import { CFG } from '../../core/config';
import { type Operation, send } from '../../core/operations';
import type { GatewayRecord } from '../../core/records';
import { MAccountHandler } from '../../services/account';

export interface Message {
  /** Hexadecimal. */
  aid: string;
  name: string;
}

const request = (
  name: string,
  { info }: GatewayRecord,
  { query, ...operation }: Partial<Operation> = {},
): Promise<unknown> =>
  send(
    CFG.links.webservice,
    { path: 'ux2/m.php', query: { XC_FNC: name, SID: info.sid, ...query }, ...operation },
    new MAccountHandler().getAuth(),
  );

/** Smaller ids belong to messages of the service's own. */
const OWN = 0xff;

/** Fails without an answer. */
export async function messagesOf(gateway: GatewayRecord): Promise<Message[]> {
  const found = await request('listMessage', gateway, { reply: 'json' });
  if (!Array.isArray(found)) throw new Error('no messages');
  return found.filter(({ aid }) => Number.parseInt(aid, 16) > OWN);
}

const SUCCESS = '{XC_SUC}';

/** Null when the service has no such message any more. */
export async function nameOfMessage(gateway: GatewayRecord, aid: string): Promise<string | null> {
  const answer = String(await request('getMessage', gateway, { query: { AID: aid }, reply: 'text' }));
  if (answer === SUCCESS) return null;
  if (!answer.startsWith(SUCCESS)) throw new Error('no message');
  const { name } = JSON.parse(answer.slice(SUCCESS.length)) as Partial<Message>;
  if (!name) throw new Error('a message without a name');
  return name;
}
