/** One page's connection: runs its host calls, and sees that each gets exactly one last reply. */
import type { WebSocket } from 'ws';
import { type HostFunction, messageOf, NO_REPLY, type PageContext } from './calls/call';
import { file } from './calls/files';
import { httprequest } from './calls/http';
import { tcpsocket, websocket } from './calls/streams';
import { credentials, locationservice, networkmanager, records, SYSTEM } from './calls/system';
import { udpsocket } from './calls/udp';
import type { PageStorage } from './data/page-storage';
import { readMessages } from './messages';
import type { Ending, Hook, PageMessage, Reply, ShellMessage } from './protocol';

const TARGETS: Record<string, Record<string, HostFunction>> = {
  SYSTEM,
  file,
  httprequest,
  udpsocket,
  tcpsocket,
  websocket,
  credentials,
  records,
  locationservice,
  networkmanager,
};
/** A page that doesn't complete a hook holds nobody up for longer. */
const HOOK_TIMEOUT = 5000;

export class Session {
  private readonly hooks = new Map<number, () => void>();
  private lastHook = 0;
  private hasEnded = false;
  /** File calls take effect in the order in which the page made them: it doesn't wait for each. */
  private fileCalls: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly socket: WebSocket,
    private readonly page: PageContext,
    private readonly storage: PageStorage,
  ) {
    socket.on('message', (data) => {
      if (!this.hasEnded) for (const message of readMessages(String(data))) this.receive(message);
    });
    socket.on('error', () => socket.terminate());
    socket.on('close', () => this.release());
  }

  /** Calls a lifecycle hook of the page and waits until it has completed. */
  callHook(hook: Hook): Promise<void> {
    if (this.socket.readyState !== this.socket.OPEN) return Promise.resolve();
    const number = ++this.lastHook;
    return new Promise((resolve) => {
      const timer = setTimeout(() => this.complete(number), HOOK_TIMEOUT);
      this.hooks.set(number, () => {
        clearTimeout(timer);
        resolve();
      });
      this.send({ hook, number });
    });
  }

  /** The page closes itself; its sockets are free at once. What it still says comes too late: others count now. */
  end(why: Ending): void {
    this.hasEnded = true;
    this.send({ end: why });
    this.socket.close();
    this.release();
  }

  private release(): void {
    for (const sockets of [this.page.udp, this.page.tcp, this.page.web]) sockets.closeAll();
    for (const number of [...this.hooks.keys()]) this.complete(number);
  }

  private receive(message: PageMessage): void {
    if ('stored' in message) this.storage.update(message.stored, message.whole);
    else if ('completed' in message) this.complete(message.completed);
    else if (message.target === 'file') this.fileCalls = this.fileCalls.then(() => this.run(message));
    else void this.run(message);
  }

  private complete(number: number): void {
    this.hooks.get(number)?.();
    this.hooks.delete(number);
  }

  private async run({ call, target, func, args }: Extract<PageMessage, { target: string }>): Promise<void> {
    const tell = (result: Reply): void => {
      if (call !== undefined) this.send({ call, result });
    };
    try {
      const result = await find(target, func)(args, this.page, tell);
      if (result !== NO_REPLY) tell({ ...result, close: 1 });
    } catch (error) {
      tell({ error: messageOf(error), close: 1 });
    }
  }

  private send(message: ShellMessage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(JSON.stringify(message));
  }
}

function find(target: string, func: string): HostFunction {
  const functions = Object.hasOwn(TARGETS, target) ? TARGETS[target] : undefined;
  const found = functions && Object.hasOwn(functions, func) ? functions[func] : undefined;
  if (!found) throw new Error(`no host function ${target}/${func}`);
  return found;
}
