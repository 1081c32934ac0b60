/*
 * Checks which texts pass as containing a mail address, and that a hostile length doesn't slow the
 * check.
 */
import { expect, it } from 'vitest';
import { mailRules } from './rules';

const isMail = (typed: string): boolean => mailRules(typed).every(([isBroken]) => !isBroken);

it.each([
  ['home@example.com', true],
  ['my mail is home@example.com.', true],
  ['@home@example.com', true],
  ['home@example', false],
  ['home@.com', false],
  ['home@example.', false],
  ['home@ example.com', false],
  ['@example.com', false],
])('a text with a mail address: %j', (typed, isRight) => {
  expect(isMail(typed)).toBe(isRight);
});

it('a long text is judged at once', () => {
  // A pattern that tried each "@" as a new start would take far longer here.
  expect(isMail('@'.repeat(100_000))).toBe(false);
});
