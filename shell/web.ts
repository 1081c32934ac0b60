/** Serves the built app, the host script and the files that the page has received. */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import type { Admission } from './admission';
import type { ReceivedFiles } from './data/received';
import type { VirtualNetwork } from './network';
import { hostScript } from './page-script';

/** Pictures and streams of cameras come from addresses anywhere; script comes from here only. */
const POLICY = [
  "default-src 'self'",
  "img-src 'self' data: blob: http: https:",
  "media-src 'self' data: blob: http: https:",
  "style-src 'self' 'unsafe-inline'",
  "connect-src 'self' ws://127.0.0.1:*",
  "frame-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'none'",
].join('; ');

const HEADERS = {
  'Content-Security-Policy': POLICY,
  'Cross-Origin-Resource-Policy': 'same-origin',
  'Referrer-Policy': 'same-origin',
  'X-Content-Type-Options': 'nosniff',
};

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

interface Site {
  admission: Admission;
  received: ReceivedFiles;
  /** The folder of the built app. */
  app: string;
  /** Files of it that are held in memory, by their paths. */
  scripts: Map<string, Buffer>;
  /** The app's page with its host object. */
  startPage(): Promise<string>;
  /** The simulated home, whose web servers a browser can't reach by their names. */
  home?: VirtualNetwork;
  /** Serves the app from its sources instead. */
  dev?(request: IncomingMessage, response: ServerResponse): void;
}

export async function serve(site: Site, request: IncomingMessage, response: ServerResponse): Promise<void> {
  try {
    for (const [name, value] of Object.entries(HEADERS)) response.setHeader(name, value);
    const path = pathOf(request);
    if (path === null || !site.admission.admits(request, path)) return refuse(response, 403);
    await answer(site, path, request, response);
  } catch {
    if (!response.headersSent) refuse(response, 404);
    else response.destroy();
  }
}

async function answer(site: Site, path: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
  response.setHeader('Cache-Control', 'no-store');
  if (path === '/') {
    if (site.dev) response.setHeader('Set-Cookie', site.admission.sourcesCookie);
    return send(response, '.html', await site.startPage());
  }
  if (path === '/host.js') return send(response, '.js', await hostScript());
  const received = site.received.find(path);
  if (received) return sendFile(response, received.path, received.type);
  const [, key, host, rest] = /^\/sim\/([^/]+)\/([^/]+)(\/.*)$/.exec(request.url ?? '') ?? [];
  if (key && host && rest) {
    if (!site.admission.admitsToHome(key)) return refuse(response, 403);
    if (site.home?.owns(host)) return forward(site.home, `http://${host}${rest}`, request, response);
  }
  if (site.dev) return site.admission.admitsToSources(request) ? site.dev(request, response) : refuse(response, 403);
  if (request.method !== 'GET') return refuse(response, 405);
  // The build puts a hash of the content into the names of its assets. Pictures have none, but rows draw them anew often.
  const isHashed = path.startsWith('/assets/');
  response.setHeader('Cache-Control', isHashed ? 'max-age=31536000, immutable' : 'max-age=600');
  const type = TYPES[extname(path)] ?? 'application/octet-stream';
  const script = site.scripts.get(path);
  if (script) response.writeHead(200, { 'Content-Type': type }).end(script);
  else await sendFile(response, join(site.app, path), type);
}

async function forward(home: VirtualNetwork, url: string, request: IncomingMessage, response: ServerResponse) {
  const headers = { 'content-type': request.headers['content-type'] ?? '' };
  const body = await buffer(request);
  const reply = await home.http({ method: request.method ?? 'GET', url, headers, body, allowRedirect: false });
  response.writeHead(reply.status, reply.headers).end(reply.body);
}

/** The decoded path, or null for one that tries to leave its folder. */
function pathOf(request: IncomingMessage): string | null {
  const path = decodeURIComponent((request.url ?? '/').split(/[?#]/)[0]!);
  return !path.startsWith('/') || /[\\\0]|(^|\/)\.\.(\/|$)/.test(path) ? null : path;
}

function send(response: ServerResponse, type: string, text: string): void {
  response.writeHead(200, { 'Content-Type': TYPES[type] }).end(text);
}

async function sendFile(response: ServerResponse, path: string, type: string): Promise<void> {
  const found = await stat(path);
  if (!found.isFile()) return refuse(response, 404);
  response.writeHead(200, { 'Content-Type': type, 'Content-Length': found.size });
  createReadStream(path)
    .on('error', () => response.destroy())
    .pipe(response);
}

function refuse(response: ServerResponse, status: 403 | 404 | 405): void {
  response.setHeader('Cache-Control', 'no-store');
  const text = {
    403: 'This address opens nothing. Use the one that the program told at its last start.',
    404: 'Not found.',
    405: '',
  };
  response.writeHead(status, { 'Content-Type': TYPES['.txt'] }).end(text[status]);
}
