/** What is in a gateway's reply. Nothing is no answer to a question, and an odd entry doesn't spoil a whole list. */
import { type GatewayError, NO_ANSWER, type Params, type Reply, type StateMessage } from '../../script/core/gateway';
import {
  asAnything,
  asId,
  asJson,
  asNumber,
  asState,
  asSwitch,
  asText,
  isRecord,
  LONGEST_TOLD_NAME,
  listOf,
  mapOf,
  odd,
  openRecordOf,
  optional,
  type Reader,
} from '../../script/core/readers';
import type { WebReply } from '../../script/core/web';
import { CODES } from './wire';

/** Of an error: six hexadecimal digits. "000000" tells of a success. */
const CODE = /^(?!0+$)0[01][\dA-F]{4}$/i;
const isCoded = (part: unknown): part is Reply =>
  isRecord(part) && typeof part.code === 'string' && CODE.test(part.code);

/**
 * Why the gateway refuses, whatever form it gives that: in the envelope's place for it, in the reply, or in the reply's
 * `error`. It may also keep the reason to itself.
 */
export function refusalIn(reply: unknown): { code: string; msg: string } | null {
  if (!isRecord(reply)) return null;
  const content = 'XC_SUC' in reply ? reply.XC_SUC : reply;
  const told = reply.XC_ERR || [content, content?.error].find(isCoded);
  if (!told && !('XC_ERR' in reply && !('XC_SUC' in reply))) return null;
  const { code, msg, ...more } = isRecord(told) ? told : { msg: told };
  return { ...more, code: String(code ?? CODES.invalid), msg: String(msg ?? '') };
}

/** What the gateway doesn't have, or doesn't have yet: a file, or a list in which nothing was ever kept. */
export const isMissing = ({ code, message }: Pick<GatewayError, 'code' | 'message'>): boolean =>
  code === NO_ANSWER ? /\b404$/.test(message) : code === CODES.noFile || /failed to open file|not found/.test(message);

/** A gateway that has never had a device may have no list of them. */
export const hasNoDevices = (target: string, params: Params | null, { msg }: { msg: string }): boolean =>
  /^getstates$/i.test(target) && !params?.adr && msg.includes('failed to open file');

/** Requests that ask for something, by verb and path or the function's name: an empty reply to them is no answer. */
const QUESTION = /^(GET \/(info|scan|api|data)\b|\w+ (get|read|rulestates|nextruleid))/i;

/** What a reply over HTTP says. Fails when that is neither an answer nor a refusal of the gateway's. */
export function answerIn({ status, text }: Pick<WebReply, 'status' | 'text'>, asked: string): unknown {
  const told = / \/file\//.test(asked) ? fileIn(text) : status < 400 ? asJson(text) : optional(asJson)(text);
  if (status < 400) return text || !QUESTION.test(asked) ? told : odd('content');
  const refused = refusalIn(told);
  if (!refused) throw new Error(`status ${status}`);
  return { XC_ERR: status === 404 && refused.code === CODES.invalid ? { ...refused, code: CODES.noFile } : refused };
}

/** It may be empty, cut off, wrapped, or stored as the text of a text. What can't be read counts as no content. */
function fileIn(text: string): unknown {
  const told = optional(asJson)(text);
  const content = isRecord(told) && 'XC_SUC' in told ? told.XC_SUC : told;
  return typeof content === 'string' ? optional(asJson)(content) : content;
}

/** The K2+ has an envelope of its own, which may lie in the usual one. */
export function k2PlusReply(reply: unknown): unknown {
  const content = isRecord(reply) && 'XC_SUC' in reply ? reply.XC_SUC : reply;
  if (!isRecord(content)) return reply;
  if (content.error) return { XC_ERR: content.error };
  return 'data' in content ? { XC_SUC: content.data } : reply;
}

const asEntry: Reader<Reply> = (told) => (isRecord(told) ? told : odd('record'));

/** Without the odd entries. Some gateways number them. */
const asList: Reader<Reply> = (told) =>
  listOf(asEntry)(Array.isArray(told) ? told : Object.values(mapOf(asAnything)(told)));

const asTask = openRecordOf({ isAlarmTask: optional(asSwitch) });
const asTasks: Reader<Reply> = (told) => asList(told).map(asTask);

/** Records by their ids, without the odd ones. In a list the id is an entry's own, or else its place. */
const asRecords: Reader<Reply> = (told) =>
  mapOf(asEntry)(
    Array.isArray(told) ? Object.fromEntries(told.map((entry, place) => [Object(entry).id ?? place, entry])) : told,
  );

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
const asShortText: Reader<string> = (told) => asText(told).slice(0, LONGEST_TOLD_NAME);
const asItself = openRecordOf({
  ...Object.fromEntries(
    TEXTS.flatMap((name) => [name, name.toUpperCase()]).map((name) => [name, optional(asShortText)]),
  ),
  locked: optional(asSwitch),
  rcs: optional(asSwitch),
});

/** Some gateways tell a rule's state without a record around it. An odd one fails all: left out, it would look disarmed. */
const ruleStates: Reader<Reply> = (told) =>
  Object.fromEntries(
    Object.entries(mapOf(asAnything)(told)).map(([id, state]) => [
      id,
      { active: asSwitch(isRecord(state) ? state.active : state) },
    ]),
  );

/** How answers to requests for lists are read. A bare "{}" is no empty list: the app would write over what is there. */
const LISTS: [request: RegExp, read: Reader<Reply>][] = [
  [/^\/api\/states$/i, mapOf(mapOf(asState))],
  [/^readstates$/i, mapOf(asState)],
  [/^\/api\/\w+$/i, asRecords],
  [/^(\/scan|getstates|getusbdevices)$/i, asList],
  [/^(getall|gettask)$/i, asTasks],
  [/^getalarminfo$/i, openRecordOf({ active: asSwitch })],
  [/^rulestates$/i, ruleStates],
];
/** Gateways list their own Homematic radio among their devices. */
export const OWN_RADIO = 'HM-RCV-50.BidCos-RF.BidCoS-RF';
export const isOwnRadio = (address: unknown): boolean => String(address).startsWith(OWN_RADIO);

const RECORDS = /^(\/info|getsi)$/i;

const isFilled = (content: unknown): boolean => isRecord(content) && Object.keys(content).length > 0;

/** The function's name in `XC_FNC` says what a request to "/cmd" is for. Commands may be answered with nothing. */
export function contentOf(target: string, params: Params | null, reply: unknown): Reply | undefined {
  const isAnswer = isRecord(reply) && 'XC_SUC' in reply;
  const content = isAnswer ? reply.XC_SUC : reply;
  const name = String(params?.XC_FNC ?? target);
  const list = LISTS.find(([request]) => request.test(name));
  if (list) {
    const read = list[1](content);
    return isAnswer || Array.isArray(content) || isFilled(read) ? read : odd('list');
  }
  return RECORDS.test(name) ? asItself(content) : (content ?? undefined);
}
