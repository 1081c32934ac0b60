/** Waits until a connection shows that the user is allowing elsewhere. */
import { type Child, el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MOverlay } from '../../ui/overlay';

const EVERY = 1000;
const sleep = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Covers the app with a tap as the way out. Each wait has an overlay of its own. */
export class Wait {
  isCancelled = false;
  private readonly overlay: HTMLElement | null;

  constructor(content: Child = el('span', null, text('authorization'), '...')) {
    const cb = (): void => {
      this.isCancelled = true;
      this.end();
    };
    this.overlay = MOverlay.set({ spin: true, text: content, cb });
  }
  end(): void {
    MOverlay.removeOwn(this.overlay);
  }
}

/** True once `ask` finds the connection, false after so many tries, null when the user doesn't want to wait any more. */
export async function found(ask: () => Promise<boolean>, tries: number, wait: Wait): Promise<boolean | null> {
  for (let asked = 0; asked < tries; asked++) {
    if (wait.isCancelled) return null;
    await sleep(EVERY);
    const isThere = await ask();
    if (wait.isCancelled) return null;
    if (isThere) return true;
  }
  return false;
}
