/** Updates a K3+ gateway: it loads the firmware itself and tells over a web socket how far it has come. */
import { afterSilence } from '../../script/core/patience';
import { isRecord } from '../../script/core/readers';
import { GatewayConnection } from '../gateway/connection';

interface UpdateSocket {
  on(event: 'open' | 'close' | 'error' | 'message', handler: (value: never) => void): void;
  close(): void;
}
type UpdateSocketClass = new (address: string) => UpdateSocket;

interface UpdateStage {
  /** From 1 to 5; the gateway restarts in the third and the fifth. */
  stage?: number;
  progress?: number;
  message?: string;
}
interface Events {
  start: () => void;
  stage: (stage?: UpdateStage) => void;
  error: (error: Error) => void;
  end: (error?: Error) => void;
}
interface Options {
  ip: string;
  port: string;
  version: string;
  /** The gateway's access hash. */
  at?: string;
}

/** A gateway that restarts closes the connection: it is opened again after so long. */
const RECONNECT = 2_000;
/** A connection without a message for so long has died, and is opened again as well. */
const QUIET = 15_000;
/** The message of the error when the gateway has told nothing for too long. */
export const SILENCE = 'timeout';
/** An update that tells the same for so long has failed. */
const STANDSTILL_LIMIT = 600_000;

export class K3PUpdater {
  private readonly handlers: Partial<Events> = {};
  private readonly gateway: GatewayConnection;
  private socket: UpdateSocket | null = null;
  private silence?: () => void;
  private standstill?: () => void;
  private last = '';
  private ended = false;

  /** `patience` is how many milliseconds the gateway may tell nothing; the third argument says nothing. */
  constructor(
    private readonly options: Options,
    private readonly patience: number,
    _unused: unknown,
    private readonly Socket: UpdateSocketClass,
  ) {
    this.gateway = new GatewayConnection({ ip: options.ip, hwv: options.version });
    this.gateway._at = options.at;
  }

  on<E extends keyof Events>(event: E, handler: Events[E]): this {
    this.handlers[event] = handler;
    return this;
  }

  start(link: string): void {
    this.expectNews();
    this.expectStep();
    this.gateway._executeRequest('/update', { part: 'fw', link }, null, (error) => {
      if (error) return this.end(new Error(error.message));
      this.handlers.start?.();
      this.listen();
    });
  }

  private listen(): void {
    if (this.ended) return;
    const { ip, port } = this.options;
    const hash = this.gateway._at ? `?at=${encodeURIComponent(this.gateway._at)}` : '';
    const socket = new this.Socket(`ws://${ip}:${port}/update${hash}`);
    this.socket = socket;
    let isLost = false;
    const again = (): void => {
      if (isLost) return;
      isLost = true;
      quiet();
      socket.close();
      setTimeout(() => this.listen(), RECONNECT);
    };
    let quiet = afterSilence(QUIET, again);
    socket.on('message', (text: string) => {
      quiet();
      if (!isLost) quiet = afterSilence(QUIET, again);
      this.read(text);
    });
    socket.on('error', again);
    socket.on('close', again);
  }

  private read(text: string): void {
    const news = this.ended ? null : parse(text);
    if (!news) return;
    this.expectNews();
    if (text !== this.last) this.expectStep();
    this.last = text;
    const { end, error, ...stage } = news;
    if (error) this.end(new Error(String(error)));
    else if (end) this.end();
    else this.handlers.stage?.(stage);
  }

  private expectNews(): void {
    this.silence?.();
    this.silence = afterSilence(this.patience, () => this.end(new Error(SILENCE)));
  }
  private expectStep(): void {
    this.standstill?.();
    this.standstill = afterSilence(STANDSTILL_LIMIT, () => this.end(new Error(SILENCE)));
  }

  private end(error?: Error): void {
    if (this.ended) return;
    this.ended = true;
    this.silence?.();
    this.standstill?.();
    this.socket?.close();
    if (error && this.handlers.error) this.handlers.error(error);
    else this.handlers.end?.(error);
  }
}

/** Nothing for a message that is none. */
function parse(text: string): (UpdateStage & { end?: boolean; error?: unknown }) | null {
  try {
    const news = JSON.parse(text);
    return isRecord(news) ? news : null;
  } catch {
    return null;
  }
}
