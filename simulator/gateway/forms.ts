/** How gateways word their answers: the same content stands in another form with each generation. */
import type { HttpReply } from '../../shell/network';
import { CODES } from '../../www/modules/gateway/wire';
import { json, notFound, reply, success, type WebRequest } from '../web';
import type { Refusal } from './refusal';

interface Form {
  accept(content: unknown): HttpReply;
  refuse(refusal: Refusal): HttpReply;
}

const isFilled = (content: unknown): boolean => Object.keys(Object(content)).length > 0;
const reasonOf = ({ code, message: msg }: Refusal): { code: string; msg: string } => ({ code, msg });

const WRAPPED: Form = { accept: success, refuse: (refusal) => json({ XC_ERR: reasonOf(refusal) }) };

const FORMS: Record<string, Form> = {
  /** Confirms a command without any body. */
  C1: {
    accept: (content) => (isFilled(content) || Array.isArray(content) ? success(content) : reply('', 'text/plain')),
    refuse: (refusal) => json(reasonOf(refusal)),
  },
  /** Refuses by the HTTP status too. */
  C3: {
    accept: success,
    refuse: (refusal) => (refusal.code === CODES.noFile ? notFound() : json({ XC_ERR: reasonOf(refusal) }, 403)),
  },
  E1: {
    accept: (content) => (isFilled(content) ? json(content) : success(content)),
    refuse: (refusal) => json({ error: reasonOf(refusal) }),
  },
};

/** The K2+ has functions of its own, and an envelope of its own around what they answer. */
const K2_PLUS_FUNCTION = /"XC_FNC":"(gettask|selectalarmtask|getalarminfo|setalarm\w+)"/i;
const K2_PLUS: Form = {
  accept: (data) => json({ data }),
  refuse: (refusal) => json({ error: reasonOf(refusal) }),
};

export function formOf(hwv: string, { method, body }: WebRequest): Form {
  if (hwv === 'EA' && K2_PLUS_FUNCTION.test(body)) return K2_PLUS;
  const form = FORMS[hwv] ?? WRAPPED;
  // A list that has become empty is an answer all the same.
  return method === 'GET' && hwv === 'C1' ? { ...form, accept: success } : form;
}
