/**
 * The page's lasting storage, kept with the app's data. A browser ties its own to the address, whose port changes from
 * start to start, and to one browser.
 */
import { join } from 'node:path';
import { readIfThere, replaceFile, setAside } from './folders';

/** Called when there is something to save, or when the file was damaged. */
interface Events {
  changed(): void;
  damaged(): void;
}

export class PageStorage {
  private isSaved = true;

  private constructor(
    private readonly file: string,
    private entries: Map<string, string> | null,
    private readonly changed: () => void,
  ) {}

  static async open(folder: string, { changed, damaged }: Events): Promise<PageStorage> {
    const file = join(folder, 'storage.json');
    const data = await readIfThere(file);
    const entries = data && parse(data.toString('utf8'));
    if (data && !entries) {
      await setAside(file);
      damaged();
    }
    return new PageStorage(file, entries, changed);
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
    this.isSaved = false;
    this.changed();
  }

  async save(): Promise<void> {
    if (this.isSaved) return;
    this.isSaved = true;
    try {
      await replaceFile(this.file, JSON.stringify(this.all()), 0o600);
    } catch (error) {
      this.isSaved = false;
      throw error;
    }
  }
}

function parse(text: string): Map<string, string> | null {
  try {
    const entries = Object.entries(JSON.parse(text) as Record<string, string>);
    return entries.every(([, value]) => typeof value === 'string') ? new Map(entries) : null;
  } catch {
    return null;
  }
}
