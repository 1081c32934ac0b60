/** Waiting that ends with the screen that waits. */
import type { Scope } from '../../core/scope';

/** Lasts for a time, or until the scope ends; whoever goes on asks whether it has. */
export function pause(scope: Scope, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const forget = scope.onEnd(resolve);
    scope.after(milliseconds, () => {
      forget();
      resolve();
    });
  });
}
