/**
 * Who may talk to the shell: only the page that was opened with this start's key. No cookie holds the key: cookies go
 * to every port of this computer, and so to the programs of its other users.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

const newKey = (): string => randomBytes(24).toString('base64url');

export class Admission {
  private readonly key = newKey();
  /** Opens the simulated home alone: its addresses go to browsers, whose command lines others can read. */
  private readonly homeKey = newKey();
  /** Opens the sources of the app alone, when they are served. Scripts load each other, and only a cookie goes along. */
  private readonly sourcesKey = newKey();

  constructor(private readonly port: number) {}

  get origin(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  /** The address that admits a page for as long as the shell runs. */
  get url(): string {
    return `${this.origin}/?key=${this.key}`;
  }

  /** The address of a web server of the simulated home. The key is a part of its path, so that links keep it. */
  simulated(host: string): string {
    return `${this.origin}/sim/${this.homeKey}/${host}/`;
  }

  /**
   * The start page holds the user's records and wants the key. The files that it loads are the same for everybody, or
   * have names that nobody guesses.
   */
  admits(request: IncomingMessage, path: string): boolean {
    if (!this.isForThisPort(request)) return false;
    if (path === '/') return this.hasKey(request);
    const site = request.headers['sec-fetch-site'];
    return site === undefined || site === 'same-origin' || site === 'none';
  }

  /** A web socket is opened by the page alone, never by typing an address, so it must name its origin. */
  admitsSocket(request: IncomingMessage): boolean {
    return request.headers.origin === this.origin && this.isForThisPort(request) && this.hasKey(request);
  }

  admitsToHome(key: string): boolean {
    return isSame(key, this.homeKey);
  }

  get sourcesCookie(): string {
    return `${this.cookieName}=${this.sourcesKey}; HttpOnly; SameSite=Strict`;
  }
  admitsToSources({ headers }: IncomingMessage): boolean {
    const cookies = (headers.cookie ?? '').split('; ');
    return cookies.some((cookie) => isSame(cookie, `${this.cookieName}=${this.sourcesKey}`));
  }
  private get cookieName(): string {
    return `sources-${this.port}`;
  }

  private hasKey(request: IncomingMessage): boolean {
    return isSame(new URL(request.url ?? '/', this.origin).searchParams.get('key') ?? '', this.key);
  }

  /** The host name is checked as well: a foreign name that resolves to this computer would pass for the same origin. */
  private isForThisPort({ headers }: IncomingMessage): boolean {
    return (
      headers.host === `127.0.0.1:${this.port}` && (headers.origin === undefined || headers.origin === this.origin)
    );
  }
}

function isSame(given: string, key: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(key)];
  return a.length === b.length && timingSafeEqual(a, b);
}
