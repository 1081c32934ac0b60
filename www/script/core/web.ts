/** Web requests of the app itself. They go through the host, which knows no cross-origin limits. */
import { XC } from './host';
import { logRequest } from './requestlog';

interface WebRequest {
  url: string;
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  /** Milliseconds; every request has an end. */
  timeout?: number;
  /** False for whoever has to know which address has answered. */
  allowRedirect?: boolean;
}
export interface WebReply {
  status: number;
  text: string;
  headers: Record<string, string>;
}

const TIMEOUT = 30_000;

/** Fails only when no reply came; what a status means is the caller's business. */
export async function request(asked: WebRequest): Promise<WebReply> {
  const tell = logRequest(asked);
  try {
    const reply = await send(asked);
    tell(reply);
    return reply;
  } catch (error) {
    tell(error);
    throw error;
  }
}

async function send({
  url,
  method = 'GET',
  headers,
  body,
  timeout = TIMEOUT,
  allowRedirect = true,
}: WebRequest): Promise<WebReply> {
  if (!XC.type) return requestByBrowser({ url, method, headers, body, timeout, allowRedirect });
  const reply = await XC.ask('httprequest', method.toLowerCase(), {
    url,
    allowRedirect,
    timeout,
    ...(headers && { headers }),
    ...(body !== undefined && { data: body }),
  });
  if (reply.status === undefined) throw new Error(reply.error || 'http request error');
  return { status: reply.status, text: reply.data ?? '', headers: reply.headers ?? {} };
}

async function requestByBrowser({
  url,
  timeout,
  allowRedirect,
  ...options
}: WebRequest & { timeout: number }): Promise<WebReply> {
  // Browsers keep to themselves where a redirect leads, so there is no reply to give.
  const redirect = allowRedirect ? 'follow' : 'error';
  const reply = await fetch(url, { ...options, redirect, signal: AbortSignal.timeout(timeout) });
  return { status: reply.status, text: await reply.text(), headers: Object.fromEntries(reply.headers) };
}

/** A file shipped with the app. */
export async function appFile(path: string): Promise<string> {
  const reply = await fetch(path);
  if (!reply.ok) throw new Error(`${path}: ${reply.status}`);
  return reply.text();
}
