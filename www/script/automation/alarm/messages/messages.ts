/** What the messages of the account service and those of a gateway have in common. */
export type MessageKind = 'EMAIL' | 'PUSH';

export interface Listed {
  id: string;
  name: string;
  kind: MessageKind;
}

export interface Message {
  /** None before it is stored. */
  id: string | null;
  kind: MessageKind;
  name: string;
  /** An address, or what names one of the account's phones; empty for none. */
  recipient: string;
  message: string;
  /** Whatever else its keeper has stored with it. */
  rest: Record<string, unknown>;
}

export interface Receiver {
  value: string;
  text: string;
}

/** Each operation rejects when it fails. */
export interface MessageStore {
  list(): Promise<Listed[]>;
  read(listed: Listed): Promise<Message>;
  receivers(): Promise<Receiver[]>;
  save(message: Message): Promise<void>;
  remove(id: string): Promise<void>;
}

export const newMessage = (kind: MessageKind): Message => ({
  id: null,
  kind,
  name: '',
  recipient: '',
  message: '',
  rest: {},
});
