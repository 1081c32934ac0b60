/**
 * A log of all requests and of the gateways' messages, for development: it is on while the storage holds "requestLog" =
 * "true". Passwords, PINs, hashes, tokens, keys and authorisations are masked wherever they stand.
 */
import { XC } from './host';
import { DEEPEST, maskedPaths, TELLING, WHOLE } from './secrets';
import { storage } from './storage';

const MASK = '***';
const SECRET = new RegExp(`^(${WHOLE})$|${TELLING}`, 'i');
const PASSWORD = /pass|pwd|^pw$/i;
/** Keys and hashes also travel under names that don't tell, such as the "data" of a command. */
const KEY = /\b[\da-f]{32,}\b/gi;
const LONGEST = 2000;
/** A `code` is that of an error, with at most so many digits, or else the security code that stands on a device. */
const ERROR_CODE = 6;

/** Notes a request; the result notes how it ended. */
export function logRequest(request: object): (outcome: unknown) => void {
  if (storage.getItem('requestLog') !== 'true') return () => {};
  const line = shown(request);
  const start = Date.now();
  return (outcome) => XC.debugf(`${line} → ${Date.now() - start} ms ${shown(outcome)}`);
}

/** Notes what a gateway has told unasked. */
export function logMessage(sender: string | undefined, message: unknown): void {
  if (storage.getItem('requestLog') === 'true') XC.debugf(`UDP msg (${sender}): ${shown(message)}`);
}

const shown = (value: unknown): string =>
  JSON.stringify(masked(value instanceof Error ? value.message : value) ?? null).slice(0, LONGEST);

export function masked(value: unknown, depth = 0): unknown {
  if (depth > DEEPEST) return MASK;
  if (typeof value === 'string') return maskedText(value, depth);
  if (Array.isArray(value)) return value.map((member) => masked(member, depth + 1));
  if (typeof value !== 'object' || value === null) return value;
  // The older gateways take a new alarm PIN as the "data" of the setting "PIN".
  const isPin = 'id' in value && value.id === 'PIN';
  const isSecret = ([name, member]: [string, unknown]): boolean =>
    SECRET.test(name) ||
    // A text as the whole answer may be a token, as that of the cloud access is.
    (name === 'XC_SUC' && typeof member === 'string') ||
    (isPin && name === 'data') ||
    (name === 'code' && String(member).length > ERROR_CODE);
  return Object.fromEntries(
    Object.entries(value).map((entry) => [entry[0], isSecret(entry) ? MASK : masked(entry[1], depth + 1)]),
  );
}

function maskedText(text: string, depth: number): unknown {
  if (/^\s*[[{"]/.test(text)) {
    try {
      const content: unknown = JSON.parse(text);
      // A text alone may be a token: nothing says what it is.
      const isPlain = typeof content === 'string' && !/^\s*[[{]/.test(content);
      return isPlain ? `${content.length} characters` : masked(content, depth + 1);
    } catch {
      return `${text.length} characters that can't be read`;
    }
  }
  const [path = '', ...query] = text.split('?');
  const isForm = !query.length && /^[^\s/&=]+=/.test(path);
  if (isForm) return maskedForm(path);
  const way = maskedPaths(path, MASK)
    .replace(/\/\/[^/@]*@/, `//${MASK}@`)
    .replace(/(\/rapi\/)(?!live\/)[^/]+/, `$1${MASK}`)
    .replace(/\b(Basic|Bearer|Digest) .*/, `$1 ${MASK}`)
    .replace(KEY, MASK);
  return query.length ? `${way}?${maskedForm(query.join('?'))}` : way;
}

/** With a password there is usually a name: nothing of both is shown. */
function maskedForm(form: string): string {
  const pairs = [...new URLSearchParams(form)];
  if (pairs.some(([name]) => PASSWORD.test(name))) return MASK;
  return pairs.map(([name, value]) => `${name}=${SECRET.test(name) ? MASK : masked(value)}`).join('&');
}
