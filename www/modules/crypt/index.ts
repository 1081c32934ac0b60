/** Encrypts texts with a password of the user's. Whoever changed the text, or has another password, gets nothing. */
import { BASE64 } from '../../script/core/base64';

/** The format of the encrypted text: this byte, the salt, the nonce, what AES-GCM gives. */
const VERSION = 1;
const SALT = 16;
const NONCE = 12;
/** Makes each guess at the password slow. Another number needs another version. */
const ROUNDS = 600_000;

async function keyOf(password: string, salt: BufferSource): Promise<CryptoKey> {
  const typed = await crypto.subtle.importKey('raw', new TextEncoder().encode(password), 'PBKDF2', false, [
    'deriveKey',
  ]);
  const derivation = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations: ROUNDS };
  return crypto.subtle.deriveKey(derivation, typed, { name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
}

export const AES = {
  /** The result has letters, digits, "-" and "_" only: it passes through forms and addresses as it is. */
  async encodeString(text: string, password: string): Promise<string> {
    const salt = crypto.getRandomValues(new Uint8Array(SALT));
    const iv = crypto.getRandomValues(new Uint8Array(NONCE));
    const key = await keyOf(password, salt);
    const encrypted = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
    const bytes = [VERSION, ...salt, ...iv];
    return toUrlSafe(BASE64.fromBytes(concat(Uint8Array.from(bytes), new Uint8Array(encrypted))));
  },

  /** Null for a wrong password, and for a text that isn't ours or was changed. */
  async decodeString(text: string, password: string): Promise<string | null> {
    try {
      const bytes = Uint8Array.from(BASE64.toBytes(fromUrlSafe(text.trim())));
      if (bytes[0] !== VERSION) return null;
      const iv = bytes.subarray(1 + SALT, 1 + SALT + NONCE);
      const key = await keyOf(password, bytes.subarray(1, 1 + SALT));
      const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, bytes.subarray(1 + SALT + NONCE));
      return new TextDecoder().decode(plain);
    } catch {
      return null;
    }
  },
};

function concat(first: Uint8Array, second: Uint8Array): Uint8Array {
  const whole = new Uint8Array(first.length + second.length);
  whole.set(first);
  whole.set(second, first.length);
  return whole;
}

const toUrlSafe = (text: string): string => text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
const fromUrlSafe = (text: string): string => text.replaceAll('-', '+').replaceAll('_', '/');
