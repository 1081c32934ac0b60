/** Lists that several gateways keep together. They are shown as the gateways answer: a silent one holds up nobody. */
import { inTime } from '../../core/async';
import { MDemoHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { onMissedNews } from '../../services/news';

/** What one gateway is asked for. */
export interface Reading<E> {
  /** Null while nobody knows which one keeps it. */
  gateway: GatewayRecord | null;
  /** Rejects when they can't be read. */
  entries: Promise<E[]>;
}

interface Gathered<E> {
  ask(): Reading<E>[];
  /** Shows that something is read, until there is something to show. */
  cover(work: () => Promise<void>): Promise<void>;
  /** In the order of the questions. Where some have failed, an empty list doesn't mean that there is nothing. */
  show(entries: E[], hasFailed: boolean, target?: unknown): void;
  /** Says that these gateways have not answered. */
  tellMissing(gateways: readonly (GatewayRecord | null)[]): void;
}

/** What comes within this time is shown together. */
const TOGETHER = 500;

export class Gathering<E> {
  /** What each gateway has told, by the place of its question. */
  private known: E[][] = [];
  private last = 0;

  constructor(
    private readonly scope: Scope,
    private readonly list: Gathered<E>,
  ) {}

  /** Reads all anew. Of several readings only the last one counts. */
  refresh(target?: unknown): void {
    void this.read(false, target);
  }

  /**
   * While the phone slept or had no network, others have changed what is listed. What a gateway has told before stays
   * until it answers, and nothing is said of those that don't.
   */
  follow(): void {
    onMissedNews(this.scope, () => void this.read(true));
  }

  private async read(isFollowing: boolean, target?: unknown): Promise<void> {
    const { scope, list } = this;
    // The first reading may have been cut short: then nothing is shown yet that could stay.
    const isQuiet = isFollowing && this.known.length > 0;
    const reading = ++this.last;
    const isWanted = (): boolean => reading === this.last && !scope.ended;
    const questions = list.ask();
    const told = isQuiet && this.known.length === questions.length ? [...this.known] : questions.map((): E[] => []);
    const missing: (GatewayRecord | null)[] = [];
    let hasNews = !isQuiet;
    const whole = Promise.all(
      questions.map(async ({ gateway, entries }, place) => {
        const found = await entries.catch(() => null);
        if (!found) return void missing.push(gateway);
        told[place] = found;
        hasNews = true;
      }),
    );

    const uncover = isQuiet ? (): void => {} : this.cover();
    let aim = target;
    for (let isWhole = false; !isWhole && isWanted(); ) {
      isWhole = await inTime(whole, TOGETHER).then(Boolean, () => false);
      const entries = told.flat() as E[];
      if (!isWanted() || !hasNews || !(isWhole || entries.length)) continue;
      hasNews = false;
      this.known = told;
      uncover();
      list.show(entries, missing.length > 0, aim);
      aim = undefined;
    }
    uncover();
    if (missing.length && !isQuiet && isWanted() && !MDemoHandler.isDemo()) list.tellMissing(missing);
  }

  private cover(): () => void {
    let uncover = (): void => {};
    const shown = new Promise<void>((resolve) => {
      uncover = resolve;
    });
    void this.list.cover(() => shown);
    return uncover;
  }
}
