/** The page's side of the web socket to the shell. */
import type { Hook, PageMessage, Reply, ShellMessage } from '../protocol';

export class Connection {
  private readonly socket = new WebSocket(`ws://${location.host}/host`);
  private readonly unsent: PageMessage[] = [];
  /**
   * The running call of each id. The app reuses its ids, so the shell knows calls by numbers of their own: a late
   * reply never reaches the next owner of an id. A receiver that is passed again keeps its call.
   */
  private readonly calls = new Map<number, number>();
  private lastCall = 0;

  constructor(private readonly deliver: (id: number, result: Reply) => void) {
    this.socket.onopen = () => {
      for (const message of this.unsent.splice(0)) this.send(message);
    };
    this.socket.onmessage = ({ data }) => this.receive(JSON.parse(data) as ShellMessage);
    this.socket.onclose = () => {
      for (const id of [...this.calls.keys()]) this.reply(id, GONE);
    };
  }

  call(target: string, func: string, args: Record<string, unknown>, id: number | null): void {
    const call = id === null ? undefined : this.begin(id);
    if (id !== null && this.socket.readyState > WebSocket.OPEN) queueMicrotask(() => this.reply(id, GONE));
    else this.send({ call, target, func, args });
  }

  /** A call that the page answers itself. */
  async answer(id: number | null, work: Promise<Reply | undefined>): Promise<void> {
    const call = id === null ? undefined : this.begin(id);
    const result = await work.catch((error) => ({ error: String(error.message ?? error) }));
    if (id !== null && this.calls.get(id) === call) this.reply(id, { ...result, close: 1 });
  }

  release(id: number): void {
    this.calls.delete(id);
  }

  send(message: PageMessage): void {
    if (this.socket.readyState === WebSocket.CONNECTING) this.unsent.push(message);
    else this.socket.send(JSON.stringify(message));
  }

  private begin(id: number): number {
    const call = this.calls.get(id) ?? ++this.lastCall;
    this.calls.set(id, call);
    return call;
  }

  private reply(id: number, result: Reply): void {
    if (result.close === 1) this.calls.delete(id);
    this.deliver(id, result);
  }

  private receive(message: ShellMessage): void {
    if ('call' in message) {
      const id = [...this.calls].find(([, call]) => call === message.call)?.[0];
      if (id !== undefined) this.reply(id, message.result);
    } else if ('hook' in message) this.runHook(message.hook, message.number);
    else leave();
  }

  /** Without the app, or before it has started, there is nothing to wait for. */
  private runHook(hook: Hook, number: number): void {
    const completed = (): void => this.send({ completed: number });
    if (window.XC) window.XC[hook](completed);
    else completed();
  }
}

const GONE: Reply = { error: 'The program has ended.', close: 1 };

/** A browser closes only windows of a program. A tab is emptied, with all that listens in it: nothing works any more. */
function leave(): void {
  window.close();
  document.open();
  document.close();
}
