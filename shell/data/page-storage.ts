/**
 * The page's lasting storage, kept with the app's data. A browser ties its own to the address, whose port changes from
 * start to start, and to one browser.
 */
export class PageStorage {
  constructor(
    private entries: Map<string, string> | null,
    private readonly changed: () => void,
  ) {}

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
    this.changed();
  }
}
