/** The callback, which runs at the first call and never again. */
export function once<F extends (...args: never[]) => void>(callback: F): F {
  let called = false;
  return ((...args: Parameters<F>) => {
    if (called) return;
    called = true;
    callback(...args);
  }) as F;
}
