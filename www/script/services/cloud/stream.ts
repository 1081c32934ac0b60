/** HLS streams in a video element. All pieces come through the host: the page itself reaches no foreign address. */
import Hls, { type Loader, type LoaderCallbacks, type LoaderContext, type LoaderStats, LoadStats } from 'hls.js';
import { XC_https } from '../../core/shim';
import { request } from '../../core/web';

class HostLoader implements Loader<LoaderContext> {
  context: LoaderContext | null = null;
  readonly stats: LoaderStats = new LoadStats();

  load(context: LoaderContext, _configuration: unknown, callbacks: LoaderCallbacks<LoaderContext>): void {
    this.context = context;
    this.stats.loading.start = performance.now();
    receive(context).then(
      ({ url, data }) => {
        if (this.stats.aborted) return;
        const { loading } = this.stats;
        loading.first = loading.end = performance.now();
        this.stats.loaded = this.stats.total = typeof data === 'string' ? data.length : data.byteLength;
        callbacks.onSuccess({ url, data }, this.stats, context, null);
      },
      (error: Error) => {
        if (!this.stats.aborted) callbacks.onError({ code: 0, text: error.message }, context, null, this.stats);
      },
    );
  }
  abort(): void {
    this.stats.aborted = true;
  }
  destroy(): void {
    this.abort();
  }
}

interface Received {
  /** The address that has answered. */
  url: string;
  data: string | ArrayBuffer;
}
const MOST_REDIRECTS = 5;

/** Addresses in a list are relative to its own, so redirects are followed here, where the last one is known. */
async function receiveList(url: string, headers?: Record<string, string>, redirects = 0): Promise<Received> {
  const reply = await request({ url, headers, allowRedirect: false });
  const target = reply.headers.location ?? reply.headers.Location;
  if (reply.status >= 300 && reply.status < 400 && target && redirects < MOST_REDIRECTS)
    return receiveList(new URL(target, url).href, headers, redirects + 1);
  if (reply.status !== 200) throw new Error(`status ${reply.status}`);
  return { url, data: reply.text };
}

async function receive(context: LoaderContext): Promise<Received> {
  const { url, headers, rangeStart, rangeEnd, responseType } = context;
  if (responseType !== 'arraybuffer') return receiveList(url, headers);
  const range: Record<string, string> = rangeEnd ? { Range: `bytes=${rangeStart ?? 0}-${rangeEnd - 1}` } : {};
  const file = await new Promise<string | null>((resolve) =>
    XC_https.getFile(url, { headers: { ...headers, ...range } }, resolve),
  );
  if (!file) throw new Error('no data');
  const reply = await fetch(file);
  return { url, data: await reply.arrayBuffer() };
}

/** The result ends the stream. `failed` is told once, when nothing more can come. */
export function playStream(video: HTMLVideoElement, address: string, failed: () => void): () => void {
  if (!Hls.isSupported()) {
    video.src = address;
    return () => video.removeAttribute('src');
  }
  const stream = new Hls({ loader: HostLoader, enableWorker: false });
  stream.on(Hls.Events.ERROR, (_event, { fatal }) => fatal && failed());
  stream.loadSource(address);
  stream.attachMedia(video);
  return () => stream.destroy();
}
