/** What is in a gateway's reply. Nothing is no answer to a question, and an odd entry doesn't spoil a whole list. */
import type { Params, Reply, StateMessage } from '../../script/core/gateway';
import {
  asId,
  asNumber,
  asState,
  asText,
  isRecord,
  listOf,
  mapOf,
  odd,
  openRecordOf,
  optional,
  type Reader,
} from '../../script/core/readers';
import { CODES, failure } from './wire';

export { isRecord };

/** Why the gateway refuses, whatever form it gives that. It may also keep the reason to itself. */
export function refusalIn(reply: unknown): { code: string; msg: string } | null {
  const told: unknown = failure(reply);
  const isRefusal = isRecord(reply) && 'XC_ERR' in reply && !('XC_SUC' in reply);
  if (!told && !isRefusal) return null;
  const { code, msg, ...more } = isRecord(told) ? told : { msg: told };
  return { ...more, code: String(code ?? CODES.invalid), msg: String(msg ?? '') };
}

const asEntry: Reader<Reply> = (told) => (isRecord(told) ? told : odd('record'));

/** A list, or records by their id, without the odd entries. */
export const recordsIn: Reader<Reply> = (told) => (Array.isArray(told) ? listOf(asEntry) : mapOf(asEntry))(told);

const asWords: Reader<string> = (told) => (typeof told === 'string' ? told : odd('text'));

/** What is told of one device's states, in a list or in a message of its own. */
export const stateMessage: Reader<StateMessage> = openRecordOf({
  type: optional(asWords),
  adr: optional(asWords),
  _ver: optional(asWords),
  sid: optional(asId as Reader<string>),
  id: optional(asId),
  gateway: optional(asNumber),
  state: optional((told) => (typeof told === 'string' ? told : mapOf(asState)(told))),
});

/** What a gateway tells about itself is stored, and read as text from then on: an odd value would stay for good. */
const TEXTS = ['sid', 'server', 'mac', 'ip', 'name', 'hwv', 'msv', 'sn', 'vid', 'gw', 'dns'];
const asItself = openRecordOf(
  Object.fromEntries(TEXTS.flatMap((name) => [name, name.toUpperCase()]).map((name) => [name, optional(asText)])),
);

/** Requests that ask for something, by their name. Whoever took "{}" alone for an empty list would write over it. */
const LISTS: [request: RegExp, read: Reader<Reply>][] = [
  [/^\/api\/states$/i, mapOf(mapOf(asState))],
  [/^readstates$/i, mapOf(asState)],
  [/^(\/api\/\w+|\/scan|getstates|getall|gettask)$/i, recordsIn],
];
const RECORDS = /^(\/info|getsi)$/i;

/** The function's name in `XC_FNC` says what a request to "/cmd" is for. Commands may be answered with nothing. */
export function contentOf(target: string, params: Params | null, reply: unknown): Reply | undefined {
  const isAnswer = isRecord(reply) && 'XC_SUC' in reply;
  const content = isAnswer ? reply.XC_SUC : reply;
  const name = String(params?.XC_FNC ?? target);
  const list = LISTS.find(([request]) => request.test(name));
  if (list) return list[1](isAnswer ? content : null);
  return RECORDS.test(name) ? asItself(content) : (content ?? undefined);
}
