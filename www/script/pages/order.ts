/** The orders that the user gives to rooms, devices and favourites: places counted from 0, kept in the records. */

/** Records that have no place yet stand at the end, in the order in which they were made. */
export function inOrder<T>(records: T[], placeOf: (record: T) => unknown): T[] {
  const place = (record: T): number => Number(placeOf(record) ?? Number.MAX_SAFE_INTEGER);
  return [...records].sort((one, other) => place(one) - place(other));
}
