/** What a view starts ends with the view: listeners, timers, polls and subscriptions belong to its scope. */
export interface Subscription {
  unsubscribe(): void;
}

type End = () => void;

/** Runs one of several callbacks: its failure goes to the error handler, and doesn't keep the others from running. */
export function guarded(run: () => void): void {
  try {
    run();
  } catch (error) {
    setTimeout(() => {
      throw error;
    });
  }
}

export class Scope {
  private readonly controller = new AbortController();
  private readonly ends = new Set<End>();

  /** For whatever takes an `AbortSignal` itself: DOM listeners, fetches. */
  get signal(): AbortSignal {
    return this.controller.signal;
  }
  get ended(): boolean {
    return this.controller.signal.aborted;
  }

  /** Runs `end` when the scope ends, at once if it has ended. The result takes it back. */
  onEnd(end: End): End {
    if (this.ended) end();
    else this.ends.add(end);
    return () => this.ends.delete(end);
  }

  after(milliseconds: number, run: () => void): End {
    const timer = setTimeout(() => {
      cancel();
      run();
    }, milliseconds);
    const cancel = this.cancellable(() => clearTimeout(timer));
    return cancel;
  }

  /** Lasts for a time, or until the scope ends; whoever goes on asks whether it has. */
  pause(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      const forget = this.onEnd(resolve);
      this.after(milliseconds, () => {
        forget();
        resolve();
      });
    });
  }

  every(milliseconds: number, run: () => void): End {
    const timer = setInterval(run, milliseconds);
    return this.cancellable(() => clearInterval(timer));
  }

  private cancellable(stop: End): End {
    const forget = this.onEnd(stop);
    return () => {
      forget();
      stop();
    };
  }

  /** Keeps a subscription or an event handle until the scope ends. */
  add<T extends Subscription | { off(): void }>(held: T): T {
    this.onEnd(() => ('off' in held ? held.off() : held.unsubscribe()));
    return held;
  }

  listen<K extends keyof HTMLElementEventMap>(
    target: EventTarget,
    name: K | (string & {}),
    run: (event: HTMLElementEventMap[K]) => void,
  ): void {
    target.addEventListener(name, run as EventListener, { signal: this.signal });
  }

  /** Wraps a callback so that an answer after the end is dropped. */
  guard<A extends unknown[]>(run: (...args: A) => void): (...args: A) => void {
    return (...args) => {
      if (!this.ended) run(...args);
    };
  }

  /** A scope that ends with this one, or before it. */
  child(): Scope {
    const inner = new Scope();
    const cancel = this.onEnd(() => inner.end());
    inner.onEnd(cancel);
    return inner;
  }

  end(): void {
    if (this.ended) return;
    this.controller.abort();
    for (const end of [...this.ends]) guarded(end);
    this.ends.clear();
  }
}
