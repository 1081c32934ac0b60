/*
 * Runs the three-way merge on small records whose lists are spelled as strings, one letter for one
 * entry, so that a case reads as base, mine, theirs and result. The first tests show which changes
 * combine and which throw `Undecided` until a side is given. The last group leads a `Merger`
 * through several saves, where the order of calls counts: a later `merge` may take its base from
 * what earlier ones sent.
 */
import { describe, expect, it } from 'vitest';
import { mergedSet } from './lists';
import { Merger, merge, type Side, Undecided } from './merge';

/** Entries by letters. */
const list = (letters: string) => [...letters].map((entry) => ({ entry }));
const lettersOf = (entries: { entry: string }[]): string => entries.map(({ entry }) => entry).join('');

describe('a list', () => {
  const merged = (base: string, mine: string, theirs: string, side?: Side): string => {
    const versions = {
      base: { actions: list(base) },
      mine: { actions: list(mine) },
      theirs: { actions: list(theirs) },
    };
    return lettersOf(merge(versions, { names: { actions: 'actions' }, side }).actions);
  };

  // In the last row both drop `a` and add behind `c`. The two additions meet at one place, where
  // those of the other phone come first: `y`, then `x`. Rows changed on one side only, or alike on
  // both, are settled before `mergedList` is called.
  it.each([
    ['left alone here', 'ab', 'ab', 'cb', 'cb'],
    ['changed only here', 'ab', 'ba', 'ab', 'ba'],
    ['added to by both, each at its place', 'ab', 'axb', 'aby', 'axby'],
    ['removed from by both', 'abc', 'bc', 'ab', 'b'],
    ['removed from here, added to there', 'ab', 'b', 'abd', 'bd'],
    ['changed here, added to there', 'ab', 'aX', 'abd', 'aXd'],
    ['sorted there, added to here', 'abc', 'abcx', 'cab', 'cabx'],
    ['of like entries, added to behind the last', 'pap', 'pa', 'papx', 'pax'],
    ['the same on both', 'a', 'ab', 'ab', 'ab'],
    ['of like entries, changed here before the last', 'pap', 'Xap', 'papx', 'Xapx'],
    ['removed from by both, and added to by both', 'abc', 'bcx', 'bcy', 'bcyx'],
  ])('that was %s', (_how, base, mine, theirs, expected) => {
    expect(merged(base, mine, theirs)).toBe(expected);
  });

  it.each([
    ['whose entry both have changed', 'ab', 'Xb', 'Yb'],
    ['whose entry one has deleted, the other changed', 'ab', 'b', 'Xb'],
    ['that both have sorted', 'abc', 'bac', 'acb'],
  ])('%s takes a decision', (_how, base, mine, theirs) => {
    expect(() => merged(base, mine, theirs)).toThrow(Undecided);
    expect([merged(base, mine, theirs, 'mine'), merged(base, mine, theirs, 'theirs')]).toEqual([mine, theirs]);
  });
});

it('asks for all parts at once that both have changed, and merges the others', () => {
  const base = { name: 'a', days: '1', active: 1, gone: 1, hidden: 1 };
  const mine = { ...base, name: 'b', days: '2', hidden: 2 };
  const { gone: _gone, ...theirs } = { ...base, name: 'c', days: '3', active: 0, hidden: 3, extra: 1 };
  // `hidden` has no name here. Both have changed it, but nobody is asked about it, and it stays 2
  // as on this phone even with side `theirs`.
  const names = { name: 'name', days: 'days', active: 'active' } as const;
  const all = (side?: Side) => merge<object>({ base, mine, theirs }, { names, side });
  expect(() => all()).toThrow(new Undecided(['name', 'days']));
  expect(all('theirs')).toEqual({ name: 'c', days: '3', active: 0, hidden: 2, extra: 1 });
});

it('asks where changes do not fit each other, and takes both parts from one side then', () => {
  // Merged apart, start comes from there and end from here: 20 and 10, which don't fit, although 1
  // to 10 and 20 to 31 both do. `name` is outside the fitting and becomes `b` even with side
  // `mine`.
  const merged = (side?: Side) =>
    merge(
      {
        base: { start: 1, end: 31, name: 'a' },
        mine: { start: 1, end: 10, name: 'a' },
        theirs: { start: 20, end: 31, name: 'b' },
      },
      {
        names: { start: 'starttime', end: 'endtime' },
        fitting: [{ parts: ['start', 'end'], doFit: ({ start, end }) => start <= end }],
        side,
      },
    );
  expect(() => merged()).toThrow(new Undecided(['starttime']));
  expect(merged('mine')).toEqual({ start: 1, end: 10, name: 'b' });
});

it('of members that are ticked or not, has what both have ticked and lacks what either has unticked', () => {
  const [base, mine, theirs] = ['ab', 'ac', 'bd'].map(list);
  // `a` and `b` have each been unticked by one side and go. `d` stands before `c` because what is
  // left of the other phone's list comes first.
  expect(lettersOf(mergedSet({ base: base!, mine: mine!, theirs: theirs! }))).toBe('dc');
});

describe('an attempt whose answer got lost', () => {
  interface Stored {
    name: string;
    actions: { entry: string }[];
  }
  const of = (name: string, letters: string): Stored => ({ name, actions: list(letters) });
  const names = { name: 'name', actions: 'actions' } as const;
  const merger = () => new Merger<Stored, Stored>(of('a', 'p'), (record) => record, { names });

  it('was stored: the next one changes the same things again, and keeps what the other phone has added', () => {
    const merging = merger();
    const sent = merging.merge(of('b', 'X'), of('a', 'pt'));
    expect(sent).toEqual(of('b', 'Xt'));
    // What stands there equals what was sent, so the base is what was edited then, `b` with `X`,
    // and not the sent `Xt`. Against `X`, the `t` counts as added there and stays.
    expect(merging.merge(of('c', 'Y'), sent)).toEqual(of('c', 'Yt'));
    expect(merging.merge(of('a', 'p'), of('c', 'Yt'))).toEqual(of('a', 'pt'));
  });

  it('was stored, and the next one was not: what stands there is still no change of another phone', () => {
    const merging = merger();
    const sent = merging.merge(of('b', 'X'), of('a', 'p'));
    merging.merge(of('c', 'Y'), sent);
    expect(merging.isOwn(sent)).toBe(true);
    // The newest attempt sent `c` and `Y`, which don't match; the older one does and gives the
    // base `b` with `X`. Against the opened `a`, both would have changed the name, and this would
    // throw.
    expect(merging.merge(of('d', 'Z'), sent)).toEqual(of('d', 'Z'));
  });

  it('was not stored: the next one begins where the record was opened', () => {
    const merging = merger();
    merging.merge(of('b', 'p'), of('a', 'p'));
    expect(merging.merge(of('a', 'pq'), of('a', 'p'))).toEqual(of('a', 'pq'));
    expect(() => merging.merge(of('b', 'p'), of('z', 'p'))).toThrow(Undecided);
  });

  it('made a new record, which is found again', () => {
    const merging = merger();
    expect(merging.isOwn(of('b', 'p'))).toBe(false);
    merging.merge(of('b', 'p'), null);
    // The name is left out of the comparison, so `a` with the same list is still own, while an
    // added `q` makes it a different record.
    expect([of('b', 'p'), of('a', 'p'), of('b', 'pq')].map((there) => merging.isOwn(there))).toEqual([
      true,
      true,
      false,
    ]);
    expect(merging.merge(of('c', ''), of('b', 'p'))).toEqual(of('c', ''));
  });
});
