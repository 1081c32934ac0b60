/** The computer's own network. */
import { createSocket } from 'node:dgram';
import http from 'node:http';
import https from 'node:https';
import { connect } from 'node:net';
import { promisify } from 'node:util';
import { brotliDecompress, gunzip, inflate } from 'node:zlib';
import WebSocket from 'ws';
import type { DatagramSocket, HttpReply, HttpRequest, Network, Peer, StreamEvents, StreamSocket } from '../network';

/** A peer that says nothing for so long is given up, also when the caller set no limit. */
const SILENCE = 60_000;
const LARGEST_BODY = 256 * 1024 * 1024;

const DECODERS: Record<string, (data: Uint8Array, options: { maxOutputLength: number }) => Promise<Buffer>> = {
  gzip: promisify(gunzip),
  deflate: promisify(inflate),
  br: promisify(brotliDecompress),
};

export class RealNetwork implements Network {
  async http(request: HttpRequest): Promise<HttpReply> {
    const { status, headers, body } = await exchange(request);
    const decode = body.length > 0 && DECODERS[headers['content-encoding'] ?? ''];
    return { status, headers, body: decode ? await decode(body, { maxOutputLength: LARGEST_BODY }) : body };
  }

  async bindDatagram(
    port: number,
    family: 'ipv4' | 'ipv6',
    receive: (data: Uint8Array, from: Peer) => void,
  ): Promise<DatagramSocket> {
    const socket = createSocket({ type: family === 'ipv6' ? 'udp6' : 'udp4' });
    await new Promise<void>((resolve, reject) => {
      socket.once('error', reject);
      socket.bind(port, () => {
        socket.off('error', reject);
        resolve();
      });
    });
    socket.on('error', (error) => console.error(`UDP port ${port}: ${error.message}`));
    socket.on('message', (data, { address, port }) => receive(data, { address, port }));
    if (family === 'ipv4') socket.setBroadcast(true);
    return {
      send: (data, to) =>
        new Promise((resolve, reject) => {
          socket.send(data, to.port, to.address, (error) => (error ? reject(error) : resolve()));
        }),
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
      const socket = new WebSocket(url, { handshakeTimeout: SILENCE });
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

/** One request and its reply, as they are on the wire. Redirects are the caller's business. */
function exchange(request: HttpRequest): Promise<HttpReply> {
  return new Promise((resolve, reject) => {
    const url = new URL(request.url);
    const { request: open } = url.protocol === 'https:' ? https : http;
    // A connection of its own for each request: small web servers close idle ones without a word.
    const options = { method: request.method, headers: request.headers, agent: false, rejectUnauthorized: true };
    const sent = open(url, options, (reply) => {
      const parts: Buffer[] = [];
      let size = 0;
      reply.on('data', (part: Buffer) => {
        parts.push(part);
        size += part.length;
        if (size > LARGEST_BODY) sent.destroy(new Error('reply too large'));
      });
      reply.on('error', reject);
      reply.on('end', () =>
        resolve({ status: reply.statusCode ?? 0, headers: flat(reply.headers), body: Buffer.concat(parts) }),
      );
    });
    const giveUp = () => void sent.destroy(new Error('timeout'));
    const limit = request.timeout ? setTimeout(giveUp, request.timeout) : undefined;
    if (!limit) sent.setTimeout(SILENCE, giveUp);
    sent.on('error', reject);
    sent.on('close', () => clearTimeout(limit));
    sent.end(request.body);
  });
}

function flat(headers: http.IncomingHttpHeaders): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, String(value)]));
}
