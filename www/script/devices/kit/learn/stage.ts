/** Where a teach-in shows its screens, one at a time, and what stands on each: a text and pictures that move. */
import type { Scope } from '../../../core/scope';
import { destroy, type View } from '../../../core/view';
import { type Child, el, fill } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { settle } from '../../../ui/settle';

/** Milliseconds for which each picture of several is seen. */
const PICTURE_TIME = 1000;

export class LearnStage {
  /** Addresses of those that show what to do on this screen. */
  pictures: readonly string[] = [];
  /** What the screen starts in it, such as timers and subscriptions, ends when another screen takes its place. */
  scope: Scope;

  constructor(
    private readonly owner: Scope,
    private readonly root: HTMLElement,
  ) {
    this.scope = owner.child();
  }

  show(draw: (scope: Scope) => Child): void {
    this.end();
    this.scope = this.owner.child();
    this.pictures = [];
    fill(this.root, draw(this.scope));
    this.root.scrollTop = 0;
    settle(this.root);
  }
  /** The screen is still seen, but nothing runs on it any more. */
  end(): void {
    this.scope.end();
  }
}

/** The place of a view that ends with the scope. */
export function placeOf(view: View, scope: Scope): HTMLElement {
  const place = el('div', { class: 'learn-view' });
  scope.onEnd(() => destroy(view));
  view.render(place);
  return place;
}

/** What the user has to do now: a text, and pictures that show it one after another. */
export class Instructions {
  readonly element = el('div', { class: 'learn-instructions' });
  private drawn?: Scope;

  draw(owner: Scope, content: Child, pictures: readonly string[] = []): void {
    this.drawn?.end();
    this.drawn = owner.child();
    const told = el('div', { class: 'learn-text', 'aria-live': 'polite' }, content);
    fill(this.element, told, movingPicture(this.drawn, pictures));
  }
}

/** The addresses of the vendors' pictures name no theme, and there is one for each. */
const addressOf = (path: string): string => path.replace(/^\.\/images\/(?=vendors\/)/, MUI.icon(''));

/** Not every edition has the vendors' pictures: what can't be loaded isn't seen. */
function movingPicture(scope: Scope, paths: readonly string[]): HTMLImageElement | null {
  const [first] = paths;
  if (!first) return null;
  const picture = el('img', { src: addressOf(first), alt: '' });
  for (const event of ['load', 'error']) {
    picture.addEventListener(event, () => {
      picture.hidden = event === 'error';
    });
  }
  let shown = 0;
  if (paths.length > 1) {
    scope.every(PICTURE_TIME, () => {
      shown = (shown + 1) % paths.length;
      picture.src = addressOf(paths[shown] ?? first);
    });
  }
  return picture;
}
