/** A callback that is called at most once, whatever its caller's callees do. */
export function once<F extends (...args: never[]) => void>(callback: F): F {
  let called = false;
  return ((...args: Parameters<F>) => {
    if (called) return;
    called = true;
    callback(...args);
  }) as F;
}
