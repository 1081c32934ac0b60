/** Messages that the account service keeps for a gateway, and sends when it asks for them. */
import { CFG } from '../../../core/config';
import type { GatewayRecord } from '../../../core/records';
import { askService, messageBy, messagesOf, numberOf, OWN, SUCCESS } from '../../model/messages';
import type { Message, MessageStore } from './messages';
import { readReceivers } from './receivers';

export function cloudMessages(gateway: GatewayRecord): MessageStore {
  /** Another phone may have made one since the list was shown. */
  const nextId = async (): Promise<string> => {
    const highest = Math.max(OWN, ...(await messagesOf(gateway)).map(({ aid }) => numberOf(aid)));
    return (highest + 1).toString(16).padStart(4, '0');
  };

  return {
    list: async () =>
      (await messagesOf(gateway)).map(({ aid, name, snsType }) => ({
        id: aid,
        name,
        kind: String(snsType).toUpperCase() === 'EMAIL' ? 'EMAIL' : 'PUSH',
      })),
    async read({ id, kind }) {
      const found = await messageBy(gateway, id);
      if (!found) throw new Error('no message');
      const { name, message, mail, snsType: _type, ...rest } = found as Record<string, string>;
      return { id, kind, name: name ?? '', message: message ?? '', recipient: mail ?? '', rest };
    },
    receivers: () => readReceivers('endpoint'),
    async save({ id, kind, name, message, recipient, rest }: Message) {
      const data = { ...rest, message, name, app: CFG.defaults.vendorName, email: recipient };
      const query = { AID: id ?? (await nextId()), sns: kind };
      const answer = await askService('setMessage', gateway, {
        query,
        form: { data: JSON.stringify(data) },
        reply: 'text',
      });
      if (answer !== SUCCESS) throw new Error('not saved');
    },
    async remove(id) {
      await askService('deleteMessage', gateway, { query: { AID: id }, reply: 'text' });
    },
  };
}
