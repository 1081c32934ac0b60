/** Who may talk to the shell: only the page that was opened with this start's secret, and only from its own origin. */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

export type Verdict = 'admit' | 'refuse' | { setCookie: string; goTo: string };

export class Admission {
  private readonly secret = randomBytes(24).toString('base64url');
  private readonly tickets = new Set<string>();

  constructor(private readonly port: number) {}

  get origin(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  /** The address that admits a page for as long as the shell runs. */
  get url(): string {
    return `${this.origin}/?key=${this.secret}`;
  }

  /** An address that admits once: other users of the computer can read a browser's command line. */
  ticketUrl(): string {
    const ticket = randomBytes(24).toString('base64url');
    this.tickets.add(ticket);
    return `${this.origin}/?key=${ticket}`;
  }

  judge(request: IncomingMessage): Verdict {
    if (!this.isOwnPage(request)) return 'refuse';
    const address = new URL(request.url ?? '/', this.origin);
    if (address.searchParams.has('key')) return this.exchangeKey(address);
    return this.hasCookie(request) ? 'admit' : 'refuse';
  }

  /** A web socket is opened by the page alone, never by typing an address, so it must name its origin. */
  admitsSocket(request: IncomingMessage): boolean {
    return request.headers.origin === this.origin && this.isOwnPage(request) && this.hasCookie(request);
  }

  /** The host name is checked as well: a foreign name that resolves to this computer would pass for the same origin. */
  private isOwnPage({ headers }: IncomingMessage): boolean {
    const site = headers['sec-fetch-site'];
    return (
      headers.host === `127.0.0.1:${this.port}` &&
      (headers.origin === undefined || headers.origin === this.origin) &&
      (site === undefined || site === 'same-origin' || site === 'none')
    );
  }

  /** Cookies know no ports: the name tells the shells of one computer apart. */
  private get cookieName(): string {
    return `shell-${this.port}`;
  }

  private hasCookie({ headers }: IncomingMessage): boolean {
    const cookies = (headers.cookie ?? '').split(';').map((cookie) => cookie.trim());
    return cookies.some((cookie) => same(cookie, `${this.cookieName}=${this.secret}`));
  }

  /** The key moves from the address into a cookie that no script can read. */
  private exchangeKey(address: URL): Verdict {
    const key = address.searchParams.get('key') ?? '';
    if (!same(key, this.secret) && !this.tickets.delete(key)) return 'refuse';
    address.searchParams.delete('key');
    return {
      setCookie: `${this.cookieName}=${this.secret}; Path=/; HttpOnly; SameSite=Strict`,
      goTo: address.href,
    };
  }
}

function same(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
