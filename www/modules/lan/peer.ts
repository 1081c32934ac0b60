/** One hub or device on the home's network. All vendors are spoken to in one form: an operation and its values. */
import { BASE64 } from '../../script/core/base64';
import { MDemoHandler } from '../../script/core/modes';
import { request } from '../../script/core/web';

export interface PeerAddress {
  ip?: string;
  port?: number;
  user?: string;
  password?: string;
  token?: string;
}
export type Answer<T = unknown> = (error: Error | null, result?: T) => void;

const TIMEOUT = 10_000;

export class LanPeer {
  constructor(readonly at: PeerAddress) {}

  async ask<T>(operation: string, values: readonly unknown[] = [], timeout = TIMEOUT): Promise<T> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    const { ip } = this.at;
    if (!ip) throw new Error('no address');
    // Whoever answers a search names the port too, and anything but a number could lead to another host.
    const port = Number(this.at.port || 80);
    const url = `${port === 443 ? 'https' : 'http'}://${ip}${port === 80 || port === 443 ? '' : `:${port}`}`;
    const headers = { 'Content-Type': 'application/json', ...this.authorization() };
    const body = JSON.stringify(values);
    const reply = await request({ url: `${url}/${operation}`, method: 'POST', headers, body, timeout });
    const answer = reply.text ? JSON.parse(reply.text) : null;
    if (reply.status >= 400) throw new Error(String(answer?.message ?? `status ${reply.status}`));
    return answer as T;
  }

  private authorization(): Record<string, string> {
    const { user = '', password, token } = this.at;
    if (token) return { Authorization: `Bearer ${token}` };
    return password ? { Authorization: `Basic ${BASE64.encode(`${user}:${password}`)}` } : {};
  }
}

/** For callers that wait with a callback. */
export function tell<T>(answer: Promise<T>, done?: Answer<T>): void {
  answer.then(
    (result) => done?.(null, result),
    (error: Error) => done?.(error),
  );
}
