/**
 * Several phones change one home. Before an editor saves, it reads again what stands on the gateway, and merges three
 * versions: `base` as it was opened, `mine` as it was edited, and `theirs` as it is now.
 */
import { sameContent } from '../../core/format';
import type { TextKey } from '../../texts/keys';
import type { Entry } from './entries';

export interface Versions<T> {
  base: T;
  mine: T;
  theirs: T;
}
export type Side = 'mine' | 'theirs';

/** Both have changed the same thing. Whoever saves through `carryOut` has the user decide, and saves then. */
export class Undecided extends Error {
  constructor(readonly things: readonly TextKey[]) {
    super(`changed on two phones: ${things}`);
  }
}

// Lists

/** Entries alike are told apart by their number: a second pause is another one. */
function keyed<E>(list: readonly E[]): Map<string, E> {
  const counts = new Map<string, number>();
  return new Map(
    list.map((entry) => {
      const content = JSON.stringify(entry);
      const count = (counts.get(content) ?? 0) + 1;
      counts.set(content, count);
      return [`${count} ${content}`, entry];
    }),
  );
}
type Keys = readonly string[];
const only = (keys: Keys, others: Keys): string[] => keys.filter((key) => others.includes(key));
const without = (keys: Keys, others: Keys): string[] => keys.filter((key) => !others.includes(key));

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

/** What either has added stays, and what either has removed goes. Nothing when both have changed one entry or the order. */
function mergedKeys({ base, mine, theirs }: Versions<Keys>): string[] | null {
  const hasMoved = (keys: Keys): boolean => !sameContent(only(keys, base), only(base, keys));
  const [added, others] = [without(mine, base), without(theirs, base)];
  const isChangedTwice = without(base, [...mine, ...theirs]).length > 0 && added.length > 0 && others.length > 0;
  if (isChangedTwice || (hasMoved(mine) && hasMoved(theirs))) return null;
  const [first, second] = hasMoved(theirs) ? [theirs, mine] : [mine, theirs];
  const kept = first.filter((key) => !base.includes(key) || second.includes(key));
  return inserted(kept, without(without(second, base), first), second);
}

/** Members that are only ticked or not: nobody has to decide about them. */
export function mergedSet<E>({ base, mine, theirs }: Versions<readonly E[]>): E[] {
  const [known, own, there] = [base, mine, theirs].map(keyed) as [Map<string, E>, Map<string, E>, Map<string, E>];
  const left = [...there].filter(([key]) => own.has(key) || !known.has(key));
  const added = [...own].filter(([key]) => !known.has(key) && !there.has(key));
  return [...left, ...added].map(([, entry]) => entry);
}

// Records

type Parts = Record<string, unknown>;
export interface Merging {
  /** What each part is called. Others are no matter of the user's, and his own stand. */
  names: Partial<Record<string, TextKey>>;
  /** Lists whose entries are only ticked or not. */
  sets?: readonly string[];
  /** What the user has decided. */
  side?: Side;
}

/** The value of one part; nothing when it takes a decision. */
function mergedPart({ base, mine, theirs }: Versions<unknown>, isSet: boolean): { value: unknown } | null {
  if (sameContent(mine, base) || sameContent(mine, theirs)) return { value: theirs };
  if (sameContent(theirs, base)) return { value: mine };
  const lists = [base ?? [], mine, theirs];
  if (!lists.every(Array.isArray)) return null;
  const versions = { base: lists[0], mine, theirs } as Versions<Entry[]>;
  if (isSet) return { value: mergedSet(versions) };
  const [known, own, there] = [versions.base, versions.mine, versions.theirs].map(keyed) as Map<string, Entry>[];
  const keys = mergedKeys({ base: [...known!.keys()], mine: [...own!.keys()], theirs: [...there!.keys()] });
  return keys && { value: keys.map((key) => own!.get(key) ?? there!.get(key)) };
}

/** Parts are merged apart. Throws `Undecided` where both have changed the same one, until the user has chosen a side. */
export function merge<P extends object>(versions: Versions<P>, { names, sets = [], side }: Merging): P {
  const { base, mine, theirs } = versions as Versions<Parts>;
  const undecided: TextKey[] = [];
  const parts = Object.keys({ ...theirs, ...mine }).map((name) => {
    const part = { base: base[name], mine: mine[name], theirs: theirs[name] };
    const merged = mergedPart(part, sets.includes(name));
    if (merged) return [name, merged.value];
    const title = names[name];
    if (title && !side) undecided.push(title);
    return [name, part[title ? (side ?? 'mine') : 'mine']];
  });
  if (undecided.length) throw new Undecided([...new Set(undecided)]);
  return Object.fromEntries(parts.filter(([, value]) => value !== undefined)) as P;
}

/**
 * One record through all attempts to save it. An attempt may have been stored although its answer got lost: what stands
 * there as this phone has sent it is its own, and no change of another phone.
 */
export class Merger<R, P extends object> {
  private readonly opened: P;
  /** The newest first. One that failed leaves there what an earlier one has stored. */
  private readonly attempts: { mine: P; sent: P }[] = [];

  /** `partsOf` gives what is merged apart. */
  constructor(
    opened: R,
    private readonly partsOf: (record: R) => P,
    private readonly merging: Omit<Merging, 'side'>,
  ) {
    this.opened = structuredClone(partsOf(opened));
  }

  /** Whether a record is there because of an attempt. */
  isOwn = (record: R): boolean => this.attempts.some(({ sent }) => sameContent(this.partsOf(record), sent));

  /** What is to be sent. `there` is missing while nothing is stored. */
  merge(edited: R, there: R | null | undefined, side?: Side): P {
    const mine = this.partsOf(edited);
    const theirs = there && this.partsOf(there);
    const sent = theirs ? merge({ base: this.baseOf(theirs), mine, theirs }, { ...this.merging, side }) : mine;
    this.attempts.unshift(structuredClone({ mine, sent }));
    return sent;
  }

  /** Parts that stand there as they were sent have been changed here since then, others since the record was opened. */
  private baseOf(theirs: P): P {
    const { opened, attempts } = this;
    const parts = Object.keys({ ...opened, ...theirs }) as (keyof P)[];
    const versions = parts.map((name) => {
      const stored = attempts.find(({ sent }) => sameContent(theirs[name], sent[name]));
      return [name, (stored?.mine ?? opened)[name]];
    });
    return Object.fromEntries(versions);
  }
}
