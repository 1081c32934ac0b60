/** Keeps the page's lasting storage in the shell, which has it ready for the next start. */

export type Changes = Record<string, string | null>;
type Save = (changes: Changes, whole?: boolean) => void;

/** The name of this page. It has another one when it is loaded again. */
export const ownPage = crypto.randomUUID();

/**
 * Leaves nothing in the browser when the page is given up: another user of the computer may get the program's port, and
 * a page that is loaded again would bring him the home and its login.
 */
export function forget(): void {
  Storage.prototype.setItem = () => {};
  sessionStorage.clear();
}

/** What a page that is loaded again finds in its tab. A tab that was closed leaves no records in the browser. */
const HELD = 'host-held';

/** Undefined when others have been connected since: a browser also brings back a tab with what it held long ago. */
function held(lastPage?: string): Record<string, string> | undefined {
  const { pages, records } = JSON.parse(sessionStorage.getItem(HELD) ?? '{}');
  sessionStorage.removeItem(HELD);
  return pages?.includes(lastPage) ? records : undefined;
}

/** As in the browser's own, entries are members, too. */
function storageWith(entries: Record<string, string>, save: Save): Storage {
  const names = (): string[] => Object.keys(storage);
  const storage: Storage = Object.create({
    get length() {
      return names().length;
    },
    key: (place: number) => names()[place] ?? null,
    getItem: (name: string) => (names().includes(name) ? storage[name] : null),
    setItem(name: string, value: unknown) {
      storage[name] = String(value);
      save({ [name]: storage[name] });
    },
    removeItem(name: string) {
      delete storage[name];
      save({ [name]: null });
    },
    clear() {
      for (const name of names()) delete storage[name];
      save({}, true);
    },
  });
  return Object.assign(storage, entries);
}

/**
 * Gives the page a lasting storage of its own: the browser's is shared by all its tabs, and outlasts the program. It
 * begins with what the shell knows, or with what the page that was connected last has left in this tab: its last changes
 * may still be on their way.
 */
export function keepStorage(known: Record<string, string>, lastPage: string | undefined, save: Save): void {
  const own = held(lastPage);
  const storage = storageWith(own ?? known, save);
  Object.defineProperty(window, 'localStorage', { value: storage });
  if (own) save(own, true);
  // The pages whose records these are: this one, and the one before it whose records it has taken over.
  const pages = own ? [lastPage, ownPage] : [ownPage];
  window.addEventListener('pagehide', () => sessionStorage.setItem(HELD, JSON.stringify({ pages, records: storage })));
}
