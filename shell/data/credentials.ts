/** Protected storage for passwords and tokens. On the disk they are encrypted. */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';

const CIPHER = 'aes-256-gcm';
const NONCE = 12;
const TAG = 16;

export class Credentials {
  /** Those of this run: they are never written, and the app has them in whichever window it is opened next. */
  readonly ofRun = new Map<string, string>();
  private readonly values: Map<string, string>;

  constructor(
    known: Record<string, string>,
    private readonly changed: () => void,
  ) {
    this.values = new Map(Object.entries(known));
  }

  entries(): Record<string, string> {
    return Object.fromEntries(this.values);
  }

  get(key: string): string | undefined {
    return this.values.get(key);
  }

  set(key: string, value: string): void {
    this.values.set(key, value);
    this.changed();
  }

  remove(key: string): void {
    if (this.values.delete(key)) this.changed();
  }
}

export function encrypt(text: string, key: Buffer): Buffer {
  const nonce = randomBytes(NONCE);
  const cipher = createCipheriv(CIPHER, key, nonce);
  const secret = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), secret]);
}

/** Throws for what was encrypted with another key, or damaged. */
export function decrypt(data: Buffer, key: Buffer): string {
  const cipher = createDecipheriv(CIPHER, key, data.subarray(0, NONCE), { authTagLength: TAG });
  cipher.setAuthTag(data.subarray(NONCE, NONCE + TAG));
  return Buffer.concat([cipher.update(data.subarray(NONCE + TAG)), cipher.final()]).toString('utf8');
}
