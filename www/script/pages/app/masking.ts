/** Takes every secret out of the data that users send to the support. */
import { DEEPEST, maskedPaths, TELLING, WHOLE } from '../../core/secrets';

const MASK = '******';
/** The user's names are nobody's business either, nor the id by which the cloud knows a gateway. */
const PRIVATE = `${TELLING}|login|user|usr|account|benutzer|usuario|utente|utili[sz]at`;
const ALONE = `${WHOLE}|sid`;
const SECRET = new RegExp(`^(${ALONE})$|${PRIVATE}`, 'i');
/** Short ones are the numbers of a device's channels. */
const SHORT_SID = 2;

/** Real texts are shorter. Others may have been made to keep the app busy. */
const LONGEST = 10_000;

const LOGIN = /\/\/[^/\s"']*@/g;
/** The cloud's way to a gateway leads over the gateway's id. */
const CLOUD_PATH = /(\/rapi\/\w+\/)[^/\s"'?]+/g;
const HEADER = /\b(Basic|Bearer|Digest)\s+[^\s"',]+/gi;
/** Letters with accents, as addresses write them. */
const ENCODED = /%C3%[89AB][\dA-F]/gi;
/** The letters of a parameter's name behind the telling part, and the place in a list at its end. */
const LETTERS = '[\\wÀ-ÿ-]{0,100}';
const PLACE = '(?:\\[\\w*\\]|%5B\\w*%5D)?';
/** "name=value" of an address, also of one within another; "name: value" and "name":"value" of a message. */
const PARAMETER = new RegExp(
  `(\\b(?:${ALONE})|(?:${PRIVATE})${LETTERS}${PLACE})(["'\\\\]*\\s*(?:[=:]|%3D)\\s*)(\\\\*"[^"\\\\]*|\\\\*'[^'\\\\]*|[^&\\s"']*)`,
  'gi',
);

/** A copy in which nothing secret is left, and nothing that lies too deep to be written. */
export function maskedForSupport(value: unknown, depth = 0): unknown {
  if (depth > DEEPEST) return MASK;
  if (typeof value === 'string') return maskedText(value, depth);
  if (Array.isArray(value)) return value.map((member) => maskedForSupport(member, depth + 1));
  if (typeof value !== 'object' || value === null) return value;
  const members = Object.entries(value);
  // Headers and parameters may be listed by their names.
  const namesSecret = members.some(([name, told]) => /^(name|key)$/i.test(name) && isSecret(String(told)));
  return Object.fromEntries(
    members.map(([name, member]) => {
      const hides = isSecret(name, member) || (namesSecret && name.toLowerCase() === 'value');
      return [name, hides ? MASK : maskedForSupport(member, depth + 1)];
    }),
  );
}

function isSecret(name: string, value?: unknown): boolean {
  return SECRET.test(name) && !(name.toLowerCase() === 'sid' && String(value).length <= SHORT_SID);
}

/** Records may hold others as JSON, addresses with a login, and messages with the address that failed. */
function maskedText(text: string, depth: number): string {
  if (/^\s*[[{]/.test(text)) {
    try {
      return JSON.stringify(maskedForSupport(JSON.parse(text), depth + 1));
    } catch {
      // Only looks like JSON.
    }
  }
  return maskedPaths(text.slice(0, LONGEST).replace(ENCODED, decodeURIComponent), MASK)
    .replace(LOGIN, `//${MASK}@`)
    .replace(CLOUD_PATH, `$1${MASK}`)
    .replace(HEADER, MASK)
    .replace(PARAMETER, (all, name: string, sign: string, value: string) =>
      isSecret(name, value.replace(/^\\*["']/, '')) ? name + sign + MASK : all,
    );
}

/** The codes of the archive are keys of radio devices. */
export const maskedCodes = <T extends object>(codes: T[]): T[] => codes.map((code) => ({ ...code, code: MASK }));
