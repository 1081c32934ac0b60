/** One hub or device on the home's network. All vendors are spoken to in one form: an operation and its values. */
import { BASE64 } from '../../script/core/base64';
import { NO_ANSWER } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import {
  asJson,
  asWord,
  type Fields,
  isPlainRecord,
  isRecord,
  odd,
  openRecordOf,
  optional,
  type Reader,
  type RecordOf,
} from '../../script/core/readers';
import { request } from '../../script/core/web';

/** The port of peers without a secret, and that of those that take a login or a token. */
export const WEB_PORT = 80;
export const SECURE_PORT = 443;

interface PeerAddress {
  ip?: string;
  /** The same for all peers of a vendor, unless they tell another. */
  port: number;
  user?: string;
  password?: string;
  token?: string;
}
export type PeerCallback<T = unknown> = (error: Error | null, result?: T) => void;

/** The peer says why it won't. The message is its own and may be shown to the user. */
export class PeerRefusal extends Error {}

/** The host doesn't trust the certificate by which the peer proves itself, and has asked it nothing. */
export const isUnproven = (error: unknown): boolean => /certificate/i.test(String(Object(error).message));

const TIMEOUT = 10_000;

export class LanPeer {
  constructor(readonly at: PeerAddress) {}

  /** Fails with the peer's refusal, with an `OddAnswer`, or with any other error when no answer came. */
  async ask<T>(operation: string, read: Reader<T>, values: readonly unknown[] = [], timeout = TIMEOUT): Promise<T> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    const { ip } = this.at;
    if (!ip) throw new Error('no address');
    // A stored port may have come from elsewhere, and anything but a number could lead to another host.
    const port = Number(this.at.port);
    const login = this.authorization();
    const isSecure = port === SECURE_PORT || 'Authorization' in login;
    const url = `${isSecure ? 'https' : 'http'}://${ip}:${port}/${operation}`;
    const headers = { 'Content-Type': 'application/json', ...login };
    const body = JSON.stringify(values);
    const { status, text } = await request({ url, method: 'POST', headers, body, timeout }).catch((error: Error) => {
      throw Object.assign(error, { code: NO_ANSWER });
    });
    const answer = asJson(text);
    try {
      return status < 400 ? read(answer) : odd(`success, but status ${status}`);
    } catch (error) {
      const words = wordsIn(answer);
      throw words ? new PeerRefusal(words) : error;
    }
  }

  private authorization(): Record<string, string> {
    const { user = '', password, token } = this.at;
    if (token) return { Authorization: `Bearer ${token}` };
    return password ? { Authorization: `Basic ${BASE64.encode(`${user}:${password}`)}` } : {};
  }
}

/** Refusals come in several forms; their words are under one of these names. Some give a code alone. */
const WORDS = ['message', 'error', 'XC_ERR', 'msg', 'text'];
const isRefusal = (answer: unknown): boolean =>
  isRecord(answer) && (!!(answer.error || answer.XC_ERR) || wordsIn(answer) !== '');
function wordsIn(answer: unknown): string {
  if (!isRecord(answer)) return '';
  const told = WORDS.map((name) => answer[name]).find(Boolean);
  return typeof told === 'string' ? told : wordsIn(told);
}

/** A command was carried out unless the answer says no. */
export const asDone: Reader<undefined> = (told) =>
  told === false || isRefusal(told) ? odd('confirmation') : undefined;

/** Nothing for a value that the peer doesn't know or tells in another form. Only a refusal fails. */
export const unlessRefused =
  <T>(read: Reader<T>): Reader<T | undefined> =>
  (answer) =>
    isRefusal(answer) ? odd('answer') : optional(read)(answer);
export const partsOf =
  <F extends Fields>(fields: F): Reader<RecordOf<F>> =>
  (answer) =>
    isPlainRecord(answer) && !isRefusal(answer) ? (openRecordOf(fields)(answer) as RecordOf<F>) : odd('record');

/** A device without a name is called by its address. */
export const withName =
  <T extends { name?: string; address?: string }>(read: Reader<T>): Reader<T & { name: string }> =>
  (answer) => {
    const device = read(answer);
    return { ...device, name: device.name ?? asWord(device.address) };
  };
