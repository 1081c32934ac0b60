/** Sender addresses that the app makes up for receivers which learn one, instead of telling one of their own. */

const DIGITS = 8;

const drawn = (): string =>
  Array.from({ length: DIGITS }, () => Math.floor(Math.random() * 16).toString(16))
    .join('')
    .toUpperCase();

/** Drawn, not counted: another phone in the home, whose devices this one doesn't know, would count the same way. */
export function freshAddress(taken: readonly unknown[]): string {
  let address = drawn();
  while (taken.includes(address)) address = drawn();
  return address;
}
