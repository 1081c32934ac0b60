/** A network inside this program: web servers by host name, and datagrams between the app and whoever listens. */
import type {
  DatagramSocket,
  HttpReply,
  HttpRequest,
  Peer,
  StreamEvents,
  StreamSocket,
  VirtualNetwork,
} from '../shell/network';
import { HOME_WIFI } from './household';
import { type WebHandler, webRequest } from './web';

/** The private addresses of the home, none of which is ever looked for outside. */
const HOME_NETWORK = '10.23.42.';
const PHONE = `${HOME_NETWORK}2`;
const FIRST_FREE_PORT = 49_152;
/** Milliseconds after which a request has failed that sets no time itself. */
const PATIENCE = 60_000;

type Receive = (data: Uint8Array, from: Peer) => void;
/** Gets a datagram of an app, whose phone is in the Wi-Fi network `wifi`, and may answer it. */
type DatagramHandler = (text: string, answer: (text: string, from: string) => void, wifi: string) => void;
type SocketHandler = (url: string, events: StreamEvents, wifi: string) => StreamSocket;

/** The network as one phone sees it, which has its own place and ports there. */
export class HomeNetwork implements VirtualNetwork {
  /** The Wi-Fi network that the phone is in. */
  phoneWifi = HOME_WIFI.ssid;
  private readonly hosts: Map<string, WebHandler>;
  private readonly sockets: Map<string, SocketHandler>;
  private readonly listeners: Map<number, Set<DatagramHandler>>;
  private readonly bound = new Map<number, Receive>();
  private lastPort = FIRST_FREE_PORT;

  /** Another phone reaches the same hosts. */
  constructor(
    readonly address = PHONE,
    same?: HomeNetwork,
  ) {
    this.hosts = same?.hosts ?? new Map();
    this.sockets = same?.sockets ?? new Map();
    this.listeners = same?.listeners ?? new Map();
  }

  addHost(name: string, handler: WebHandler): void {
    this.hosts.set(name, handler);
  }
  removeHost(name: string): void {
    this.hosts.delete(name);
  }
  addWebSocket(host: string, handler: SocketHandler): void {
    this.sockets.set(host, handler);
  }
  /** For datagrams that the app sends to a port, whatever the address. */
  addListener(port: number, handler: DatagramHandler): void {
    const known = this.listeners.get(port);
    if (known) known.add(handler);
    else this.listeners.set(port, new Set([handler]));
  }

  /** Names that end in ".sim" stay here even when nobody has them. */
  owns(host: string): boolean {
    return this.hosts.has(host) || host.endsWith('.sim') || host.startsWith(HOME_NETWORK) || host === '255.255.255.255';
  }

  async http(request: HttpRequest): Promise<HttpReply> {
    const { hostname } = new URL(request.url);
    const handler = this.hosts.get(hostname);
    if (!handler) throw new Error(`nobody is at ${hostname}`);
    return within(
      request.timeout ?? PATIENCE,
      Promise.resolve(handler({ ...webRequest(request), wifi: this.phoneWifi })),
    );
  }

  async bindDatagram(port: number, _family: 'ipv4' | 'ipv6', receive: Receive): Promise<DatagramSocket> {
    const own = port || ++this.lastPort;
    if (this.bound.has(own)) throw Object.assign(new Error(`port ${own} is in use`), { code: 'EADDRINUSE' });
    this.bound.set(own, receive);
    return {
      send: async (data, to) => {
        const text = new TextDecoder().decode(data);
        const answer = (words: string, from: string): void => this.tell(own, words, { address: from, port: to.port });
        for (const handler of this.listeners.get(to.port) ?? []) handler(text, answer, this.phoneWifi);
      },
      close: () => {
        if (this.bound.get(own) === receive) this.bound.delete(own);
      },
    };
  }

  /** A datagram to the app. It is lost when the app does not listen. */
  tell(port: number, text: string, from: Peer): void {
    setTimeout(() => this.bound.get(port)?.(new TextEncoder().encode(text), from));
  }

  async connectTcp({ address, port }: Peer): Promise<StreamSocket> {
    throw new Error(`${address}:${port} refuses the connection`);
  }
  async connectWebSocket(url: string, events: StreamEvents): Promise<StreamSocket> {
    const { hostname } = new URL(url);
    const handler = this.sockets.get(hostname);
    if (!handler) throw new Error(`${hostname} refuses the connection`);
    return handler(url, events, this.phoneWifi);
  }
}

function within<T>(milliseconds: number, promise: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('timeout')), milliseconds);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
