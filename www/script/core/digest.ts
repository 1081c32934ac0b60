/** The answer to a server's Digest challenge. */
import { md5 } from 'js-md5';

interface Credentials {
  method: string;
  path: string;
  user: string;
  password: string;
}

/** Null when the challenge asks for something else than MD5. */
export function DigestAuth(challenge: string, { method, path, user, password }: Credentials): string | null {
  const asked: Record<string, string> = {};
  // A quoted value may hold spaces and commas, a plain one ends at either: `Digest realm="a b",
  // qop=auth` gives realm "a b" and qop "auth". The scheme word has no "=" and drops out.
  for (const [, name, quoted, plain] of challenge.matchAll(/(\w+)=(?:"([^"]*)"|([^\s,]+))/g)) {
    if (name) asked[name.toLowerCase()] = quoted ?? plain ?? '';
  }
  const { realm = '', nonce = '', opaque, algorithm = 'MD5' } = asked;
  if (algorithm.toUpperCase() !== 'MD5' || !nonce) return null;

  const secret = md5(`${user}:${realm}:${password}`);
  const target = md5(`${method}:${path}`);
  const parts = [`username="${user}"`, `realm="${realm}"`, `nonce="${nonce}"`, `uri="${path}"`];
  // The server may offer a list such as "auth,auth-int". Without "auth" in it the response covers
  // the nonce alone.
  if (asked.qop?.split(/\s*,\s*/).includes('auth')) {
    const cnonce = md5(`${Math.random()}${Date.now()}`).slice(0, 16);
    const count = '00000001';
    parts.push('qop=auth', `nc=${count}`, `cnonce="${cnonce}"`);
    // Count and cnonce must be hashed exactly as sent, since the server repeats the calculation
    // from them.
    parts.push(`response="${md5([secret, nonce, count, cnonce, 'auth', target].join(':'))}"`);
  } else parts.push(`response="${md5([secret, nonce, target].join(':'))}"`);
  if (opaque !== undefined) parts.push(`opaque="${opaque}"`);
  return `Digest ${parts.join(', ')}`;
}
