/** Messages that the account service sends for the rules of a gateway, by mail or push. */
import type { Home } from '../home';
import { GATEWAYS } from '../household';
import { remembered } from '../memory';
import { json, reply, type WebHandler, type WebRequest } from '../web';
import type { Services } from './state';

interface Message {
  name: string;
  message: string;
  mail: string;
  snsType: string;
  [field: string]: unknown;
}
const SUCCESS = '{XC_SUC}';
const told = (text: string) => reply(text, 'text/plain');

/**
 * By gateway id, the request's SID, and within it by message id, its AID.
 */
type Kept = Map<string, Map<string, Message>>;

const doorbell = { name: 'Somebody rings', message: 'Ding dong', mail: 'home@example.com', snsType: 'EMAIL' };
/**
 * A function, so that each call builds maps of its own and no two homes share what setMessage
 * writes into them.
 */
const first = (): Kept => new Map([[GATEWAYS.home.sid, new Map([['0100', doorbell]])]]);

export function messages(home: Home, services: Services): Record<string, WebHandler> {
  const answers: Record<
    string,
    (own: Map<string, Message>, id: string, request: WebRequest) => ReturnType<WebHandler>
  > = {
    listMessage: (own, _id, { query }) =>
      json([...own].map(([aid, { name, snsType }]) => ({ aid, sid: query.get('SID'), name, snsType }))),
    // An id without a message is still answered with success, just with nothing behind the marker.
    getMessage: (own, id) => told(SUCCESS + (own.has(id) ? JSON.stringify(own.get(id)) : '')),
    setMessage(own, id, { query, body }) {
      // The address comes in as "email" but is kept as "mail", and the kind of sending comes from
      // the query, so it replaces any snsType within the data.
      const { email, ...message } = JSON.parse(new URLSearchParams(body).get('data') ?? '{}');
      own.set(id, { ...message, mail: email, snsType: query.get('sns') });
      return told(SUCCESS);
    },
    deleteMessage(own, id) {
      own.delete(id);
      return told(SUCCESS);
    },
  };
  const answer: WebHandler = (request) => {
    const { query } = request;
    const sid = query.get('SID') ?? '';
    const kept = remembered(home, 'messages', first);
    const own = kept.get(sid) ?? new Map<string, Message>();
    // A gateway that is new here gets its empty map stored at once; otherwise setMessage would
    // write into a map that the next request can't find.
    kept.set(sid, own);
    const run = answers[query.get('XC_FNC') ?? ''];
    // An unknown function is refused in the same way as a missing or wrong login.
    if (!run || !services.accountOf(request)) return reply('access denied', 'text/plain', 401);
    return run(own, query.get('AID') ?? '', request);
  };
  return { 'GET /ux2/m.php': answer, 'POST /ux2/m.php': answer };
}
