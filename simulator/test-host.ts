/** The host object for tests without a browser: the shell's own functions, in this process, over a simulated network. */
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { WebSocket } from 'ws';
import type { PageContext } from '../shell/calls/call';
import { Sockets } from '../shell/calls/sockets';
import type { PageStorage } from '../shell/data/page-storage';
import { ReceivedFiles } from '../shell/data/received';
import { JoinedNetwork } from '../shell/net/joined';
import type { VirtualNetwork } from '../shell/network';
import { RunningCalls } from '../shell/page/calls';
import { offerPush } from '../shell/page/push';
import type { PageMessage, Reply, ShellMessage } from '../shell/protocol';
import { Session } from '../shell/session';
import { forgetPlaces } from '../www/modules/gateway/presence';
import type { HostObject } from '../www/script/core/host';
import { XC } from '../www/script/core/host';

/** The page's end of the connection: what it sends, the session receives at once. */
class PageSocket extends EventEmitter {
  /**
   * The numbers of a real WebSocket: 1 is open and 3, set by close, is closed. callHostFunc
   * compares the two fields before it sends.
   */
  readonly OPEN = 1;
  readyState = 1;
  constructor(private readonly receive: (message: ShellMessage) => void) {
    super();
  }
  send(text: string): void {
    // Handed over in a later turn, so that an answer can't arrive while the call that asks for it
    // is still being made.
    setTimeout(() => this.receive(JSON.parse(text) as ShellMessage));
  }
  close(): void {
    // Set before the event, so that whoever listens for it already finds the socket closed.
    this.readyState = 3;
    this.emit('close');
  }
  terminate(): void {
    this.close();
  }
}

/**
 * Stands in for localStorage where the process has none. As there, a missing key reads as null,
 * not undefined.
 */
class MemoryStorage {
  readonly entries = new Map<string, string>();
  getItem = (key: string): string | null => this.entries.get(key) ?? null;
  setItem = (key: string, value: string): void => void this.entries.set(key, value);
  removeItem = (key: string): void => void this.entries.delete(key);
  clear = (): void => this.entries.clear();
}

export interface TestHost {
  /** What the app has put into the protected storage. */
  readonly credentials: Map<string, string>;
  /** Closes the app's sockets. As at the end of the real program, each call fails that is open or comes later. */
  close(): void;
}

/**
 * The close of 1 marks a last answer, by which reply also ends the call.
 */
const GONE = { error: 'The program has ended.', close: 1 };

/** No address outside `network` is ever reached. */
export function installTestHost(network: VirtualNetwork): TestHost {
  const page = globalThis as unknown as Record<string, unknown>;
  // Only what is missing is filled in. A storage from an earlier installation therefore stays,
  // with its entries, while the credentials below begin empty each time.
  page.window ??= globalThis;
  page.localStorage ??= new MemoryStorage();

  const credentials = new Map<string, string>();
  const received = mkdtempSync(join(tmpdir(), 'received-'));
  // To whoever asks through this proxy, the network owns every address. All other members are
  // those of the real network.
  const closed = new Proxy(network, { get: (home, name) => (name === 'owns' ? () => true : bound(home, name)) });
  const context = {
    network: new JoinedNetwork(closed),
    credentials: {
      ofRun: new Map(),
      entries: () => Object.fromEntries(credentials),
      get: (key: string) => credentials.get(key),
      // Writes into the same map that the returned TestHost shows, so a test sees at once what the
      // app has stored.
      set: async (key: string, value: string) => void credentials.set(key, value),
      remove: async (key: string) => void credentials.delete(key),
    },
    received: new ReceivedFiles(received, ''),
    app: join(fileURLToPath(import.meta.url), '../../www/app'),
    udp: new Sockets(),
    tcp: new Sockets(),
    web: new Sockets(),
    openOutside: () => {},
    exit: () => {},
  } as unknown as PageContext;

  const calls = new RunningCalls();
  // An answer without a close of 1 leaves the call open for more. The call is ended before the
  // callback runs, so the callback already finds its id given up.
  const reply = (id: number, result: Reply): void => {
    if (result.close === 1) calls.end(id);
    XC.callCallback(id, result);
  };
  const socket = new PageSocket((message) => {
    // The session answers with the number that begin gave the call, and idOf leads back to the
    // app's id. If there is none, the answer is dropped.
    const id = 'call' in message ? calls.idOf(message.call) : undefined;
    if (id !== undefined && 'result' in message) reply(id, message.result);
  });
  // Made before the app gets its host: a message that is emitted while nobody listens would be
  // lost.
  new Session(socket as unknown as WebSocket, context, { update: () => {} } as unknown as PageStorage);
  const host: HostObject = {
    getType: () => 'QT',
    callHostFunc(target, func, args, id) {
      if (socket.readyState !== socket.OPEN) {
        // Fails after this function has returned, as any other answer would come. Without an id
        // nobody waits for one, so nothing is told.
        if (id !== null) queueMicrotask(() => reply(id, GONE));
        return;
      }
      // The number is left out when no answer is wanted, so such a message opens no call.
      const call = { ...(id !== null && { call: calls.begin(id) }), target, func, args } as PageMessage;
      socket.emit('message', JSON.stringify(call));
    },
    releaseCallback: (id) => calls.end(id),
  };
  window.XCHost = host;
  offerPush('phone');
  // Nobody has been heard in this network yet.
  forgetPlaces();
  return {
    credentials,
    close() {
      // The socket goes first: if a failing call makes the app try again from its callback, the
      // new call finds it closed and fails as well, instead of staying open.
      socket.close();
      for (const id of calls.ids) reply(id, GONE);
      rmSync(received, { recursive: true, force: true });
    },
  };
}

/**
 * Methods are bound to the network itself, because called through the proxy they would have the
 * proxy as "this", on which private fields can't be read. The member is looked up at each read, so
 * one that a test has replaced meanwhile is found.
 */
function bound(home: VirtualNetwork, name: string | symbol): unknown {
  const member = Reflect.get(home, name);
  return typeof member === 'function' ? member.bind(home) : member;
}
