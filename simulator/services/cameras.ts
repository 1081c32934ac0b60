/** The simulated cameras: pictures of a drive with a passing car, and a short film of it. */
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Resvg } from '@resvg/resvg-js';
import type { HttpReply } from '../../shell/network';
import type { Home } from '../home';
import { notFound, reply, routes, type WebRequest } from '../web';

const HOST = 'cameras.cloud.sim';
const TOKEN = 'camera-token';
/** Milliseconds that the car needs to pass. */
const PASSING = 6000;
const MINUTE = 60;

const now = (): number => Math.floor(Date.now() / 1000);
/** It sends the player on to where the film lies. */
const FILM = { url: `https://${HOST}/live?film=drive` };

/** By the last part of the address; all are about one camera. */
const ANSWERS: Record<string, (request: WebRequest) => unknown> = {
  live_preview: () => ({ host: HOST, token: TOKEN, url: dataUrl(Date.now()) }),
  live_stream: () => FILM,
  record_stream: () => FILM,
  record_preview: ({ query }) => ({ url: dataUrl(Number(query.get('time'))) }),
  /** Something passes every ten minutes. */
  events: ({ body }) => {
    const { limit = 20, page_marker } = JSON.parse(body);
    // A marker that comes back as a text instead of a number counts as none.
    const newest = Number(
      (typeof page_marker === 'number' && page_marker) || Math.floor(now() / (10 * MINUTE)) * 10 * MINUTE,
    );
    const items = Array.from({ length: limit / 2 }, (_, index) => newest - index * 10 * MINUTE).flatMap((time) => [
      { type: 'camera/motion/started', time },
      { type: 'camera/motion/finished', time: time + 20 },
    ]);
    return { items, next_page: newest - (limit / 2) * 10 * MINUTE };
  },
  records: ({ query }) => {
    const [start, end] = [Number(query.get('start_time')), Number(query.get('end_time'))];
    const pieces = [];
    for (let time = Math.ceil(start / MINUTE) * MINUTE; time < end; time += 10 * MINUTE) {
      pieces.push({ start_time: time * 1000 + 1, duration: PASSING });
    }
    return pieces;
  },
  app: () => ({ url: 'doorbird://live' }),
  /** What a doorbell has seen, the oldest first. Not every event has a film. */
  history: ({ query }) =>
    ['ready', 'ready', 'failed', 'ready', 'processing']
      .map((status, id) => ({ id, created_at: new Date((now() + (id - 5) * MINUTE) * 1000), recording: { status } }))
      .filter(({ id }) => id < Number(query.get('older_than') ?? 5)),
  recording: () => ({ url: `https://${HOST}/film/drive.mp4` }),
};

export function cameraAnswer(request: WebRequest): unknown {
  return ANSWERS[request.path.split('/').at(-1) ?? '']?.(request);
}

export function addCameras(home: Home): void {
  const film = filmPieces();
  const list = film.slice(1).map((_, index) => `#EXTINF:2.0,\n${index + 1}.mp4`);
  const head = '#EXTM3U\n#EXT-X-VERSION:7\n#EXT-X-TARGETDURATION:3\n#EXT-X-PLAYLIST-TYPE:VOD\n#EXT-X-MAP:URI="0.mp4"';
  home.addHost(
    HOST,
    routes({
      'GET /cameras/': ({ headers }) =>
        headers.authorization === `Bearer ${TOKEN}` ? bytes(picture(Date.now()), 'image/png') : notFound(),
      'GET /live': () => reply('', 'text/plain', 302, { location: '/film/drive.m3u8' }),
      'GET /film/drive.m3u8': () =>
        reply([head, ...list, '#EXT-X-ENDLIST', ''].join('\n'), 'application/vnd.apple.mpegurl'),
      'GET /film/drive.mp4': () => bytes(Buffer.concat(film), 'video/mp4'),
      'GET /film/': ({ path }) => {
        const piece = film[Number.parseInt(path.slice('/film/'.length), 10)];
        return piece ? bytes(piece, 'video/mp4') : notFound();
      },
    }),
  );
}

const bytes = (body: Uint8Array, type: string): HttpReply => ({ status: 200, headers: { 'content-type': type }, body });

/** What describes the film comes first, then its pieces, each a "moof" box and its data. */
function filmPieces(): Uint8Array[] {
  const film = readFileSync(join(dirname(fileURLToPath(import.meta.url)), 'drive.mp4'));
  const starts = [0];
  for (let place = 0; place < film.length; place += film.readUInt32BE(place)) {
    if (film.toString('latin1', place + 4, place + 8) === 'moof') starts.push(place);
  }
  return starts.map((start, index) => film.subarray(start, starts[index + 1]));
}

const dataUrl = (time: number): string => `data:image/png;base64,${Buffer.from(picture(time)).toString('base64')}`;

function picture(time: number): Uint8Array {
  const x = -44 + ((time % PASSING) / PASSING) * 364;
  return new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="640" height="360">
<path fill="#9db8cf" d="M0 0h320v100H0z"/><path fill="#6f8a5a" d="M0 100h320v80H0z"/>
<path fill="#77716b" d="M130 100h60l80 80H50z"/><path fill="#b5533c" d="M20 60h70v45H20z"/>
<path fill="#7c3a2c" d="M12 60l43-25 43 25z"/>
<g transform="translate(${x.toFixed(1)} 108)"><path fill="#2f4b7c" d="M0 10h9V0h24v10h11v14H0z"/>
<circle cx="9" cy="25" r="5" fill="#222"/><circle cx="34" cy="25" r="5" fill="#222"/></g></svg>`)
    .render()
    .asPng();
}
