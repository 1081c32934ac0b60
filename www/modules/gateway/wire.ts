/**
 * How app and gateways speak, shared by the gateway module and the simulated gateways.
 *
 * HTTP on port 80: a path ("/info"), or "/cmd" with the function's name in `XC_FNC`. Parameters travel as a JSON body,
 * the access hash as the query parameter `at`. Replies are JSON, {XC_SUC: reply} or {XC_ERR: {code, msg}}; files come
 * as they are. Through the cloud the same paths follow the gateway's id.
 *
 * UDP: one JSON datagram for each message, {kind, message}.
 */
import type { MessageKind, StateMessage } from '../../script/core/gateway';
import { isUntold } from '../../script/core/readers';
import { type StateMap, type StateValue, UNKNOWN_STATE } from '../../script/core/records';

export const PORTS = {
  http: 80,
  /** Where gateways listen for the app's search. */
  search: 1903,
  /** States and rules, from every gateway. */
  states: 1901,
  /** Events, and the console lines of the K2+ during a firmware update. */
  events: 1905,
  /** Where hubs and devices of other vendors listen for the app's search. */
  lan: 1906,
};
export const EVERYONE = '255.255.255.255';

/** A new or reset Wi-Fi gateway has this address in the network that it opens itself. */
export const ACCESS_POINT = '192.168.4.1';

export interface Datagram {
  kind: MessageKind | 'SEARCH' | 'FOUND';
  message?: StateMessage | FoundGateway | string;
}

/** A gateway's answer to a search. While it runs its own access point, `GW` is its own address. */
export interface FoundGateway {
  MAC: string;
  IP: string;
  GW: string;
  HWV: string;
  NAME: string;
  VER?: string;
  SN?: string;
  VID?: string;
  DNS?: string;
  [field: string]: unknown;
}

/** Where a gateway keeps a record; without an id, where it takes a new one. Posting nothing removes the record. */
export const recordPath = (kind: 'dev' | 'gtw' | 'rle' | 'grp' | 'act', id?: string | number | null): string =>
  `/data/${kind}/${encodeURIComponent(id ?? '')}`;

export const CODES = {
  invalid: '000001',
  pin: '000003',
  password: '000007',
  noFile: '000101',
  noAnswer: '010002',
  learning: '010005',
  locked: '01000C',
} as const;

export type WireReply = { XC_SUC: unknown } | { XC_ERR: { code: string; msg: string } };

/** "dimTo:50"; what the command itself ends with ("triggerAlarm12,0,3,0") stays in its name. */
export function encodeCommand(value: string, ext?: unknown): string {
  return ext === undefined || ext === null || ext === '' ? value : `${value}:${ext}`;
}
export function decodeCommand(text: string): { value: string; ext?: StateValue } {
  const at = text.indexOf(':');
  return at < 0 ? { value: text } : { value: text.slice(0, at), ext: valueIn(text.slice(at + 1)) };
}

/** "state=open;lowbat=false" */
export function encodeStates(states: StateMap): string {
  return Object.entries(states)
    .map(([name, value]) => `${name}=${value}`)
    .join(';');
}
export function decodeStates(text: string): StateMap {
  const pairs = text.split(';').filter((pair) => pair.includes('='));
  return Object.fromEntries(
    pairs.map((pair) => {
      const at = pair.indexOf('=');
      return [pair.slice(0, at), valueIn(pair.slice(at + 1))];
    }),
  );
}

export function valueIn(text: string): StateValue {
  if (isUntold(text)) return UNKNOWN_STATE;
  if (text === 'true' || text === 'false') return text === 'true';
  return /^-?(0|[1-9]\d*)(\.\d+)?$/.test(text) ? Number(text) : text;
}
