/** Protected storage for passwords and tokens: one encrypted file that only its owner can read. */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { readIfThere, replaceFile, setAside } from './folders';

const CIPHER = 'aes-256-gcm';
const NONCE = 12;
const TAG = 16;
const OWNER_ONLY = 0o600;

interface Events {
  changed(): void;
  damaged(): void;
}

export class Credentials {
  private constructor(
    private readonly file: string,
    private readonly key: Buffer,
    /** As they are in the file. */
    private saved: Record<string, string>,
    private readonly changed: () => void,
    private readonly values = new Map(Object.entries(saved)),
  ) {}

  static async open(folder: string, { changed, damaged }: Events): Promise<Credentials> {
    const key = await readKey(join(folder, 'credentials.key'));
    const file = join(folder, 'credentials');
    const data = await readIfThere(file);
    const saved = data ? parse(data, key) : {};
    if (!saved) {
      await setAside(file);
      damaged();
    }
    return new Credentials(file, key, saved ?? {}, changed);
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

  /** What was removed stays in the file for as long as records in another file may need it. */
  saveNew(): Promise<void> {
    return this.write({ ...this.saved, ...this.entries() });
  }

  save(): Promise<void> {
    return this.write(this.entries());
  }

  private async write(entries: Record<string, string>): Promise<void> {
    const text = JSON.stringify(entries);
    if (text === JSON.stringify(this.saved)) return;
    await replaceFile(this.file, encrypt(text, this.key), OWNER_ONLY);
    this.saved = entries;
  }
}

async function readKey(file: string): Promise<Buffer> {
  const known = await readIfThere(file);
  if (known?.length === 32) return known;
  const key = randomBytes(32);
  await replaceFile(file, key, OWNER_ONLY);
  return key;
}

function parse(data: Buffer, key: Buffer): Record<string, string> | null {
  try {
    return JSON.parse(decrypt(data, key)) as Record<string, string>;
  } catch {
    return null;
  }
}

function encrypt(text: string, key: Buffer): Buffer {
  const nonce = randomBytes(NONCE);
  const cipher = createCipheriv(CIPHER, key, nonce);
  const secret = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), secret]);
}

function decrypt(data: Buffer, key: Buffer): string {
  const cipher = createDecipheriv(CIPHER, key, data.subarray(0, NONCE), { authTagLength: TAG });
  cipher.setAuthTag(data.subarray(NONCE, NONCE + TAG));
  return Buffer.concat([cipher.update(data.subarray(NONCE + TAG)), cipher.final()]).toString('utf8');
}
