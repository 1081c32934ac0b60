/** Keeps the page's lasting storage in the shell as well, which has it ready for the next start. */

export type Changes = Record<string, string | null>;

const { setItem, removeItem, clear } = Storage.prototype;

/** The name of this browser's tab. It stays when the page is loaded again. */
export function tabName(): string {
  const name = sessionStorage.getItem(TAB) ?? crypto.randomUUID();
  sessionStorage.setItem(TAB, name);
  return name;
}
const TAB = 'host-tab';

/** In the lasting storage, which all tabs share: the page that was loaded last. */
const NEWEST = 'host-page';
const ownPage = crypto.randomUUID();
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

function hold(): void {
  if (localStorage.getItem(NEWEST) !== ownPage) return;
  setItem.call(sessionStorage, HELD, JSON.stringify(present()));
  clear.call(localStorage);
}
function held(): Record<string, string> {
  const records = sessionStorage.getItem(HELD);
  sessionStorage.removeItem(HELD);
  return records ? JSON.parse(records) : present();
}

/**
 * Begins with what the shell knows. Null for the tab that was connected last: it has the newest state itself, since its
 * last changes may still be on their way.
 */
export function keepStorage(
  known: Record<string, string> | null,
  save: (changes: Changes, whole?: boolean) => void,
): void {
  const own = held();
  localStorage.clear();
  for (const [key, value] of Object.entries(known ?? own)) localStorage.setItem(key, value);
  if (!known) save(own, true);
  claim();
  window.addEventListener('pagehide', hold);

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
