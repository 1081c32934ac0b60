/** The sockets of one kind that a page has open, by the ids that it knows them by. */
import type { StreamEvents, StreamSocket } from '../network';
import type { Reply } from '../protocol';
import { messageOf } from './call';

export class Sockets<T extends { close(): void }> {
  private readonly open = new Map<number, { socket: T; closed: () => void }>();
  private lastId = 0;
  private shut = false;

  /** Gives the new id, and a promise that lasts as long as the socket is open. */
  add(socket: T): { id: number; closed: Promise<void> } {
    const id = ++this.lastId;
    const closed = new Promise<void>((resolve) => this.open.set(id, { socket, closed: resolve }));
    if (this.shut) this.close(id);
    return { id, closed };
  }

  get(id: unknown): T {
    const entry = this.open.get(Number(id));
    if (!entry) throw new Error('not connected');
    return entry.socket;
  }

  close(id: unknown): void {
    const entry = this.open.get(Number(id));
    if (!entry) return;
    this.open.delete(Number(id));
    entry.socket.close();
    entry.closed();
  }

  /** The page is gone: what is still being opened closes as soon as it is there. */
  closeAll(): void {
    this.shut = true;
    for (const id of [...this.open.keys()]) this.close(id);
  }
}

/** Opens a TCP or web socket and lasts until it is closed. Errors are told first, as sockets do: the end comes after. */
export async function runStream(
  sockets: Sockets<StreamSocket>,
  tell: (reply: Reply) => void,
  read: (data: Uint8Array) => string,
  connect: (events: StreamEvents) => Promise<StreamSocket>,
): Promise<void> {
  let timedOut = false;
  let endedByPeer = (): void => {};
  const ended = new Promise<void>((resolve) => {
    endedByPeer = resolve;
  });
  try {
    const socket = await connect({
      data: (data) => tell({ msg: read(data) }),
      error: (error) => tell({ error }),
      timeout: () => {
        timedOut = true;
        tell({ timeout: true });
      },
      closed: endedByPeer,
    });
    const { id, closed } = sockets.add(socket);
    tell({ socketID: id });
    await Promise.race([ended, closed]);
    sockets.close(id);
  } catch (error) {
    if (!timedOut) tell({ error: messageOf(error) });
  }
}
