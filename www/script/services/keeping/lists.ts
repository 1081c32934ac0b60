/** Two phones have changed one list: what either has added stays, and what either has removed goes. */
import { sameContent } from '../../core/format';

export interface Versions<T> {
  base: T;
  mine: T;
  theirs: T;
}

type Keys = readonly string[];
const only = (keys: Keys, others: Keys): string[] => keys.filter((key) => others.includes(key));
const without = (keys: Keys, others: Keys): string[] => keys.filter((key) => !others.includes(key));

/** Entries alike are told apart by their number: a second pause is another one. */
function numbered(contents: Keys): string[] {
  const counts = new Map<string, number>();
  return contents.map((content) => {
    const count = (counts.get(content) ?? 0) + 1;
    counts.set(content, count);
    return `${count} ${content}`;
  });
}

/** The longest row of entries that stand in both lists in the same order, as pairs of places. */
function inCommon(one: Keys, other: Keys): [number, number][] {
  const lengths = Array.from({ length: one.length + 1 }, () => new Array<number>(other.length + 1).fill(0));
  const at = (i: number, j: number): number => lengths[i]![j]!;
  for (let i = one.length - 1; i >= 0; i--)
    for (let j = other.length - 1; j >= 0; j--)
      lengths[i]![j] = one[i] === other[j] ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1));
  const pairs: [number, number][] = [];
  for (let i = 0, j = 0; i < one.length && j < other.length; ) {
    if (one[i] === other[j]) pairs.push([i++, j++]);
    else if (at(i + 1, j) >= at(i, j + 1)) i++;
    else j++;
  }
  return pairs;
}

/** Each entry's key: the one that it had in `base`, also when it has moved, or else one of its own. */
function keysOf(list: Keys, base: Keys, baseKeys: Keys): string[] {
  const keys = new Map(inCommon(base, list).map(([from, to]) => [to, baseKeys[from]!]));
  const left = without(baseKeys, [...keys.values()]);
  const added = numbered(list.filter((_content, place) => !keys.has(place)));
  return list.map((content, place) => {
    const known = keys.get(place);
    if (known) return known;
    const key = added.shift()!;
    const moved = left.findIndex((one) => base[baseKeys.indexOf(one)] === content);
    return moved < 0 ? `new ${key}` : left.splice(moved, 1)[0]!;
  });
}

/** What was added stands behind the same entry as before, or behind what has come in its place. */
function inserted(list: Keys, added: Keys, source: Keys): string[] {
  const merged = [...list];
  for (const key of added) {
    const before = source.slice(0, source.indexOf(key));
    const last = before.findLastIndex((known) => merged.includes(known));
    let place = last < 0 ? 0 : merged.indexOf(before[last]!) + 1;
    const isInstead = (): boolean => place < merged.length && !source.includes(merged[place]!);
    for (let gone = before.length - 1 - last; gone > 0 && isInstead(); gone--) place++;
    merged.splice(place, 0, key);
  }
  return merged;
}

/** What has come in the place of an entry that is gone: an entry that was changed, and not deleted. */
function changedTo(gone: string, base: Keys, list: Keys): string | undefined {
  const place = base.indexOf(gone);
  const before = base.slice(0, place).findLastIndex((key) => list.includes(key));
  const start = before < 0 ? 0 : list.indexOf(base[before]!) + 1;
  const instead = list[start + place - before - 1];
  const isBetween = list.slice(start, start + place - before).every((key) => !base.includes(key));
  return isBetween ? instead : undefined;
}

/** What either has added stays, and what either has removed goes. Nothing when both have changed one entry or the order. */
function mergedKeys({ base, mine, theirs }: Versions<Keys>): string[] | null {
  const hasMoved = (keys: Keys): boolean => !sameContent(only(keys, base), only(base, keys));
  const isChangedTwice = without(base, [...mine, ...theirs]).some(
    (gone) => changedTo(gone, base, mine) !== changedTo(gone, base, theirs),
  );
  if (isChangedTwice || (hasMoved(mine) && hasMoved(theirs))) return null;
  const [first, second] = hasMoved(theirs) ? [theirs, mine] : [mine, theirs];
  const kept = first.filter((key) => !base.includes(key) || second.includes(key));
  return inserted(kept, without(without(second, base), first), second);
}

/** Null when the user has to decide between the two lists. */
export function mergedList<E>({ base, mine, theirs }: Versions<readonly E[]>): E[] | null {
  const contentsOf = (list: readonly E[]): Keys => list.map((entry) => JSON.stringify(entry));
  const contents = contentsOf(base);
  const known = numbered(contents);
  const own = keysOf(contentsOf(mine), contents, known);
  const there = keysOf(contentsOf(theirs), contents, known);
  const keys = mergedKeys({ base: known, mine: own, theirs: there });
  return keys?.map((key) => (own.includes(key) ? mine[own.indexOf(key)]! : theirs[there.indexOf(key)]!)) ?? null;
}

/** Members that are only ticked or not: nobody has to decide about them. */
export function mergedSet<E>({ base, mine, theirs }: Versions<readonly E[]>): E[] {
  const [known, own, there] = [base, mine, theirs].map((list) => {
    const keys = numbered(list.map((entry) => JSON.stringify(entry)));
    return new Map(list.map((entry, place) => [keys[place]!, entry]));
  }) as [Map<string, E>, Map<string, E>, Map<string, E>];
  const left = [...there].filter(([key]) => own.has(key) || !known.has(key));
  const added = [...own].filter(([key]) => !known.has(key) && !there.has(key));
  return [...left, ...added].map(([, entry]) => entry);
}
