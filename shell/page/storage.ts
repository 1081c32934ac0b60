/** Keeps the page's lasting storage in the shell as well, which has it ready for the next start. */

export type Changes = Record<string, string | null>;

const { setItem, removeItem, clear } = Storage.prototype;

/** The name of this page. It has another one when it is loaded again. */
export const ownPage = crypto.randomUUID();

/** In the lasting storage, which all tabs share: the page that was loaded last. */
const NEWEST = 'host-page';
const claim = (): void => setItem.call(localStorage, NEWEST, ownPage);

function present(): Record<string, string> {
  const { [NEWEST]: _page, ...entries } = localStorage;
  return entries;
}

/**
 * Leaves nothing in the browser when the page is given up: another user of the computer may get the program's port, and
 * a page that is loaded again would bring him the home and its login. What a newer page has stored there stays.
 */
export function forget(): void {
  Storage.prototype.setItem = () => {};
  clear.call(sessionStorage);
  if (localStorage.getItem(NEWEST) === ownPage) clear.call(localStorage);
}

/** What a page that is loaded again finds in its tab. A tab that was closed leaves no records in the browser. */
const HELD = 'host-held';

/** `pages` are those whose records these are: this one, and the one before it whose records it has taken over. */
function hold(pages: (string | undefined)[]): void {
  if (localStorage.getItem(NEWEST) !== ownPage) return;
  setItem.call(sessionStorage, HELD, JSON.stringify({ pages, records: present() }));
  clear.call(localStorage);
}
/** Undefined when others have been connected since: a browser also brings back a tab with what it held long ago. */
function held(lastPage?: string): Record<string, string> | undefined {
  const { pages, records } = JSON.parse(sessionStorage.getItem(HELD) ?? '{}');
  sessionStorage.removeItem(HELD);
  return pages?.includes(lastPage) ? records : undefined;
}

/**
 * Begins with what the shell knows, or with what the page that was connected last has left in this tab: its last changes
 * may still be on their way.
 */
export function keepStorage(
  known: Record<string, string>,
  lastPage: string | undefined,
  save: (changes: Changes, whole?: boolean) => void,
): void {
  const own = held(lastPage);
  localStorage.clear();
  for (const [key, value] of Object.entries(own ?? known)) localStorage.setItem(key, value);
  if (own) save(own, true);
  claim();
  window.addEventListener('pagehide', () => hold(own ? [lastPage, ownPage] : [ownPage]));

  Storage.prototype.setItem = function (key, value) {
    setItem.call(this, key, value);
    if (this === localStorage) save({ [key]: String(value) });
  };
  Storage.prototype.removeItem = function (key) {
    removeItem.call(this, key);
    if (this === localStorage) save({ [key]: null });
  };
  Storage.prototype.clear = function () {
    clear.call(this);
    if (this !== localStorage) return;
    save({}, true);
    claim();
  };
}
