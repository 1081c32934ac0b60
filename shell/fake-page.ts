/** Stands in for the page in tests: admitted like it, with its web socket, but without a browser. */
import { once } from 'node:events';
import { WebSocket } from 'ws';
import type { PageMessage, Reply, ShellMessage } from './protocol';

export class FakePage {
  private readonly replies = new Map<number, Reply[]>();
  private lastCall = 0;
  private news = (): void => {};

  private constructor(
    readonly origin: string,
    readonly socket: WebSocket,
  ) {
    socket.on('message', (data) => {
      const message = JSON.parse(String(data)) as ShellMessage;
      if ('call' in message) this.replies.get(message.call)?.push(message.result);
      if ('hook' in message) this.send({ completed: message.number });
      this.news();
    });
  }

  static async open(url: string): Promise<FakePage> {
    const { origin, host, search } = new URL(url);
    const socket = new WebSocket(`ws://${host}/host${search}`, { headers: { origin } });
    await once(socket, 'open');
    return new FakePage(origin, socket);
  }

  send(message: PageMessage): void {
    this.socket.send(JSON.stringify(message));
  }

  /** Starts a call; the list fills with its replies. */
  start(target: string, func: string, args: Record<string, unknown> = {}): Reply[] {
    const replies: Reply[] = [];
    this.replies.set(++this.lastCall, replies);
    this.send({ call: this.lastCall, target, func, args });
    return replies;
  }

  /** Waits for one more reply that passes the test. */
  async until(replies: Reply[], test: (reply: Reply) => boolean): Promise<Reply> {
    for (;;) {
      const found = replies.find(test);
      if (found) return found;
      await new Promise<void>((resolve) => {
        this.news = resolve;
      });
    }
  }

  /** The last reply of a call. */
  ask(target: string, func: string, args?: Record<string, unknown>): Promise<Reply> {
    return this.until(this.start(target, func, args), (reply) => reply.close === 1);
  }

  fetch(address: string): Promise<Response> {
    return fetch(new URL(address, this.origin));
  }
}
