/** Operations of web services, each written down as one row, and the one way in which they are all sent. */
import { asText, isPlainRecord, openRecordOf, optional, parsed } from './readers';
import { request } from './web';

export interface ServiceOperation {
  /** Below the service's address, or an address of its own. */
  path: string;
  /** Members without a value are left out. */
  query?: Record<string, unknown>;
  /** The body, in one of three forms. With a body the request is a POST. */
  form?: Record<string, unknown>;
  json?: Record<string, unknown>;
  text?: string;
  method?: 'GET' | 'POST';
  /** Some services demand one also without a body. */
  contentType?: string;
  /** Milliseconds. */
  timeout?: number;
  /** What the reply must be; without it, JSON is read where there is some. */
  reply?: 'json' | 'text';
}

/** A failed request as callers read it. The status is 0 when the service gave no answer. */
export class RequestFailure extends Error {
  constructor(
    readonly status: number,
    readonly responseText = '',
    options?: ErrorOptions,
  ) {
    super(`status ${status}`, options);
  }
}

const FORM = 'application/x-www-form-urlencoded;charset=UTF-8';

export async function send(base: string, operation: ServiceOperation, authorization?: string | null): Promise<unknown> {
  const { form, json, text, timeout } = operation;
  const body = json ? JSON.stringify(json) : form ? encoded(form) : text;
  const reply = await request({
    url: addressOf(base, operation),
    method: operation.method ?? (body === undefined ? 'GET' : 'POST'),
    headers: {
      'Content-Type': operation.contentType ?? (json ? 'application/json' : FORM),
      ...(authorization && { Authorization: authorization }),
    },
    ...(body !== undefined && { body }),
    timeout,
  }).catch((cause) => {
    throw new RequestFailure(0, '', { cause });
  });
  if (reply.status < 200 || reply.status > 299) throw new RequestFailure(reply.status, reply.text);
  return read(reply.text, reply.status, operation.reply);
}

function addressOf(base: string, { path, query }: ServiceOperation): string {
  const address = /^https?:/.test(path) ? path : base + path;
  const values = encoded(query ?? {});
  if (!values) return address;
  const separator = /[?&]$/.test(address) ? '' : address.includes('?') ? '&' : '?';
  return address + separator + values;
}

/** Blanks become "%20": what a service stores as it came is read back with the same decoding as an address. */
function encoded(values: Record<string, unknown>): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&');
}

function read(text: string, status: number, kind: ServiceOperation['reply']): unknown {
  if (kind === 'text') return text;
  try {
    return parsed(text);
  } catch {
    if (kind === 'json') throw new RequestFailure(status, text);
    return text;
  }
}

/** What the maker's services wrap their answers in. */
export interface Envelope {
  XC_SUC?: unknown;
  XC_ERR?: { msg?: string; code?: string | number } | null;
}

/** Some services always write both members, and the one that doesn't apply as null. A refusal may be its reason alone. */
export function envelopeOf(reply: unknown): Envelope {
  if (!isPlainRecord(reply)) return {};
  const { XC_SUC, XC_ERR } = reply;
  if (XC_SUC || !XC_ERR) return 'XC_SUC' in reply ? { XC_SUC } : {};
  return { XC_ERR: isPlainRecord(XC_ERR) ? refusal(XC_ERR) : { msg: String(XC_ERR) } };
}
const refusal = openRecordOf({ msg: optional(asText) });
