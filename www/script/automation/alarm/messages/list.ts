/** All messages of a gateway, whoever keeps them. */
import { FramedScreen } from '../../../settings/gateways/screen';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { openOnce } from '../../../ui/viewpage';
import { MButtonView, MEmptyListView, MListView } from '../../../ui/widgets';
import { askOne } from '../../editor/ask';
import type { EditorOf } from './editor';
import { type ListedMessage, type Message, type MessageStore, type MessageType, newMessage } from './messages';

const ICONS: Record<MessageType, string> = { EMAIL: 'taskmanager/mail.png', PUSH: 'taskmanager/push.png' };

/**
 * Knows neither where messages are kept nor which editor fits: both are handed in. The editor gets
 * the store and loadMessages, so that a change made there shows up here.
 */
export class MMessagesView extends FramedScreen {
  constructor(
    private readonly store: MessageStore,
    private readonly editorOf: EditorOf,
  ) {
    super();
  }

  protected draw(): void {
    void this.loadMessages();
  }
  /**
   * An arrow function, since the editor calls it later without this view and it would lose `this`
   * as a method.
   */
  loadMessages = async (): Promise<void> => {
    // Null means that reading failed and shows an error, while an empty list invites to add the
    // first message.
    const list = await this.wait(() => this.store.list().catch(() => null));
    if (this.scope.ended) return;
    this.content.replaceChildren();
    if (!list) this.content.append(el('p', { class: 'gateway-hint' }, text('t_err_load_messages')));
    else if (list.length) this.drawList(list);
    else {
      new MEmptyListView()
        .setDescription(text('no_messages'))
        .setCallback(() => void this.add())
        .render(this.content);
    }
  };

  private drawList(list: ListedMessage[]): void {
    // A message without a name is listed under a general word, so that its row isn't blank.
    const rows = list.map((listed) => ({
      text: listed.name || text('message'),
      icon: ICONS[listed.kind],
      listed,
    }));
    new MListView()
      .setList(rows)
      .setAutoScroll(false)
      .setCallback(({ listed }) => void this.edit(listed))
      .render(this.content);
    const place = el('div', { class: 'centered below-list' });
    new MButtonView()
      .setId('add-message')
      .setText(text('add'))
      .setType('blue')
      .setCallback(() => void this.add())
      .render(place);
    this.content.append(place);
  }

  private async add(): Promise<void> {
    const kinds = [
      { value: 'PUSH' as const, text: text('sns_message'), icon: ICONS.PUSH },
      { value: 'EMAIL' as const, text: text('email'), icon: ICONS.EMAIL },
    ];
    const kind = await askOne<MessageType>(kinds, { title: null });
    // No kind comes back when the question is dismissed, and the view may have been left
    // meanwhile. The new message exists just in the editor until it is saved there.
    if (kind && this.isInUse) this.open(newMessage(kind));
  }
  private async edit(listed: ListedMessage): Promise<void> {
    // The list may hold a mere summary, as it does for the account's messages, so the whole
    // message is fetched before editing.
    const message = await this.wait(() => this.store.read(listed).catch(() => null));
    // Without this, a slow answer would open an editor over a page that the user has gone on to.
    if (!this.isInUse) return;
    if (message) this.open(message);
    else MNoty.warning(text('t_err_load_messages'));
  }
  private open(message: Message): void {
    const icon = message.kind === 'EMAIL' ? 'alarm/mail.png' : 'alarm/messages.png';
    // The editor changes this very object. It was made or read for this purpose, so the rows of
    // the list don't change with the typing.
    const view = this.editorOf(message, this.store, this.loadMessages);
    openOnce({ id: 'edit-message', icon, title: this.store.titleOf(message), view });
  }
}
