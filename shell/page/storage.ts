/** Keeps the page's lasting storage in the shell as well, which has it ready for the next start. */

type Changes = Record<string, string | null>;

export function keepStorage(
  known: Record<string, string> | null,
  save: (changes: Changes, whole?: boolean) => void,
): void {
  const { setItem, removeItem, clear } = Storage.prototype;
  // A page that loads itself again has the newest state: its last changes may still be on their way.
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (known && navigation?.type !== 'reload') {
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
