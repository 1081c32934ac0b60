/*
 * Runs `merge` on small records and checks which changes it joins by itself and which it hands
 * back as `Undecided`. Lists are written as strings, one letter per entry, and go through `merged`
 * as the single part `actions`; the last test uses a record of plain values.
 */
import { describe, expect, it } from 'vitest';
import { merge, type Side, Undecided } from './merge';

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

  // In "aXd", `b` is gone here, so `d` looks for its place behind `a` and then steps over `X`,
  // which came instead of `b`.
  it.each([
    ['left alone here', 'ab', 'ab', 'cb', 'cb'],
    ['changed only here', 'ab', 'ba', 'ab', 'ba'],
    ['added to by both, each at its place', 'ab', 'axb', 'aby', 'axby'],
    ['removed from by both', 'abc', 'bc', 'ab', 'b'],
    ['removed from here, added to there', 'ab', 'b', 'abd', 'bd'],
    ['changed here, added to there', 'ab', 'aX', 'abd', 'aXd'],
    ['sorted there, added to here', 'abc', 'abcx', 'cab', 'cxab'],
    ['of like entries, added to behind the last', 'pap', 'pa', 'papx', 'pax'],
    ['the same on both', 'a', 'ab', 'ab', 'ab'],
  ])('that was %s', (_how, base, mine, theirs, expected) => {
    expect(merged(base, mine, theirs)).toBe(expected);
  });

  // Replacing `a` on both sides, or reordering on both, leaves no common order to build on. With a
  // side given, that side's whole list is taken.
  it.each([
    ['whose entry both have changed', 'ab', 'Xb', 'Yb'],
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
  const names = { name: 'name', days: 'days', active: 'active' } as const;
  const all = (side?: Side) => merge<object>({ base, mine, theirs }, { names, side });
  expect(() => all()).toThrow(new Undecided(['name', 'days']));
  // `hidden` has no name, so it stays 2 from `mine` even when `theirs` is chosen; `gone` was
  // untouched here, so its removal there wins.
  expect(all('theirs')).toEqual({ name: 'c', days: '3', active: 0, hidden: 2, extra: 1 });
});
