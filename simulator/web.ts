/** What a simulated web server works with: one request, and short ways to say a reply. */
import type { HttpReply, HttpRequest } from '../shell/network';

export interface WebRequest {
  method: string;
  url: URL;
  path: string;
  query: URLSearchParams;
  headers: Record<string, string>;
  body: string;
  /** The Wi-Fi network of the phone that asks. */
  wifi?: string;
}
export type WebHandler = (request: WebRequest) => HttpReply | Promise<HttpReply>;

export function webRequest({ method, url, headers, body }: HttpRequest): WebRequest {
  const parsed = new URL(url);
  return {
    method: method.toUpperCase(),
    url: parsed,
    path: decodeURIComponent(parsed.pathname),
    query: parsed.searchParams,
    headers: Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])),
    body: new TextDecoder().decode(body),
  };
}

/** The request's login: the name, a colon and the password. */
export function loginOf({ headers }: WebRequest): string {
  const [, coded = ''] = /^Basic (.+)$/.exec(headers.authorization ?? '') ?? [];
  return Buffer.from(coded, 'base64').toString('utf8');
}

export function reply(text: string, type: string, status = 200, headers: Record<string, string> = {}): HttpReply {
  const body = new TextEncoder().encode(text);
  return { status, headers: { 'content-type': `${type}; charset=utf-8`, ...headers }, body };
}
export const json = (value: unknown, status = 200): HttpReply =>
  reply(JSON.stringify(value ?? null), 'application/json', status);
/** How the maker's services and gateways wrap what they answer. */
export const success = (value: unknown): HttpReply => json({ XC_SUC: value });
export const refusal = (msg: string): HttpReply => json({ XC_ERR: { code: '000001', msg } });
export const html = (markup: string, status = 200): HttpReply => reply(markup, 'text/html', status);
export const notFound = (): HttpReply => html('<h1>Not found</h1>', 404);

export const escaped = (text: unknown): string =>
  String(text).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

/** Routes by method and path: "GET /eula". A path that ends in "/" also takes what lies below it. */
export function routes(table: Record<string, WebHandler>): WebHandler {
  const entries = Object.entries(table).map(([route, handler]) => {
    const [method, path = '/'] = route.split(' ');
    return { method, path, handler };
  });
  return (request) => {
    const found = entries.find(
      ({ method, path }) =>
        method === request.method &&
        (path === request.path || (path.length > 1 && path.endsWith('/') && request.path.startsWith(path))),
    );
    return found ? found.handler(request) : notFound();
  };
}
