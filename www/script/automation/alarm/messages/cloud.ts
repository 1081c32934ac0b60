/** Messages that the account service keeps for a gateway, and sends when it asks for them. */
import { CFG } from '../../../core/config';
import type { GatewayRecord } from '../../../core/records';
import type { Shelf } from '../../../services/keeping';
import { text } from '../../../ui/markup';
import { askService, messageBy, messagesOf, numberOf, OWN, SUCCESS, type Summary } from '../../model/messages';
import { type Content, type MessageStore, messagesOn } from './messages';
import { readReceivers } from './receivers';

/**
 * A summary brings no texts, so they stay empty until `whole` fetches the message. Any type but
 * EMAIL, in upper or lower case, counts as PUSH.
 */
const contentIn = ({ aid, name, snsType }: Summary): Content => ({
  kind: String(snsType).toUpperCase() === 'EMAIL' ? 'EMAIL' : 'PUSH',
  name,
  message: '',
  recipient: '',
  rest: { aid },
});

export function cloudMessages(gateway: GatewayRecord): MessageStore {
  /** Another phone may have made one since the list was shown. */
  async function nextId(): Promise<string> {
    const taken = (await messagesOf(gateway)).map(({ aid }) => numberOf(aid));
    // One above the highest number in use, and above OWN even when there is none. It is written in
    // hex with at least four digits: after 255 comes 256, as "0100".
    return (Math.max(OWN, ...taken) + 1).toString(16).padStart(4, '0');
  }
  const shelf: Shelf<Content> = {
    read: async () =>
      Object.fromEntries((await messagesOf(gateway)).map((summary) => [summary.aid, contentIn(summary)])),
    async whole(listed) {
      const found = (await messageBy(gateway, String(listed.rest.aid))) as Record<string, string> | null;
      if (!found) throw new Error('no message');
      // Fields without a meaning here travel along in `rest`, so that saving sends them back. The
      // type is dropped, since the kind goes into the query.
      const { name = '', message = '', mail = '', snsType: _type, ...rest } = found;
      return { kind: listed.kind, name, message, recipient: mail, rest };
    },
    async write(id, { kind, name, message, recipient, rest }) {
      // `rest` comes first so that the edited values win. The recipient is read as `mail` but sent
      // as `email`.
      const data = { ...rest, message, name, app: CFG.defaults.vendorName, email: recipient };
      const aid = id ?? (await nextId());
      const query = { AID: aid, sns: kind };
      const form = { data: JSON.stringify(data) };
      const answer = await askService('setMessage', gateway, { query, form, reply: 'text' });
      // A refusal comes as a text too, so anything but SUCCESS is turned into an error.
      if (answer !== SUCCESS) throw new Error('not saved');
      return aid;
    },
    async remove(id) {
      const answer = await askService('deleteMessage', gateway, { query: { AID: id }, reply: 'text' });
      // A message that can't be found any more counts as deleted, whatever the service answered,
      // for instance when another phone was faster.
      if (answer !== SUCCESS && (await messageBy(gateway, id))) throw new Error('not deleted');
    },
  };
  return { ...messagesOn(shelf), receivers: () => readReceivers('endpoint'), titleOf: () => text('message') };
}
