/** Messages that a gateway keeps among its actions, and sends itself. */
import { CFG } from '../../../core/config';
import type { Reply } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { messageNumber } from '../../../services/free-number';
import { MGateway } from '../../../services/gateway';
import { listShelf, type Shelf } from '../../../services/keeping';
import { text } from '../../../ui/markup';
import { filterNotifications, type NotificationAction } from '../../model/messages';
import { type Content, type MessageStore, messagesOn } from './messages';
import { readReceivers } from './receivers';

/**
 * Splits an action into what the form edits and what it doesn't. The rest is kept on two levels,
 * `others` beside the notification and `fields` inside it, so that recordOf can put both back. The
 * id is left out because the shelf keeps it as the key.
 */
function contentIn({ id: _id, notification, ...others }: NotificationAction): Content {
  const { desc = '', message = '', app: _app, email, device, ...fields } = notification;
  // An e-mail address decides: an action with both an address and a device is an EMAIL, and so is
  // one with neither, whose recipient is then empty.
  const kind = email === undefined && device !== undefined ? 'PUSH' : 'EMAIL';
  return { kind, name: desc, message, recipient: email ?? device ?? '', rest: { others, fields } };
}
function recordOf({ kind, name: desc, message, recipient, rest: { others, fields } }: Content): Reply {
  const to = kind === 'EMAIL' ? { email: recipient } : { device: recipient };
  // The kept fields come first, so the edited values win over them. One recipient is written,
  // under the name that fits the kind.
  const notification = { ...(fields as object), desc, message, app: CFG.defaults.vendorName, ...to };
  return { ...(others as object), notification };
}

export function gatewayMessages(record: GatewayRecord): MessageStore {
  const gateway = MGateway.getUXA(record)!;
  // This shelf holds the gateway's other actions too, so reading has to pick out the
  // notifications.
  const actions = listShelf<Reply>(gateway, 'act');
  const shelf: Shelf<Content> = {
    read: async () =>
      Object.fromEntries(filterNotifications(await actions.read()).map((action) => [action.id, contentIn(action)])),
    // A number is sought just for a new message; a stored one is written under its own id.
    write: async (id, content) => actions.write(id ?? (await messageNumber(gateway)), recordOf(content)),
    remove: actions.remove,
    lacks: actions.lacks,
  };
  return {
    ...messagesOn(shelf),
    receivers: () => readReceivers('name'),
    titleOf: ({ name }) => name || text('message'),
  };
}
