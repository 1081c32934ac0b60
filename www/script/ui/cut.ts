/** Lets a list show that it goes on below its edge. */

/** Parts of a row's height: a row with less in sight than the first is hidden, with more than the second whole. */
const [SEEN, WHOLE] = [0.45, 0.6];

/** Unless a row is seen in part at the edge, the last one is cut in half. */
export function cutLastRow(list: HTMLElement, rows: HTMLElement[]): void {
  if (list.scrollHeight <= list.clientHeight + 1) return;
  const start = list.scrollTop + (rows[0]?.offsetParent === list ? 0 : list.offsetTop);
  const seenOf = (row: HTMLElement): number => (list.clientHeight - (row.offsetTop - start)) / row.offsetHeight;
  const last = rows.filter((row) => seenOf(row) > SEEN).at(-1);
  if (last && seenOf(last) > WHOLE) list.style.maxHeight = `${last.offsetTop - start + last.offsetHeight / 2}px`;
}
