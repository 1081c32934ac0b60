/** Two phones have changed one list: what either has added stays, and what either has removed goes. */
import { isPlainRecord } from '../../core/readers';

export interface Versions<T> {
  base: T;
  mine: T;
  theirs: T;
}

/** Writers give the fields of a record in any order. */
const inOrder = (_name: string, value: unknown): unknown =>
  isPlainRecord(value)
    ? Object.fromEntries(
        Object.keys(value)
          .sort()
          .map((name) => [name, value[name]]),
      )
    : value;
export const comparable = (value: unknown): string => JSON.stringify(value, inOrder);
export const sameFields = (one: unknown, other: unknown): boolean => comparable(one) === comparable(other);

/** How a list differs from `base`. */
interface Difference<E> {
  /** Whether it still has each entry of `base`, in their order. */
  kept: boolean[];
  /** What has come before each of them, or in the place of those that are gone there, and at the end. */
  added: E[][];
}

function differenceOf<E>(base: readonly E[], list: readonly E[]): Difference<E> {
  const [before, now] = [base.map(comparable), list.map(comparable)];
  /** How many entries the rest of both lists can have in common. */
  const common = Array.from({ length: base.length + 1 }, () => new Array<number>(list.length + 1).fill(0));
  for (let i = base.length - 1; i >= 0; i--)
    for (let j = list.length - 1; j >= 0; j--)
      common[i]![j] =
        before[i] === now[j] ? common[i + 1]![j + 1]! + 1 : Math.max(common[i + 1]![j]!, common[i]![j + 1]!);
  const kept = base.map(() => false);
  const added: E[][] = [...base, null].map(() => []);
  for (let i = 0, j = 0, place = 0; j < list.length; ) {
    if (i < base.length && before[i] === now[j]) {
      kept[i++] = true;
      place = i;
      j++;
    } else if (i < base.length && common[i + 1]![j]! >= common[i]![j + 1]!) i++;
    else added[place]!.push(list[j++]!);
  }
  return { kept, added };
}

const isIn = <E>(list: readonly E[], entry: E): boolean => list.some((one) => sameFields(one, entry));

/** What was added at one place by both, once where it is the same. */
function together<E>(mine: readonly E[], theirs: readonly E[]): E[] {
  const { added } = differenceOf(mine, theirs);
  return added.flatMap((entries, place) => [...entries, ...mine.slice(place, place + 1)]);
}

/** Null when the user has to decide between the two lists: both have changed one entry, or the order. */
export function mergedList<E>({ base, mine, theirs }: Versions<readonly E[]>): E[] | null {
  const [own, there] = [differenceOf(base, mine), differenceOf(base, theirs)];
  const isKept = base.map((_entry, place) => own.kept[place]! && there.kept[place]!);
  /** What stands in the place of an entry that is gone. */
  const instead = ({ kept, added }: Difference<E>, place: number): E[] => added[kept.lastIndexOf(true, place) + 1]!;
  const isChangedTwice = base.some(
    (_entry, place) =>
      !own.kept[place] && !there.kept[place] && !sameFields(instead(own, place), instead(there, place)),
  );
  const moved = ({ kept, added }: Difference<E>): E[] =>
    base.filter((entry, place) => !kept[place] && isIn(added.flat(), entry));
  const [movedHere, movedThere] = [moved(own), moved(there)];
  const isMovedTwice = movedHere.length > 0 && movedThere.length > 0;
  const isMovedAndGone =
    movedHere.some((entry) => !isIn(theirs, entry)) || movedThere.some((entry) => !isIn(mine, entry));
  if (isChangedTwice || isMovedTwice || isMovedAndGone) return null;
  return own.added.flatMap((entries, place) => [
    ...together(entries, there.added[place]!),
    ...(isKept[place] ? [base[place]!] : []),
  ]);
}

/** Members that are only ticked or not: nobody has to decide about them. */
export function mergedSet<E>({ base, mine, theirs }: Versions<readonly E[]>): E[] {
  const left = theirs.filter((entry) => isIn(mine, entry) || !isIn(base, entry));
  return [...left, ...mine.filter((entry) => !isIn(base, entry) && !isIn(theirs, entry))];
}
