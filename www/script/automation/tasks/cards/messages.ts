/** Cards for push messages, mails, and the messages that the gateway itself sends. */
import type { TaskElement } from '../../../../modules/taskmanager';
import { CFG } from '../../../core/config';
import { MValidator } from '../../../core/validator';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askOne, inputAreaDlg, inputDlg } from '../../editor/ask';
import { type CardKind, link, type MBaseTaskItemView, shortened } from '../../editor/card';
import type { NotificationAction } from '../../model/messages';
import { loadList } from '../../rules/cards/listed';
import type { TaskHome } from '../home';

interface Message {
  recipients?: string;
  message?: string;
  [field: string]: unknown;
}
type Sending = TaskElement & { message?: Message; token?: unknown };

const SHOWN = 15;

/**
 * An entry that has no message yet yields an empty object, so every reader here can destructure
 * the result. The default covers only a missing message, not null.
 */
const messageOf = ({ message = {} }: Sending): Message => message;

/**
 * Builds the message anew from the stored one with `changed` laid over it, so a caller passes only
 * what the user has altered. With 'a' and 'Hi' stored, a change of the text to 'Yo' keeps
 * recipient 'a' beside 'Yo'. Of the stored fields only recipients, message and id survive; a
 * further field has to be named here or it is lost on the next change.
 */
function send(card: MBaseTaskItemView<Sending>, changed: Message, fields: Partial<Sending> = {}): void {
  const { recipients, message, id } = { ...messageOf(card.entry), ...changed };
  const { vendorName: app } = CFG.defaults;
  // The key `id` is left out when there is none, as for mails, whose card never sets it. `snsType`
  // repeats the entry's subtype, so it is 'PUSH' or 'EMAIL' depending on the card.
  const told = { subject: '', snsType: card.entry.subtype, ...(!!id && { id }), message, app, recipients };
  card.change({ ...fields, message: told });
}

const messageLink = (card: MBaseTaskItemView<Sending>): Child => {
  const { message = '' } = messageOf(card.entry);
  const change = async (): Promise<void> => {
    const typed = await inputAreaDlg(message, { label: text('message') });
    // Only undefined leaves the card alone. An emptied text is stored, and `withoutText` then
    // reports it.
    if (typed !== undefined) send(card, { message: typed });
  };
  return link(shortened(message, SHOWN), change);
};
const withoutText = (entry: Sending): Child[] => (messageOf(entry).message ? [] : [text('t_error_message')]);

/** Until the account's phones are known, the stored one counts as there. */
export const MPushActionTaskItemView = (home: TaskHome): CardKind<Sending> => ({
  matches: ({ subtype }) => subtype === 'PUSH',
  icon: 'push',
  title: 'push',
  start(card) {
    // The card isn't held up by this request. `validateData` and `renderBody` look at
    // `home.receivers` at the moment they run, so the card has to be drawn again once the phones
    // are read. After a failure it stays as it is, with a warning.
    home.readReceivers().then(
      () => card.redraw(),
      () => MNoty.warning(text('t_error_getting_pushdevices')),
    );
  },
  validateData(entry) {
    const { recipients } = messageOf(entry);
    // An empty list is a known list: then no endpoint matches and the stored phone is reported.
    // Only a missing list lets every stored recipient pass.
    const isKnown = !home.receivers || home.receivers.some(({ endpoint }) => endpoint === recipients);
    return [...(recipients && isKnown ? [] : [text('select_device')]), ...withoutText(entry)];
  },
  renderBody(entry, card) {
    const { recipients, id } = messageOf(entry);
    const receiver = home.receivers?.find(({ endpoint }) => endpoint === recipients);
    // `change` stores the phone's name as the message's id, which gives a name to show before the
    // list is there. Afterwards the list decides, so a renamed phone appears with its new name,
    // and one that is gone has none.
    const name = home.receivers ? receiver?.name : (id as string | undefined);
    const change = async (): Promise<void> => {
      // A failed request becomes null, which keeps it apart from an account without phones; each
      // case gets its own warning.
      const list = await card.busy(() => home.readReceivers()).catch(() => null);
      if (!list) return MNoty.warning(text('t_error_getting_pushdevices'));
      if (!list.length) return MNoty.warning(text('t_no_push_devices_info'), false);
      const entries = list.map((one) => ({ value: one.endpoint, text: one.name }));
      const chosen = await askOne(entries, { title: text('pushdevices'), current: recipients });
      // The choice is looked up in the list just read, because endpoint and name must be stored as
      // a pair. If nothing was chosen, nothing is found and the card stays unchanged.
      const found = list.find(({ endpoint }) => endpoint === chosen);
      if (found) send(card, { recipients: found.endpoint, id: found.name });
    };
    // With a recipient stored and the list known, a missing name means that this phone is no
    // longer listed. In the other cases the user is just asked to choose.
    const empty = text(recipients && home.receivers ? 't_error_get_push_device' : 'please_choose');
    return [
      [`${text('to2')}:`, link(name, change, empty)],
      [`${text('message')}:`, messageLink(card)],
    ];
  },
});

