/** What every view is to the page stack and to the view that shows it. */
import { Scope } from './scope';

export abstract class View {
  /** Ends when the view leaves the screen for good, whichever way its page goes. */
  readonly scope = new Scope();

  abstract render(container: HTMLElement): void;

  onStart?(): void;
  onResume?(): void;
  onDestroy?(): void;
  /** False keeps the view; it then asks the user, and goes back itself. */
  canDestroy?(): boolean;
  /** A tap on the page's floating button. */
  onFab?(): void;
  getData?(): unknown;

  /** Shows a view inside this one; it ends with this one at the latest. */
  protected show<V extends View>(inner: V, container: HTMLElement): V {
    this.scope.onEnd(() => destroy(inner));
    inner.render(container);
    return inner;
  }
}

/** Takes a view off for good: its hook runs once, then everything that it started ends. */
export function destroy(view: View | null | undefined): void {
  if (!view || view.scope.ended) return;
  try {
    view.onDestroy?.();
  } finally {
    view.scope.end();
  }
}
