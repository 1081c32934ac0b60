/** "httprequest": requests without a browser's limits on foreign origins, file downloads and uploads. */
import { readFile } from 'node:fs/promises';
import { sharedLimit } from '../net/joined';
import type { HttpReply, HttpRequest } from '../network';
import { toBytes, toText, WINDOWS } from '../text';
import type { Args, HostFunction, PageContext } from './call';
import { locate } from './files';

/** Gateways and services send some megabytes at most to the page itself, which must read them in one go. */
const LARGEST_TEXT = 16 * 1024 * 1024;
/** Firmware, pictures and videos. */
const LARGEST_FILE = 256 * 1024 * 1024;

const send =
  (method: string): HostFunction =>
  async (args, page) => {
    const { status, headers, body } = await request(page, method, args, bodyOf(args.data));
    return { status, headers, data: toText(body, args.encoding ?? charsetOf(headers)) };
  };

/** Only a file that the peer really gave is told: a page of an error is none. */
const download: HostFunction = async (args, page) => {
  const { status, headers, body } = await request(page, 'GET', args, undefined, LARGEST_FILE);
  if (status < 200 || status > 299) return { status, headers };
  return { status, headers, file: await page.received.add(body, headers['content-type']) };
};

const upload: HostFunction = async (args, page, tell) => {
  const { status, headers, body } = await request(page, 'POST', args, await readFile(await locate(args.file, page)));
  tell({ status, headers });
  if (body.length > 0) tell({ data: toText(body, charsetOf(headers)) });
  return { end: 1 };
};

export const httprequest: Record<string, HostFunction> = {
  get: send('GET'),
  post: send('POST'),
  put: send('PUT'),
  getFile: download,
  getFileUriEncoded: download,
  postFile: upload,
};

async function request(
  page: PageContext,
  method: string,
  args: Args,
  body?: Uint8Array,
  largestBody = LARGEST_TEXT,
): Promise<HttpReply> {
  const first: HttpRequest = {
    method,
    url: String(args.url),
    headers: headersOf(args.headers),
    body,
    timeout: Number(args.timeout) || undefined,
    allowRedirect: args.allowRedirect !== false,
    largestBody,
  };
  const timeLeft = sharedLimit(first.timeout);
  const reply = await page.network.http(first);
  if (reply.status !== 401 || !args.user || !/^basic\b/i.test(reply.headers['www-authenticate'] ?? '')) return reply;
  // Only now: a peer that asks for a digest (which the page computes) never gets to see the password.
  const login = Buffer.from(`${args.user}:${args.password ?? ''}`).toString('base64');
  return page.network.http({
    ...first,
    timeout: timeLeft(),
    headers: { ...first.headers, Authorization: `Basic ${login}` },
  });
}

/** The length is counted here, in bytes: pages count characters. */
function headersOf(given: unknown): Record<string, string> {
  const headers = Object.entries((given ?? {}) as Record<string, unknown>);
  const usable = headers.filter(([name, value]) => value != null && name.toLowerCase() !== 'content-length');
  return Object.fromEntries(usable.map(([name, value]) => [name, String(value)]));
}

function bodyOf(data: unknown): Uint8Array | undefined {
  return data === undefined || data === null || data === '' ? undefined : toBytes(data);
}

function charsetOf(headers: Record<string, string>): string | undefined {
  return /charset="?(iso-8859-1|windows-1252)\b/i.test(headers['content-type'] ?? '') ? WINDOWS : undefined;
}
