/** Protected storage for passwords and tokens: one encrypted file that only its owner can read. */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from './folders';

const CIPHER = 'aes-256-gcm';
const NONCE = 12;
const TAG = 16;
const OWNER_ONLY = 0o600;

export class Credentials {
  private saved: Promise<void> = Promise.resolve();

  private constructor(
    private readonly file: string,
    private readonly key: Buffer,
    private readonly values: Map<string, string>,
  ) {}

  static async open(folder: string): Promise<Credentials> {
    const key = await readKey(join(folder, 'credentials.key'));
    const file = join(folder, 'credentials');
    return new Credentials(file, key, await readValues(file, key));
  }

  entries(): Record<string, string> {
    return Object.fromEntries(this.values);
  }

  get(key: string): string | undefined {
    return this.values.get(key);
  }

  set(key: string, value: string): Promise<void> {
    this.values.set(key, value);
    return this.save();
  }

  remove(key: string): Promise<void> {
    return this.values.delete(key) ? this.save() : this.saved;
  }

  /** One write after another; a failed one is told to its caller and doesn't stop the next. */
  private save(): Promise<void> {
    const write = () => replaceFile(this.file, encrypt(JSON.stringify(this.entries()), this.key), OWNER_ONLY);
    this.saved = this.saved.then(write, write);
    return this.saved;
  }
}

async function readKey(file: string): Promise<Buffer> {
  const known = await readIfThere(file);
  if (known?.length === 32) return known;
  const key = randomBytes(32);
  await replaceFile(file, key, OWNER_ONLY);
  return key;
}

/** A damaged file is set aside and not overwritten; the user signs in again. */
async function readValues(file: string, key: Buffer): Promise<Map<string, string>> {
  const data = await readIfThere(file);
  if (!data) return new Map();
  try {
    return new Map(Object.entries(JSON.parse(decrypt(data, key)) as Record<string, string>));
  } catch {
    await rename(file, `${file}.damaged`);
    console.warn('The stored credentials cannot be read and were set aside. Please sign in again.');
    return new Map();
  }
}

async function readIfThere(file: string): Promise<Buffer | null> {
  try {
    return await readFile(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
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
