/**
 * Several phones change one home. Before a record is saved, what stands on the gateway is read again, and three versions
 * are merged: `base` as it was opened, `mine` as it was edited, and `theirs` as it is now.
 */
import type { TextKey } from '../../texts/keys';
import { mergedList, mergedSet, sameFields, type Versions } from './lists';

export type Side = 'mine' | 'theirs';

/** Both have changed the same thing. Whoever saves through `carryOut` has the user decide, and saves then. */
export class Undecided extends Error {
  constructor(readonly things: readonly TextKey[]) {
    super(`changed on two phones: ${things}`);
  }
}

type Parts = Record<string, unknown>;

/** Parts that must fit each other, the first of which names them. */
export interface Fitting<P> {
  parts: readonly string[];
  /** Two changes may fit only by themselves: then all these parts come from one side. */
  doFit(record: P): boolean;
}
export interface Merging<P = Parts> {
  /** What the user reads for each part. He isn't asked about parts without a name: those of this phone stand. */
  names: Partial<Record<string, TextKey>>;
  /** Lists whose entries are only ticked or not. */
  sets?: readonly string[];
  fitting?: readonly Fitting<P>[];
  /** What the user has decided. */
  side?: Side;
}

/** The value of one part; nothing when it takes a decision. */
function mergedPart({ base, mine, theirs }: Versions<unknown>, isSet: boolean): { value: unknown } | null {
  if (sameFields(mine, base) || sameFields(mine, theirs)) return { value: theirs };
  if (sameFields(theirs, base)) return { value: mine };
  const lists = [base ?? [], mine, theirs];
  if (!lists.every(Array.isArray)) return null;
  const versions = { base: lists[0], mine, theirs } as Versions<object[]>;
  const value = isSet ? mergedSet(versions) : mergedList(versions);
  return value && { value };
}

/** Parts are merged apart. Throws `Undecided` where both have changed the same one, until the user has chosen a side. */
export function merge<P extends object>(versions: Versions<P>, merging: Merging<P>): P {
  const { names, sets = [], fitting = [], side } = merging;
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
  const merged: Parts = Object.fromEntries(parts);
  for (const { parts, doFit } of fitting) {
    if (undecided.length || doFit(merged as P) || !doFit(versions.mine) || !doFit(versions.theirs)) continue;
    if (!side) undecided.push(names[parts[0]!]!);
    else for (const name of parts) merged[name] = { mine, theirs }[side][name];
  }
  if (undecided.length) throw new Undecided([...new Set(undecided)]);
  return Object.fromEntries(Object.entries(merged).filter(([, value]) => value !== undefined)) as P;
}

/**
 * One record through all attempts to save it. An attempt may have been stored although its answer got lost: what stands
 * there as this phone has sent it is its own, and no change of another phone.
 */
export class Merger<R, P extends object> {
  private opened: P;
  /** The newest first. One that failed leaves there what an earlier one has stored. */
  private readonly attempts: { mine: P; sent: P }[] = [];

  /** `partsOf` gives what is merged apart. */
  constructor(
    opened: R,
    private readonly partsOf: (record: R) => P,
    private readonly merging: Omit<Merging<P>, 'side'>,
  ) {
    this.opened = structuredClone(partsOf(opened));
  }

  /** What the record was when it was opened, and each time it was sent. */
  get versions(): P[] {
    return [this.opened, ...this.attempts.map(({ sent }) => sent)];
  }
  /** Whether a record is there because of an attempt. It may have been renamed since. */
  isOwn(record: R): boolean {
    const there = { ...this.partsOf(record), name: '' };
    return this.attempts.some(({ sent }) => sameFields(there, { ...sent, name: '' }));
  }
  /** Whether it stands there as it was sent last. */
  isStored = (record: R): boolean => sameFields(this.partsOf(record), this.attempts[0]?.sent);
  /** To be told the record as it is sent, when something was added to the merged one. */
  sending(record: R): void {
    this.attempts[0]!.sent = structuredClone(this.partsOf(record));
  }

  /** What is to be sent. `there` is missing while nothing is stored. */
  merge(edited: R, there: R | null | undefined, side?: Side): P {
    const mine = this.partsOf(edited);
    const theirs = there && this.partsOf(there);
    // What will be otherwise in a new record, others have changed.
    if (!theirs) this.opened = structuredClone(mine);
    const sent = theirs ? merge({ base: this.baseOf(theirs), mine, theirs }, { ...this.merging, side }) : mine;
    this.attempts.unshift(structuredClone({ mine, sent }));
    return sent;
  }

  /** Parts that stand there as they were sent have been changed here since then, others since the record was opened. */
  private baseOf(theirs: P): P {
    const { opened, attempts } = this;
    const parts = Object.keys({ ...opened, ...theirs }) as (keyof P)[];
    const versions = parts.map((name) => {
      const stored = attempts.find(({ sent }) => sameFields(theirs[name], sent[name]));
      return [name, (stored?.mine ?? opened)[name]];
    });
    return Object.fromEntries(versions);
  }
}
