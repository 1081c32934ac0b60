/** How long something is waited for. Only time awake counts: a phone that sleeps hears nobody, whoever may have answered. */

/** No question with its pause takes longer: what lasts beyond that was slept through. */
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

  /** Something has moved. */
  renew(): void {
    this.waited = 0;
    this.last = Date.now();
  }
}

/** No timer of a phone that is awake comes so late. */
const SLEPT = 10_000;

/** Runs when nothing has been heard for so long. What it gives calls it off. */
export function afterSilence(milliseconds: number, run: () => void): () => void {
  const due = Date.now() + milliseconds;
  let cancel = (): void => clearTimeout(timer);
  const timer = setTimeout(() => {
    if (Date.now() - due > SLEPT) cancel = afterSilence(milliseconds, run);
    else run();
  }, milliseconds);
  return () => cancel();
}
