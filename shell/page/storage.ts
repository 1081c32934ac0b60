/** Keeps the page's lasting storage in the shell as well, which has it ready for the next start. */

type Changes = Record<string, string | null>;

/** The name of this browser's tab. It stays when the page is loaded again. */
export function tabName(): string {
  const name = sessionStorage.getItem(TAB) ?? crypto.randomUUID();
  sessionStorage.setItem(TAB, name);
  return name;
}
const TAB = 'host-tab';

/**
 * Begins with what the shell knows. Null for the tab that was connected last: it has the newest state itself, since its
 * last changes may still be on their way.
 */
export function keepStorage(
  known: Record<string, string> | null,
  save: (changes: Changes, whole?: boolean) => void,
): void {
  const { setItem, removeItem, clear } = Storage.prototype;
  if (known) {
    localStorage.clear();
    for (const [key, value] of Object.entries(known)) localStorage.setItem(key, value);
  } else save({ ...localStorage }, true);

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
    if (this === localStorage) save({}, true);
  };
}
