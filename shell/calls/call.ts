/** The form that all host functions share. */
import type { Credentials } from '../data/credentials';
import type { Folders } from '../data/folders';
import type { Notices } from '../data/notices';
import type { ReceivedFiles } from '../data/received';
import type { JoinedNetwork } from '../net/joined';
import type { DatagramSocket, StreamSocket } from '../network';
import type { Reply } from '../protocol';
import type { Sockets } from './sockets';

export type Args = Record<string, unknown>;

/** What the functions of one page work with. */
export interface PageContext {
  network: JoinedNetwork;
  folders: Folders;
  credentials: Credentials;
  notices: Notices;
  received: ReceivedFiles;
  /** The folder of the app itself. */
  app: string;
  udp: Sockets<DatagramSocket>;
  tcp: Sockets<StreamSocket>;
  web: Sockets<StreamSocket>;
  place?: { latitude: number; longitude: number };
  openOutside(url: string): void | Promise<void>;
  exit(): void;
}

// biome-ignore lint/suspicious/noConfusingVoidType: most functions simply end.
type Result = Reply | typeof NO_REPLY | undefined | void;

/** The result of a function whose receiver hears more later: a last reply would end that. */
export const NO_REPLY = Symbol('no reply');

/**
 * A host function. Its result goes to the page as the last reply, a thrown error as {error}; `tell` sends replies
 * before that. So a call that opens a socket lasts as long as the socket.
 */
export type HostFunction = (args: Args, page: PageContext, tell: (reply: Reply) => void) => Result | Promise<Result>;

export function messageOf(error: unknown): string {
  const { message, code } = error as NodeJS.ErrnoException;
  return message || code || String(error);
}
