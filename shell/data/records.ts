/**
 * What the user has set up: the page's storage, and the passwords that belong to its records. Both lie in one file, so
 * a program that is killed at any moment leaves no record without its password.
 */
import { randomBytes } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isPlainRecord } from '../../www/script/core/readers';
import { Credentials, decrypt, encrypt } from './credentials';
import { asideName, readIfThere, replaceFile, setAside } from './folders';
import type { RecordsNotice } from './notices';
import { PageStorage } from './page-storage';

const OWNER_ONLY = 0o600;

type Texts = Record<string, string>;
interface Content {
  storage: Texts | null;
  /** Encrypted, in Base64; null in a file from before, when they had one of their own. */
  credentials: string | null;
}

interface Events {
  /** There is something to save. */
  changed(): void;
  damaged(what: RecordsNotice): void;
}

export class Records {
  readonly storage: PageStorage;
  readonly credentials: Credentials;
  isSaved = true;

  private constructor(
    private readonly folder: string,
    private readonly key: Buffer,
    known: { storage: Texts | null; credentials: Texts },
    changed: () => void,
  ) {
    const note = (): void => {
      this.isSaved = false;
      changed();
    };
    this.storage = new PageStorage(known.storage && new Map(Object.entries(known.storage)), note);
    this.credentials = new Credentials(known.credentials, note);
  }

  static async open(folder: string, { changed, damaged }: Events): Promise<Records> {
    const key = await readIfThere(join(folder, KEY));
    const { storage, credentials: sealed } = await readContent(folder, damaged);
    const secret = sealed === null ? await readIfThere(join(folder, FORMER)) : Buffer.from(sealed, 'base64');
    const credentials = secret ? parseSecret(secret, key) : {};
    const usableKey = key?.length === KEY_LENGTH ? key : randomBytes(KEY_LENGTH);
    const records = new Records(folder, usableKey, { storage, credentials: credentials ?? {} }, changed);
    if (credentials) return records;
    damaged('credentials');
    // The credentials can't be read unless their key comes back. Once a copy of them lies aside, the next save may drop
    // them, and the next start has nothing to tell. On a full disk the start goes on without the copy.
    const aside = writeFile(asideName(join(folder, FORMER)), secret!, { mode: OWNER_ONLY });
    records.isSaved = await aside.then(
      () => false,
      () => true,
    );
    return records;
  }

  /** All as it is at this moment. */
  async save(): Promise<void> {
    if (this.isSaved) return;
    this.isSaved = true;
    const secret = encrypt(JSON.stringify(this.credentials.entries()), this.key);
    const content: Content = { storage: this.storage.all(), credentials: secret.toString('base64') };
    try {
      await mkdir(this.folder, { recursive: true, mode: 0o700 });
      await this.saveKey();
      await replaceFile(join(this.folder, FILE), JSON.stringify(content), OWNER_ONLY);
    } catch (error) {
      this.isSaved = false;
      throw error;
    }
    await rm(join(this.folder, FORMER), { force: true });
  }

  private async saveKey(): Promise<void> {
    const file = join(this.folder, KEY);
    if (!(await readIfThere(file))?.equals(this.key)) await replaceFile(file, this.key, OWNER_ONLY);
  }
}

const FILE = 'storage.json';
/** Where the credentials were before they had a place among the records. */
const FORMER = 'credentials';
const KEY = 'credentials.key';
const KEY_LENGTH = 32;

async function readContent(folder: string, damaged: Events['damaged']): Promise<Content> {
  const file = join(folder, FILE);
  const data = await readIfThere(file);
  const content = data ? parse(data.toString('utf8')) : { storage: null, credentials: null };
  if (content) return content;
  await setAside(file);
  damaged('storage');
  return { storage: null, credentials: null };
}

/** Null for what is no record at all. One odd entry is dropped alone. */
function parse(text: string): Content | null {
  try {
    const given = JSON.parse(text) as Record<string, unknown>;
    if (!isPlainRecord(given)) return null;
    const isFormer = typeof given.credentials !== 'string' || typeof given.storage !== 'object';
    if (isFormer) return { storage: texts(given), credentials: null };
    return {
      storage: isPlainRecord(given.storage) ? texts(given.storage) : null,
      credentials: given.credentials as string,
    };
  } catch {
    return null;
  }
}

function parseSecret(data: Buffer, key: Buffer | null): Texts | null {
  try {
    return key && texts(JSON.parse(decrypt(data, key)));
  } catch {
    return null;
  }
}

const texts = (given: object): Texts =>
  Object.fromEntries(Object.entries(given).filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
