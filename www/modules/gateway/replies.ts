/** What is in a gateway's reply. Nothing is no answer to a question, and an odd entry doesn't spoil a whole list. */
import type { Params, Reply } from '../../script/core/gateway';
import { CODES, failure } from './wire';

/** Requests that ask for a list, or for records by their id. */
const LISTS = /^(\/api\/\w+|\/scan|getstates|getall|gettask)$/i;
/** Those that ask for a record. Everything else may be answered with nothing. */
const RECORDS = /^(\/info|getsi)$/i;
/** What a gateway tells about itself is stored, and read as text from then on: an odd value would stay for good. */
const TEXTS = /^(sid|server|mac|ip|name|hwv|msv|sn|vid|gw|dns)$/i;

export const isRecord = (value: unknown): value is Reply => typeof value === 'object' && value !== null;

/** Why the gateway refuses, whatever form it gives that. */
export function refusalIn(reply: unknown): { code: string; msg: string } | null {
  const told: unknown = failure(reply);
  if (!told) return null;
  const { code, msg, ...more } = isRecord(told) ? told : { msg: told };
  return { ...more, code: String(code ?? CODES.invalid), msg: String(msg ?? '') };
}

/** A list, or records by their id, without the odd entries. */
export function recordsIn(content: unknown): Reply {
  if (!isRecord(content)) throw new Error('empty reply');
  if (Array.isArray(content)) return content.filter(isRecord);
  return Object.fromEntries(Object.entries(content).filter(([, entry]) => isRecord(entry)));
}

/** The function's name in `XC_FNC` says what a request to "/cmd" is for. */
export function contentOf(target: string, params: Params | null, reply: unknown): Reply | undefined {
  const isAnswer = isRecord(reply) && 'XC_SUC' in reply;
  const content = isAnswer ? reply.XC_SUC : reply;
  const name = String(params?.XC_FNC ?? target);
  // Whoever took "{}" alone for an empty list would write over what is there.
  if (LISTS.test(name)) return recordsIn(isAnswer ? content : null);
  if (!RECORDS.test(name)) return content ?? undefined;
  if (!isRecord(content)) throw new Error('empty reply');
  return Object.fromEntries(
    Object.entries(content).flatMap(([field, value]) => {
      if (!TEXTS.test(field)) return [[field, value]];
      return typeof value === 'string' || typeof value === 'number' ? [[field, String(value)]] : [];
    }),
  );
}
