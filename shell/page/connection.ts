/** The page's side of the web socket to the shell. */
import type { Ending, Hook, PageMessage, Reply, ShellMessage } from '../protocol';
import { RunningCalls } from './calls';
import { leave } from './ending';
import { type Changes, ownPage } from './storage';

export class Connection {
  private socket: WebSocket;
  private unsent: PageMessage[] = [];
  /** Belongs to an unsent message, and takes further changes of the storage: only an entry's latest version is sent. */
  private stored: Changes | undefined;
  private readonly calls = new RunningCalls();
  private ending?: Ending;

  constructor(private readonly deliver: (id: number, result: Reply) => void) {
    this.socket = this.connect();
    window.addEventListener('pagehide', () => {
      this.socket.onclose = null;
    });
    // Some browsers keep a page that was left, and show it again without its connection and its records.
    window.addEventListener('pageshow', ({ persisted }) => {
      if (persisted) location.reload();
    });
  }

  private connect(): WebSocket {
    // The key came with the page's own address, and stays there for the case that the page is loaded again.
    const { host, search } = location;
    const socket = new WebSocket(`ws://${host}/host${search}&page=${ownPage}`);
    socket.onopen = () => this.flush();
    socket.onmessage = ({ data }) => this.receive(JSON.parse(data) as ShellMessage);
    socket.onclose = ({ wasClean }) => {
      // The shell closes nothing without a word. Whoever kills it leaves no clean end, and nor does a browser at times.
      if (this.ending) this.end();
      else if (wasClean) this.goOn();
      else void this.wake();
    };
    return socket;
  }

  /**
   * Firefox takes the connection of a page that is about to be left, which may still have something to save. Where a
   * download came instead of another page, this one stays, and begins anew: the shell has forgotten what it waits for.
   */
  private goOn(): void {
    this.socket = this.connect();
    setTimeout(() => location.reload(), LEAVING);
  }

  /**
   * Chromium takes the connection of a page that it has put to sleep, with all that the shell has said meanwhile. The
   * start page names the page that was connected last: this one begins anew only where no newer one has its place.
   */
  private async wake(): Promise<void> {
    const startPage = await fetch(location.href)
      .then((answer) => (answer.ok ? answer.text() : null))
      .catch(() => null);
    if (startPage?.includes(ownPage)) return location.reload();
    if (startPage !== null) this.ending = 'window';
    this.end();
  }

  private end(): void {
    for (const id of this.calls.ids) this.reply(id, GONE);
    leave(this.ending);
  }

  call(target: string, func: string, args: Record<string, unknown>, id: number | null): void {
    const call = id === null ? undefined : this.calls.begin(id);
    if (id !== null && this.socket.readyState === WebSocket.CLOSED) queueMicrotask(() => this.reply(id, GONE));
    else this.send({ call, target, func, args });
  }

  /** A call that the page answers itself. */
  async answer(id: number | null, work: Promise<Reply | undefined>): Promise<void> {
    const call = id === null ? undefined : this.calls.begin(id);
    const result = await work.catch((error) => ({ error: String(error.message ?? error) }));
    if (call !== undefined) this.replyTo(call, { ...result, close: 1 });
  }

  release(id: number): void {
    this.calls.end(id);
  }

  /** What the page does in one go arrives together: a record never lies on the disk without its password. */
  send(message: PageMessage): void {
    if (!this.unsent.length) queueMicrotask(() => this.flush());
    this.unsent.push(message);
  }

  /** `whole` replaces all that was stored before. */
  store(changes: Changes, whole = false): void {
    if (this.stored && !whole) {
      Object.assign(this.stored, changes);
      return;
    }
    this.stored = changes;
    this.send({ stored: changes, whole });
  }

  private flush(): void {
    if (this.socket.readyState !== WebSocket.OPEN || !this.unsent.length) return;
    const messages = this.unsent;
    this.unsent = [];
    this.stored = undefined;
    try {
      this.socket.send(JSON.stringify(messages));
    } catch {
      for (const message of messages) this.sendAlone(message);
    }
  }

  /** What can't be sent holds up nothing else, and its caller learns of it. */
  private sendAlone(message: PageMessage): void {
    try {
      this.socket.send(JSON.stringify(message));
    } catch (error) {
      if ('call' in message && message.call !== undefined)
        this.replyTo(message.call, { error: String(error), close: 1 });
      else reportError(error);
    }
  }

  private replyTo(call: number, result: Reply): void {
    const id = this.calls.idOf(call);
    if (id !== undefined) this.reply(id, result);
  }
  private reply(id: number, result: Reply): void {
    if (result.close === 1) this.calls.end(id);
    this.deliver(id, result);
  }

  private receive(message: ShellMessage): void {
    if ('call' in message) this.replyTo(message.call, message.result);
    else if ('hook' in message) this.runHook(message.hook, message.number);
    else this.ending = message.end;
  }

  /** Without the app, or before it has started, there is nothing to wait for. */
  private runHook(hook: Hook, number: number): void {
    const completed = (): void => this.send({ completed: number });
    if (window.XC) window.XC[hook](completed);
    else completed();
  }
}

const GONE: Reply = { error: 'The program has ended.', close: 1 };
/** By then a page that is left has gone, in milliseconds. */
const LEAVING = 10_000;
