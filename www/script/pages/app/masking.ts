/** Takes every secret out of the data that users send to the support. */
const MASK = '******';
const SECRETS = 'password sid at pwd _token token pin newpin iwk key authorization'.split(' ');
/** Short ones are the numbers of a device's channels. */
const SHORT_SID = 2;

const LOGIN = /\/\/[^/@\s"']*@/g;
const PARAMETER = /\b(at|pin|newpin|_?token|key|iwk|user\w*|usr|pwd|pass\w*)=[^&\s"']*/gi;

/** A copy in which nothing secret is left, however deep it lies. */
export function masked(value: unknown): unknown {
  if (typeof value === 'string') return maskedText(value);
  if (Array.isArray(value)) return value.map(masked);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, isSecret(name, member) ? MASK : masked(member)]),
  );
}

function isSecret(name: string, value: unknown): boolean {
  const known = name.toLowerCase();
  return SECRETS.includes(known) && !(known === 'sid' && String(value).length <= SHORT_SID);
}

/** Records may hold others as JSON, addresses with a login, and messages with the address that failed. */
function maskedText(text: string): string {
  if (/^\s*[[{]/.test(text)) {
    try {
      return JSON.stringify(masked(JSON.parse(text)));
    } catch {
      // Only looks like JSON.
    }
  }
  return text.replace(LOGIN, `//${MASK}@`).replace(PARAMETER, `$1=${MASK}`);
}

/** The codes of the archive are keys of radio devices. */
export const maskedCodes = <T extends object>(codes: T[]): T[] => codes.map((code) => ({ ...code, code: MASK }));
