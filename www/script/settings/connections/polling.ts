/** Waits until a connection shows that the user is allowing elsewhere. */
import { pause } from '../../core/async';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MOverlay } from '../../ui/overlay';
import { tap } from '../../ui/touch';

const EVERY = 1000;

/** Covers the app until it ends. The button only says so: a tap anywhere cancels. Each wait has an overlay of its own. */
export class Wait {
  isCancelled = false;
  private readonly overlay: HTMLElement | null;

  constructor() {
    const cb = (): void => {
      this.isCancelled = true;
      this.end();
    };
    const button = tap(el('button', { type: 'button', class: 'btn' }, text('cancel')), cb);
    const told = el('div', { class: 'overlay-told' }, el('span', null, text('authorization'), '...'), button);
    this.overlay = MOverlay.set({ spin: true, text: told, cb });
  }
  end(): void {
    MOverlay.removeOwn(this.overlay);
  }
}

/** True once `ask` finds the connection, false after so many tries, null when the user doesn't want to wait any more. */
export async function pollUntil(ask: () => Promise<boolean>, tries: number, wait: Wait): Promise<boolean | null> {
  for (let asked = 0; asked < tries; asked++) {
    if (wait.isCancelled) return null;
    await pause(EVERY);
    const isThere = await ask();
    if (wait.isCancelled) return null;
    if (isThere) return true;
  }
  return false;
}
