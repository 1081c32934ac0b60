/** What the messages of the account service and those of a gateway have in common. */
import { own } from '../../../core/own';
import { allOn, Keeper, type Shelf, type Side } from '../../../services/keeping';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';

export type MessageType = 'EMAIL' | 'PUSH';

export interface ListedMessage {
  id: string;
  name: string;
  kind: MessageType;
}

export interface Content {
  kind: MessageType;
  name: string;
  /** An address, or what names one of the account's phones; empty for none. */
  recipient: string;
  message: string;
  /** Whatever else its keeper has stored with it. */
  rest: Record<string, unknown>;
}
export interface Message extends Content {
  /** None before it is stored. */
  id: string | null;
}

export interface Receiver {
  value: string;
  text: string;
}

/** Each operation rejects when it fails. */
export interface MessageStore {
  list(): Promise<ListedMessage[]>;
  read(listed: Pick<ListedMessage, 'id'>): Promise<Message>;
  receivers(): Promise<Receiver[]>;
  save(message: Message, side?: Side): Promise<unknown>;
  remove(message: Message): Promise<void>;
  /** Of the page that edits it. */
  titleOf(message: Message): Child;
}

export const newMessage = (kind: MessageType): Message => ({
  id: null,
  kind,
  name: '',
  recipient: '',
  message: '',
  rest: {},
});

const NAMES = { name: 'desc', recipient: 'recipient', message: 'message' } satisfies Record<string, TextKey>;
const contentOf = ({ id: _id, ...content }: Message): Content => content;
/** What users change. The rest stays as it stands there. */
type Parts = Omit<Content, 'rest'>;
const partsOf = ({ kind, name, recipient, message }: Content): Parts => ({ kind, name, recipient, message });
const marksOf = ({ recipient, message }: Parts): string[] => [recipient, message];

/** How messages are read, saved and removed, wherever they are kept. */
export function messagesOn(shelf: Shelf<Content>): Omit<MessageStore, 'receivers' | 'titleOf'> {
  /** By the id of a message, or by a new one itself: through all attempts to save it. */
  const keepers = new Map<string | Message, Keeper<Content, Parts>>();
  function newKeeper(message: Message): Keeper<Content, Parts> {
    const keeper = new Keeper(shelf, message.id, contentOf(message), { partsOf, marksOf, names: NAMES });
    keepers.set(message.id ?? message, keeper);
    return keeper;
  }
  const keeperOf = (message: Message) => keepers.get(message.id ?? message) ?? newKeeper(message);

  return {
    list: async () => Object.entries(await allOn(shelf)).map(([id, { name, kind }]) => ({ id, name, kind })),
    async read({ id }) {
      const listed = own(await shelf.read(), id);
      const found = listed && ((await shelf.whole?.(listed)) ?? listed);
      if (!found) throw new Error('no message');
      const message = { id, ...found };
      newKeeper(message);
      return message;
    },
    save: (message, side) => keeperOf(message).save(contentOf(message), side),
    remove: (message) => keeperOf(message).remove(),
  };
}
