/** Iterating with callbacks, for the modules that are written that way, and the adapters to and from promises. */
type Complete = (error?: unknown) => void;

export const XC_async = {
  /** Starts the worker for every item at once; the end is told once, with the first error if there was one. */
  each<T>(items: T[] | null | undefined, worker: (item: T, complete: Complete) => void, done: Complete): void {
    let open = items?.length ?? 0;
    let told = false;
    const tell = (error?: unknown): void => {
      if (told) return;
      told = true;
      if (error) done(error);
      else done();
    };
    if (!items || open === 0) return tell();
    for (const item of items) {
      worker(item, (error) => {
        open--;
        if (error || open === 0) tell(error);
      });
    }
  },
};

/**
 * Turns a call whose callback gets (error, result) into a promise. A call that works with promises itself returns its
 * own: should it fail on the way, nobody would be called back.
 */
export function promised<R>(call: (done: (error: unknown, result?: R) => void) => unknown): Promise<R> {
  return new Promise((resolve, reject) => {
    const work = call((error, result) => (error ? reject(error) : resolve(result as R)));
    if (work instanceof Promise) work.catch(reject);
  });
}

/** Hands a promise's outcome to a callback, once; what the callback throws is its own. */
export function calledBack<R, E = unknown>(work: Promise<R>, done?: (error: E | null, result?: R) => void): void {
  work.then(
    (result) => setTimeout(() => done?.(null, result)),
    (error: E) => setTimeout(() => done?.(error ?? (new Error('failed') as E))),
  );
}

/** For what goes on without a view; `Scope` has the same for views. */
export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Longer than any request takes: hubs read their devices one by one. */
const LONGEST = 90_000;

/** Fails when the work takes longer. Otherwise a peer that never answers would leave the app covered. */
export function inTime<T>(work: Promise<T>, limit = LONGEST): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const end = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('no answer')), limit);
  });
  return Promise.race([work, end]).finally(() => clearTimeout(timer));
}

/** Whether it went well, for callers that tell every failure alike. */
export const succeeds = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    () => false,
  );