export const MMailActionTaskItemView = ({ isKx }: TaskHome): CardKind<Sending> => ({
  matches: ({ subtype }) => subtype === 'EMAIL',
  icon: 'mail',
  title: 'action_email',
  validateData(entry) {
    const isMail = MValidator.validateMail(messageOf(entry).recipients ?? '');
    return [...(isMail ? [] : [text('t_error_email_valid')]), ...withoutText(entry)];
  },
  renderBody(entry, card) {
    const { recipients = '' } = messageOf(entry);
    // False lets the input pass, a text refuses it. Spaces at the ends are ignored here and cut
    // off again before storing, so both steps must keep trimming alike.
    const refuse = (typed: string): Child => !MValidator.validateMail(typed.trim()) && text('t_error_email_valid');
    const change = async (): Promise<void> => {
      const typed = await inputDlg(recipients, { label: text('email'), refuse });
      // `isKx` goes into the task itself, beside the message and not inside it. Push messages are
      // stored without it.
      if (typed) send(card, { recipients: typed.trim() }, { isKx });
    };
    return [
      [text('email'), link(recipients, change)],
      [text('with_message'), messageLink(card)],
    ];
  },
});

type Notifying = TaskElement & { message?: NotificationAction; messageId?: number; code?: string };

/** Tasks name a message by the last two hexadecimal digits of its id. */
const codeOf = (id: number): string => (id % 256).toString(16).toUpperCase().padStart(2, '0');

/** Nobody can add one here: they are made with the alarm's messages. */
export const MGatewayMessageTaskItemView = (home: TaskHome): CardKind<Notifying> => ({
  matches: ({ subtype }) => subtype === 'gateway-message',
  icon: 'push',
  title: 'message',
  // Mail wins if a message has both recipients. For a phone only the title differs, and with
  // neither nothing is overridden.
  look({ message }) {
    const { email, device } = message?.notification ?? {};
    if (email) return { icon: 'mail', title: join(text('email'), ' ', text('message')) };
    return device ? { title: join(text('push'), ' ', text('message')) } : {};
  },
  renderBody({ message }, card) {
    const { email, device, message: told } = message?.notification ?? {};
    const change = async (): Promise<void> => {
      const list = await loadList(card, () => home.readMessages(), 't_error_fetching_message', 'no_messages_account');
      // The whole message is the value of its entry, so the choice can be stored without another
      // lookup. One without a description is listed by its id.
      const entries = list?.map((one) => ({ value: one, text: one.notification.desc ?? one.id }));
      const chosen = entries && (await askOne(entries, { title: text('rules_select_actionmessage') }));
      // The three fields describe the same message and have to change together. An id of '300'
      // gives messageId 300 and code '2C', since 300 % 256 is 44; an id of '7' gives the code
      // '07'.
      if (chosen) card.change({ message: chosen, messageId: Number(chosen.id), code: codeOf(Number(chosen.id)) });
    };
    // Recipient and text belong to one ready-made message, so both links open the same choice and
    // neither can be altered alone.
    return [
      [text('recipient'), link(email ?? device, change)],
      [text('with_message'), link(shortened(told, SHOWN), change)],
    ];
  },
});
