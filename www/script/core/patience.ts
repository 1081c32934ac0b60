/** How long something is waited for. Only time awake counts: a phone that sleeps hears nobody, whoever may have answered. */

import { gatewayError, NO_ANSWER } from './gateway';

/** A request and the pause after it never take longer. The rest of a longer time, the phone has slept. */
const LONGEST_STEP = 30_000;

export class Patience {
  private waited = 0;
  private last = Date.now();

  constructor(private readonly limit: number) {}

  /** To be asked after each try, so that there is always one after waking. */
  isOver(): boolean {
    const now = Date.now();
    this.waited += Math.min(Math.max(0, now - this.last), LONGEST_STEP);
    this.last = now;
    return this.waited >= this.limit;
  }

  /** Begins anew, as after progress. */
  renew(): void {
    this.waited = 0;
    this.last = Date.now();
  }
}

/** No timer of a phone that is awake comes so late. */
const SLEPT = 10_000;

/** Runs after this time awake, unless the result is called before: that calls it off. */
export function afterSilence(milliseconds: number, run: () => void): () => void {
  const due = Date.now() + milliseconds;
  let cancel = (): void => clearTimeout(timer);
  const timer = setTimeout(() => {
    if (Date.now() - due > SLEPT) cancel = afterSilence(milliseconds, run);
    else run();
  }, milliseconds);
  return () => cancel();
}

/** Awake, nothing that a user has asked for waits so long for its turn and its gateway. */
const LATEST = 60_000;

/** Whether what was asked for then is no longer expected: a light must not go on in the morning for a tap of last night. */
export const isTooLate = (asked: number): boolean => Date.now() - asked > LATEST;

/** For what is looked up before a command goes out: fails when the phone has slept over it. */
export async function soon<T>(lookup: Promise<T>): Promise<T> {
  const asked = Date.now();
  const found = await lookup;
  if (isTooLate(asked)) throw gatewayError(NO_ANSWER, 'too late');
  return found;
}
