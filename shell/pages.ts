/** The page that the shell works for. There is one at a time: a newer one takes the place of the one before. */
import type { Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Admission } from './admission';
import type { PageContext } from './calls/call';
import { Sockets } from './calls/sockets';
import type { PageStorage } from './data/page-storage';
import type { Ending, Hook } from './protocol';
import { Session } from './session';

const LARGEST_MESSAGE = 256 * 1024 * 1024;

export class Pages {
  /** The page that was connected last, by the name that it gave itself. */
  last: string | undefined;
  private session: Session | undefined;
  private readonly sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_MESSAGE });

  constructor(
    private readonly context: Omit<PageContext, 'udp' | 'tcp' | 'web'>,
    private readonly storage: PageStorage,
  ) {}

  get any(): boolean {
    return this.session !== undefined;
  }

  /** Takes the connections at "/host"; others are left to whom they belong, when there is anybody. */
  accept(server: Server, admission: Admission, shared: boolean): void {
    server.on('upgrade', (request, socket, head) => {
      // Nobody else listens while it is refused, and whoever breaks off then would end the program.
      socket.on('error', () => socket.destroy());
      const isHost = /^\/host(\?|$)/.test(request.url ?? '');
      if (isHost && admission.admitsSocket(request)) {
        this.sockets.handleUpgrade(request, socket, head, (page) => {
          this.last = new URL(request.url!, admission.origin).searchParams.get('page') ?? undefined;
          this.open(page);
        });
      } else if (isHost || !shared) {
        // Whoever doesn't close his end would keep the connection, and the program from ending.
        socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n', () => socket.destroy());
      }
    });
  }

  async callHook(hook: Hook): Promise<void> {
    await this.session?.callHook(hook);
  }

  end(why: Ending): void {
    this.session?.end(why);
  }

  private open(socket: WebSocket): void {
    // The old page's ports must be free before the new one asks for them.
    this.end('window');
    this.context.notices.listen(null);
    const context = { ...this.context, udp: new Sockets(), tcp: new Sockets(), web: new Sockets() } as PageContext;
    const session = new Session(socket, context, this.storage);
    this.session = session;
    socket.on('close', () => {
      if (this.session !== session) return;
      this.session = undefined;
      this.context.notices.listen(null);
    });
  }
}
