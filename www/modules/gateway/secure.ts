/**
 * A connection whose requests nobody else in the network can read or change, for Wi-Fi and gateway passwords. Both
 * sides agree on a key for one request; a gateway that has a password mixes its hash in, so that no other can answer.
 */
import { BASE64 } from '../../script/core/base64';
import type { Reply } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { request } from '../../script/core/web';
import { accessHash } from './hash';
import { contentOf, refusalIn } from './replies';

/**
 * The gateway's key is imported with the same curve as the own pair is made with; a shared secret
 * can't be derived across two curves.
 */
const CURVE = { name: 'ECDH', namedCurve: 'P-256' } as const;
const bytes = (text: string): Uint8Array<ArrayBuffer> => new Uint8Array(new TextEncoder().encode(text));
const fromBase64 = (text: string): Uint8Array<ArrayBuffer> => new Uint8Array(BASE64.toBytes(text));

/**
 * Both fields are Base64. The iv isn't secret, but unseal needs the very one that seal used.
 */
export interface Sealed {
  iv: string;
  data: string;
}

/**
 * The private key can't be exported and serves only to derive bits. The public one can be exported
 * all the same, which publicKeyOf relies on.
 */
export const newKeyPair = (): Promise<CryptoKeyPair> => crypto.subtle.generateKey(CURVE, false, ['deriveBits']);

export async function publicKeyOf(pair: CryptoKeyPair): Promise<string> {
  return BASE64.fromBytes(new Uint8Array(await crypto.subtle.exportKey('raw', pair.publicKey)));
}

/**
 * The secret of the two key pairs goes through HKDF with the password's hash as salt. Both sides
 * must use the same hash and the same info text: with another hash the keys differ, and unseal
 * fails.
 */
export async function sharedKey(own: CryptoKeyPair, peer: string, hash: string): Promise<CryptoKey> {
  // No uses are listed, since Web Crypto accepts none for a public ECDH key; it only takes part in
  // deriveBits below.
  const publicKey = await crypto.subtle.importKey('raw', fromBase64(peer), CURVE, false, []);
  const secret = await crypto.subtle.deriveBits({ name: 'ECDH', public: publicKey }, own.privateKey, 256);
  const material = await crypto.subtle.importKey('raw', secret, 'HKDF', false, ['deriveKey']);
  const use = { name: 'HKDF', hash: 'SHA-256', salt: bytes(hash), info: bytes('gateway request') };
  return crypto.subtle.deriveKey(use, material, { name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
}

export async function seal(key: CryptoKey, value: unknown): Promise<Sealed> {
  // AES-GCM must not see an iv twice under one key, so each call draws a new one.
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes(JSON.stringify(value)));
  return { iv: BASE64.fromBytes(iv), data: BASE64.fromBytes(new Uint8Array(data)) };
}

export async function unseal(key: CryptoKey, { iv, data }: Sealed): Promise<Reply> {
  // Rejects when the key is another one or the data was changed, so nothing is parsed that the key
  // doesn't vouch for.
  const open = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: fromBase64(iv) }, key, fromBase64(data));
  return JSON.parse(new TextDecoder().decode(open));
}

export class SecureConnection {
  private hash = '';

  constructor(
    private readonly address: string,
    private readonly port = 80,
  ) {}

  setGatewayPassword(password: string): void {
    this.hash = accessHash(password);
  }
  /**
   * Takes a hash that is already made, and doesn't hash it again. Whichever setter ran last
   * counts.
   */
  setGatewayPasswordHash(hash: string): void {
    this.hash = hash;
  }

  /** The gateway's own refusals reach the caller as JSON text in the error's message. */
  doRequest(
    { path, data }: { path: string; data?: unknown },
    done: (error: Error | null, reply?: Reply) => void,
  ): void {
    // As the second argument of the same then, done isn't called again when it throws while taking
    // a reply.
    this.exchange(path, data).then((reply) => done(null, reply), done);
  }

  /**
   * The gateway's key has to come first, as the request is sealed with what is derived from it.
   * The own public key travels beside the sealed part, so that the gateway can derive the same
   * key. A refusal may come in the outer reply, which post checks, or in the opened one, which is
   * checked here.
   */
  private async exchange(path: string, data: unknown): Promise<Reply> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    const { key: peer } = await this.post('/secure/key');
    const own = await newKeyPair();
    const key = await sharedKey(own, peer, this.hash);
    const answer = await this.post('/secure/request', {
      key: await publicKeyOf(own),
      ...(await seal(key, { path, data })),
    });
    return accepted(await unseal(key, answer as Sealed));
  }

  private async post(path: string, body: unknown = {}): Promise<Reply> {
    const url = `http://${this.address}:${this.port}${path}`;
    const headers = { 'Content-Type': 'application/json' };
    const reply = await request({ url, method: 'POST', headers, body: JSON.stringify(body), timeout: 30_000 });
    return accepted(JSON.parse(reply.text));
  }
}

/**
 * Takes the content out of its envelope, or throws with the refusal's code and msg alone. A reply
 * without content becomes an empty record, so callers can take fields from it.
 */
function accepted(reply: Reply): Reply {
  const refused = refusalIn(reply);
  if (refused) throw new Error(JSON.stringify({ code: refused.code, msg: refused.msg }));
  return contentOf('/cmd', null, reply) ?? {};
}
