/** Messages that a gateway keeps among its actions, and sends itself. */
import { recordPath } from '../../../../modules/gateway/wire';
import { CFG } from '../../../core/config';
import type { Reply } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { filterNotifications, type NotificationAction } from '../../model/messages';
import type { Message, MessageKind, MessageStore } from './messages';
import { readReceivers } from './receivers';

/** The ids are shared with all other actions. */
const HIGHEST = 254;

function messageIn({ id, notification, ...others }: NotificationAction): Message {
  const { desc = '', message = '', app: _app, email, device, ...fields } = notification;
  const kind: MessageKind = email === undefined && device !== undefined ? 'PUSH' : 'EMAIL';
  return { id, kind, name: desc, message, recipient: email ?? device ?? '', rest: { others, fields } };
}

export function gatewayMessages(record: GatewayRecord): MessageStore {
  const gateway = MGateway.getUXA(record)!;
  const request = async (...asked: Parameters<typeof ask>): Promise<Reply> => {
    const [error, reply] = await ask(...asked);
    if (error) throw error;
    return reply;
  };
  const actions = (): Promise<Reply> => request(gateway, '/api/actions');
  /** Without a record the action goes. */
  const put = (id: string, record: Reply | null): Promise<Reply> =>
    request(gateway, recordPath('act', id), record, { method: 'POST' });
  const nextId = async (): Promise<string> => {
    const taken = new Set(Object.keys(await actions()).map(Number));
    for (let id = 1; id <= HIGHEST; id++) if (!taken.has(id)) return String(id);
    throw new Error('no free id');
  };
  const messages = async (): Promise<Message[]> => filterNotifications(await actions()).map(messageIn);

  return {
    list: async () => (await messages()).map(({ id, name, kind }) => ({ id: id!, name, kind })),
    async read(listed) {
      const found = (await messages()).find(({ id }) => id === listed.id);
      if (!found) throw new Error('no message');
      return found;
    },
    receivers: () => readReceivers('name'),
    async save({ id, kind, name: desc, message, recipient, rest: { others, fields } }) {
      const to = kind === 'EMAIL' ? { email: recipient } : { device: recipient };
      const notification = { ...(fields as object), desc, message, app: CFG.defaults.vendorName, ...to };
      await put(id ?? (await nextId()), { ...(others as object), notification });
    },
    async remove(id) {
      await put(id, null);
    },
  };
}
