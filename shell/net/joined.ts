/** The network that the page sees: the simulated home answers for its own addresses, the real one for all others. */
import type {
  DatagramSocket,
  HttpReply,
  HttpRequest,
  Network,
  Peer,
  StreamEvents,
  StreamSocket,
  VirtualNetwork,
} from '../network';
import { RealNetwork } from './real';

const MOST_REDIRECTS = 10;

/** What is left of a time limit that several requests share. */
export function sharedLimit(timeout?: number): () => number | undefined {
  const end = Date.now() + (timeout ?? 0);
  return () => timeout && Math.max(1, end - Date.now());
}

export class JoinedNetwork implements Network {
  private readonly real = new RealNetwork();

  constructor(readonly home?: VirtualNetwork) {}

  private at(host: string): Network {
    return this.home?.owns(host) ? this.home : this.real;
  }

  async http(request: HttpRequest): Promise<HttpReply> {
    const timeLeft = sharedLimit(request.timeout);
    let step = request;
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
      const url = new URL(step.url);
      if (url.protocol !== 'http:' && url.protocol !== 'https:') throw new Error(`no web address: ${url.protocol}`);
      const reply = await this.at(hostOf(url)).http({ ...step, timeout: timeLeft(), allowRedirect: false });
      const next = request.allowRedirect ? redirected(step, reply) : null;
      if (!next) return reply;
      step = next;
    }
    throw new Error('too many redirects');
  }

  /** With a simulated home all state messages are its own: the ports of the computer stay free. */
  bindDatagram(
    port: number,
    family: 'ipv4' | 'ipv6',
    receive: (data: Uint8Array, from: Peer) => void,
  ): Promise<DatagramSocket> {
    return (this.home ?? this.real).bindDatagram(port, family, receive);
  }

  connectTcp(to: Peer, timeout: number, events: StreamEvents): Promise<StreamSocket> {
    return this.at(to.address).connectTcp(to, timeout, events);
  }

  async connectWebSocket(url: string, events: StreamEvents): Promise<StreamSocket> {
    return this.at(hostOf(new URL(url))).connectWebSocket(url, events);
  }
}

function hostOf(url: URL): string {
  return url.hostname.replace(/^\[|\]$/g, '');
}

/** The request that the reply asks for, or null. Credentials stay with the peer that they were meant for. */
function redirected(request: HttpRequest, reply: HttpReply): HttpRequest | null {
  const target = reply.headers.location;
  if (!target || ![301, 302, 303, 307, 308].includes(reply.status)) return null;
  const url = new URL(target, request.url);
  const sameOrigin = url.origin === new URL(request.url).origin;
  const headers = Object.entries(request.headers).filter(
    ([name]) => sameOrigin || !['authorization', 'cookie', 'host'].includes(name.toLowerCase()),
  );
  const next = { ...request, url: url.href, headers: Object.fromEntries(headers) };
  const keepsMethod = reply.status >= 307 || request.method === 'GET' || request.method === 'HEAD';
  return keepsMethod ? next : { ...next, method: 'GET', body: undefined };
}
