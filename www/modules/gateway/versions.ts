/** "1.9.2" is older than "1.10.0". */
export function isOlder(current: string, offered: string): boolean {
  const [mine = [], theirs = []] = [current, offered].map((version) => String(version).split('.').map(Number));
  for (let part = 0; part < Math.max(mine.length, theirs.length); part++) {
    // A missing or non-numeric part counts as 0, so "1.9" and "1.9.0" are equal and neither is
    // older.
    const difference = (mine[part] || 0) - (theirs[part] || 0);
    if (difference) return difference < 0;
  }
  return false;
}
