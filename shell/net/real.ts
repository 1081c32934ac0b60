/** The computer's own network. */
import { createSocket } from 'node:dgram';
import http from 'node:http';
import https from 'node:https';
import { connect } from 'node:net';
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os';
import type { ConnectionOptions } from 'node:tls';
import { promisify } from 'node:util';
import { brotliDecompress, gunzip, inflate } from 'node:zlib';
import WebSocket from 'ws';
import type { DatagramSocket, HttpReply, HttpRequest, Network, Peer, StreamEvents, StreamSocket } from '../network';
import { Acquaintances } from './acquaintances';
import { trustIn } from './trust';

/** A peer that says nothing for so long is given up, also when the caller set no limit. */
const SILENCE = 60_000;

const TOO_LARGE = 'reply too large';

const DECODERS: Record<string, (data: Uint8Array, options: { maxOutputLength?: number }) => Promise<Buffer>> = {
  gzip: promisify(gunzip),
  deflate: promisify(inflate),
  br: promisify(brotliDecompress),
};

export class RealNetwork implements Network {
  private readonly acquaintances = new Acquaintances();
  private readonly trust = trustIn(process.env.NODE_EXTRA_CA_CERTS);

  async http(request: HttpRequest): Promise<HttpReply> {
    this.acquaintances.add(new URL(request.url).hostname);
    const reply = await exchange(request, this.trust);
    return { ...reply, body: await unpacked(reply, request.largestBody) };
  }

  async bindDatagram(
    port: number,
    family: 'ipv4' | 'ipv6',
    receive: (data: Uint8Array, from: Peer) => void,
  ): Promise<DatagramSocket> {
    // Gateways tell everybody at one port, so programs share it. A free port (0) must be this one's alone.
    const socket = createSocket({ type: family === 'ipv6' ? 'udp6' : 'udp4', reuseAddr: port !== 0 });
    await new Promise<void>((resolve, reject) => {
      socket.once('error', reject);
      socket.bind(port, () => {
        socket.off('error', reject);
        resolve();
      });
    });
    socket.on('error', (error) => console.error(`UDP port ${port}: ${error.message}`));
    socket.on('message', (data, { address, port }) => {
      if (this.acquaintances.admits(address)) receive(data, { address, port });
    });
    if (family === 'ipv4') socket.setBroadcast(true);
    return {
      send: (data, to) => {
        this.acquaintances.add(to.address);
        const send = (address: string): Promise<void> =>
          new Promise((resolve, reject) => {
            socket.send(data, to.port, address, (error) => (error ? reject(error) : resolve()));
          });
        return Promise.any(receiversOf(to.address).map(send)).catch(({ errors }: AggregateError) => {
          throw errors[0];
        });
      },
      close: () => socket.close(),
    };
  }

  connectTcp(to: Peer, timeout: number, events: StreamEvents): Promise<StreamSocket> {
    return new Promise((resolve, reject) => {
      const socket = connect({ host: to.address, port: to.port });
      const limit = setTimeout(() => {
        events.timeout?.();
        socket.destroy(new Error('timeout'));
      }, timeout);
      socket.once('error', reject);
      socket.once('close', () => clearTimeout(limit));
      socket.once('connect', () => {
        clearTimeout(limit);
        socket.off('error', reject);
        socket.on('error', (error) => events.error(error.message));
        socket.on('data', (data) => events.data(data));
        socket.on('close', () => events.closed());
        resolve({ write: (data) => void socket.write(data), close: () => socket.destroySoon() });
      });
    });
  }

  connectWebSocket(url: string, events: StreamEvents): Promise<StreamSocket> {
    return new Promise((resolve, reject) => {
      const socket = new WebSocket(url, { ...this.trust, handshakeTimeout: SILENCE });
      socket.once('error', reject);
      socket.once('open', () => {
        socket.off('error', reject);
        socket.on('error', (error) => events.error(error.message));
        socket.on('close', () => events.closed());
        resolve({ write: (data) => socket.send(data, { binary: false }), close: () => socket.close() });
      });
      socket.on('message', (data) => events.data(data as Buffer));
    });
  }
}

const EVERYONE = '255.255.255.255';

/** "Everyone" goes out by the default route alone: a computer in several networks, or without a router, asks in each. */
function receiversOf(address: string): string[] {
  if (address !== EVERYONE) return [address];
  const own = Object.values(networkInterfaces()).flatMap((addresses = []) => addresses);
  const networks = own.filter(({ family, internal }) => family === 'IPv4' && !internal).map(broadcastOf);
  return [...new Set([EVERYONE, ...networks])];
}
function broadcastOf({ address, netmask }: NetworkInterfaceInfo): string {
  const mask = netmask.split('.').map(Number);
  return address
    .split('.')
    .map((part, place) => Number(part) | (~mask[place]! & 255))
    .join('.');
}

async function unpacked({ headers, body }: HttpReply, maxOutputLength?: number): Promise<Uint8Array> {
  const decode = body.length > 0 && DECODERS[headers['content-encoding'] ?? ''];
  if (!decode) return body;
  return decode(body, { maxOutputLength }).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ERR_BUFFER_TOO_LARGE' ? new Error(TOO_LARGE) : error;
  });
}

/** One request and its reply, as they are on the wire. Redirects are the caller's business. */
function exchange(request: HttpRequest, trust: ConnectionOptions): Promise<HttpReply> {
  return new Promise((resolve, reject) => {
    const url = new URL(request.url);
    const { request: open } = url.protocol === 'https:' ? https : http;
    // A connection of its own for each request: small web servers close idle ones without a word.
    const { method, headers } = request;
    const options = { ...trust, method, headers, agent: false, rejectUnauthorized: true };
    let isAnswered = false;
    const sent = open(url, options, (reply) => {
      isAnswered = true;
      const parts: Buffer[] = [];
      let size = 0;
      reply.on('data', (part: Buffer) => {
        parts.push(part);
        size += part.length;
        if (size > (request.largestBody ?? Number.POSITIVE_INFINITY)) sent.destroy(new Error(TOO_LARGE));
      });
      reply.on('error', reject);
      reply.on('end', () =>
        resolve({ status: reply.statusCode ?? 0, headers: flat(reply.headers), body: Buffer.concat(parts) }),
      );
    });
    // Who never took the connection can't have carried anything out: the app may ask again on another way.
    const giveUp = () => void sent.destroy(new Error(sent.socket?.connecting === false ? 'timeout' : 'no connection'));
    // Timers may stand still while the computer sleeps: nobody expects any more what it would send on waking.
    const latest = Date.now() + (request.timeout ?? SILENCE);
    sent.on('socket', (socket) => socket.once('connect', () => Date.now() > latest && giveUp()));
    const limit = request.timeout ? setTimeout(giveUp, request.timeout) : undefined;
    if (!limit) sent.setTimeout(SILENCE, giveUp);
    sent.on('error', reject);
    sent.on('close', () => {
      clearTimeout(limit);
      // So ends a reply that switches to another protocol: it counts neither as an answer nor as an error.
      if (!isAnswered) reject(new Error('no answer'));
    });
    sent.end(request.body);
  });
}

function flat(headers: http.IncomingHttpHeaders): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, String(value)]));
}
