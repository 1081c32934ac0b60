/** The page's side of the web socket to the shell. */
import type { Hook, PageMessage, Reply, ShellMessage } from '../protocol';
import { RunningCalls } from './calls';

export class Connection {
  /** The key came with the page's own address, and stays there for the case that the page is loaded again. */
  private readonly socket = new WebSocket(`ws://${location.host}/host${location.search}`);
  private readonly unsent: PageMessage[] = [];
  private readonly calls = new RunningCalls();

  constructor(private readonly deliver: (id: number, result: Reply) => void) {
    this.socket.onopen = () => {
      for (const message of this.unsent.splice(0)) this.send(message);
    };
    this.socket.onmessage = ({ data }) => this.receive(JSON.parse(data) as ShellMessage);
    this.socket.onclose = () => {
      for (const id of this.calls.ids) this.reply(id, GONE);
    };
  }

  call(target: string, func: string, args: Record<string, unknown>, id: number | null): void {
    const call = id === null ? undefined : this.calls.begin(id);
    if (id !== null && this.socket.readyState > WebSocket.OPEN) queueMicrotask(() => this.reply(id, GONE));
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

  send(message: PageMessage): void {
    if (this.socket.readyState === WebSocket.CONNECTING) this.unsent.push(message);
    else this.socket.send(JSON.stringify(message));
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
