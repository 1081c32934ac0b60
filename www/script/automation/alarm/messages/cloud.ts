/** Messages that the account service keeps for a gateway, and sends when it asks for them. */
import { CFG } from '../../../core/config';
import { type Operation, send } from '../../../core/operations';
import type { GatewayRecord } from '../../../core/records';
import { MAccountHandler } from '../../../services/account';
import type { Message, MessageStore } from './messages';
import { readReceivers } from './receivers';

const SUCCESS = '{XC_SUC}';
/** Smaller ids belong to messages of the service's own. */
const OWN = 0xff;
const numberOf = (aid: string): number => Number.parseInt(aid, 16);

interface Summary {
  aid: string;
  name: string;
  snsType?: string;
}

export function cloudMessages({ info }: GatewayRecord): MessageStore {
  const request = (name: string, query: object = {}, operation: Partial<Operation> = {}): Promise<unknown> =>
    send(
      CFG.links.webservice,
      { path: 'ux2/m.php', query: { XC_FNC: name, SID: info.sid, ...query }, ...operation },
      new MAccountHandler().getAuth(),
    );
  const list = async (): Promise<Summary[]> => {
    const found = await request('listMessage', {}, { reply: 'json' });
    if (!Array.isArray(found)) throw new Error('no messages');
    return found.filter(({ aid }) => numberOf(aid) > OWN);
  };
  /** Another phone may have made one since the list was shown. */
  const nextId = async (): Promise<string> => {
    const highest = Math.max(OWN, ...(await list()).map(({ aid }) => numberOf(aid)));
    return (highest + 1).toString(16).padStart(4, '0');
  };

  return {
    list: async () =>
      (await list()).map(({ aid, name, snsType }) => ({
        id: aid,
        name,
        kind: String(snsType).toUpperCase() === 'EMAIL' ? 'EMAIL' : 'PUSH',
      })),
    async read({ id, kind }) {
      const answer = String(await request('getMessage', { AID: id }, { reply: 'text' }));
      if (!answer.startsWith(SUCCESS)) throw new Error('no message');
      const { name, message, mail, snsType: _type, ...rest } = JSON.parse(answer.slice(SUCCESS.length));
      return { id, kind, name: name ?? '', message: message ?? '', recipient: mail ?? '', rest };
    },
    receivers: () => readReceivers('endpoint'),
    async save({ id, kind, name, message, recipient, rest }: Message) {
      const data = { ...rest, message, name, app: CFG.defaults.vendorName, email: recipient };
      const query = { AID: id ?? (await nextId()), sns: kind };
      const answer = await request('setMessage', query, { form: { data: JSON.stringify(data) }, reply: 'text' });
      if (answer !== SUCCESS) throw new Error('not saved');
    },
    async remove(id) {
      await request('deleteMessage', { AID: id }, { reply: 'text' });
    },
  };
}
