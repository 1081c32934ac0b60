/**
 * The page's lasting storage, kept with the app's data. A browser ties its own to the address, whose port changes from
 * start to start, and to one browser.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from './folders';

const WRITE_DELAY = 200;

export class PageStorage {
  private entries: Map<string, string> | null;
  private readonly file: string;
  private timer: NodeJS.Timeout | undefined;
  private saved: Promise<void> = Promise.resolve();

  constructor(folder: string) {
    this.file = join(folder, 'storage.json');
    this.entries = readEntries(this.file);
  }

  /** Null on the first start. */
  all(): Record<string, string> | null {
    return this.entries && Object.fromEntries(this.entries);
  }

  update(changes: Record<string, string | null>, whole = false): void {
    if (whole || !this.entries) this.entries = new Map();
    for (const [key, value] of Object.entries(changes)) {
      if (value === null) this.entries.delete(key);
      else this.entries.set(key, value);
    }
    this.timer ??= setTimeout(() => void this.flush(), WRITE_DELAY);
  }

  async flush(): Promise<void> {
    if (this.timer) {
      clearTimeout(this.timer);
      this.timer = undefined;
      const write = () => replaceFile(this.file, JSON.stringify(this.all()), 0o600);
      this.saved = this.saved
        .then(write)
        .catch((error) => console.error(`The settings could not be saved: ${error.message}`));
    }
    await this.saved;
  }
}

function readEntries(file: string): Map<string, string> | null {
  try {
    return new Map(Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>));
  } catch {
    return null;
  }
}
