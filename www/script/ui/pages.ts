/** The page stack: every screen is a page on it, and only the top one is seen. */
import { MDemoHandler } from '../core/modes';
import { Scope } from '../core/scope';
import { hideBehind, topDialog } from './behind';
import { el } from './dom';
import { fadeIn, fadeOut } from './fade';
import { FocusPlace } from './focus';
import { text } from './markup';
import { MUI } from './mui';
import { MNoty } from './noty';
import { settle } from './settle';

export interface Page {
  _ui?: { $root: HTMLElement };
  /** Ends when the page's element goes, whichever way that happens. The stack gives a page one that has none. */
  scope?: Scope;
  onStart?(): void;
  onPause?(): void;
  onResume?(): void;
  /** False keeps the page: an editor asks the user, and then goes back itself. */
  canDestroy?(): boolean;
  onDestroy?(): void;
}

interface StackEntry {
  name: string;
  view: HTMLElement;
  page: Page;
  focus: FocusPlace;
}

class PageStack {
  private pages: StackEntry[] = [];

  add(name: string, page: Page, asRoot = false): void {
    if (MDemoHandler.isDemo() && MDemoHandler.excludedInDemo(name)) {
      MNoty.info(text('t_not_in_demo'));
      page.scope?.end();
      return;
    }
    if (!name) throw new Error('page-name not defined');
    if (!page) throw new Error('page-instance not defined');
    if (asRoot) while (this.pages.length) this.drop(this.pages.pop());
    if (this.has(name)) throw new Error('page-name already exists');

    const below = this.current();
    const view = el('div', { id: name, class: 'page' });
    this.pages.push({ name, view, page, focus: new FocusPlace(view) });
    below?.focus.leave();
    below?.page.onPause?.();
    MUI.main.append(view);
    settle();
    if (below) {
      below.view.inert = true;
      void fadeOut(below.view);
      void fadeIn(view);
    }
    MNoty.arrange();
    page.scope ??= new Scope();
    page._ui = { $root: view };
    page.onStart?.();
    // A dialog that has led here goes right after.
    queueMicrotask(() => readTitle(view));
  }

  /** Takes the top page off, and `count` more below it; one always stays. */
  back(count = 0): void {
    const top = this.current();
    if (!top || this.pages.length < 2 || top.page.canDestroy?.() === false) return;
    this.pages.pop();
    settle();
    MNoty.arrange();
    const further = Math.min(Math.max(count, 0), this.pages.length - 1);
    for (let i = 0; i < further; i++) this.drop(this.pages.pop(), false);

    const below = this.current();
    if (below) {
      below.view.inert = false;
      below.page.onResume?.();
      void fadeIn(below.view);
    }
    top.view.inert = true;
    if (below) {
      below.focus.return();
      readTitle(below.view);
    }
    void fadeOut(top.view).then(() => this.drop(top));
  }

  /** Drops the page below the top one. */
  removeLastPage(): void {
    if (this.pages.length > 1) this.drop(this.pages.splice(-2, 1)[0], false);
  }

  /**
   * Takes a page's element away and ends everything that it started. Pages that go from below the top aren't told:
   * what their hook does besides is meant for a user who leaves them.
   */
  private drop(entry: StackEntry | undefined, told = true): void {
    if (!entry) return;
    try {
      if (told) entry.page.onDestroy?.();
    } finally {
      entry.page.scope?.end();
      entry.view.remove();
    }
  }

  list(): string[] {
    return this.pages.map((entry) => entry.name);
  }
  has(name: string): boolean {
    return this.pages.some((entry) => entry.name === name);
  }
  current(): StackEntry | undefined {
    return this.pages.at(-1);
  }
  /** For a page that takes a while to load: tells later whether the user is still where he asked for it. */
  staying(): () => boolean {
    const page = this.current();
    return () => this.current() === page;
  }

  hideBackBtnHeader = (): void => this.setVisible('header .nav.left', false);
  showBackBtnHeader = (): void => this.setVisible('header .nav.left', true);
  hideRightBtnHeader = (): void => this.setVisible('header .nav.right', false);
  showRightBtnHeader = (): void => this.setVisible('header .nav.right', true);
  hideBackBtnMain = (): void => this.setVisible('main .tabs-content .back-btn-main', false);
  showBackBtnMain = (): void => this.setVisible('main .tabs-content .back-btn-main', true);
  removeBackBtnMain = (): void => this.onTop('main .tabs-content .back-btn-main', (button) => button.remove());

  private setVisible(selector: string, visible: boolean): void {
    this.onTop(selector, (button) => {
      button.style.visibility = visible ? 'visible' : 'hidden';
    });
  }
  private onTop(selector: string, change: (button: HTMLElement) => void): void {
    for (const button of this.current()?.view.querySelectorAll<HTMLElement>(selector) ?? []) change(button);
  }
}

/** From the title the keys go on, and a screen reader says where the user is. */
function readTitle(view: HTMLElement): void {
  hideBehind();
  const title = view.querySelector('h1');
  // A dialog comes first, and a field that the page has chosen.
  if (!title || topDialog() || view.contains(document.activeElement)) return;
  title.tabIndex = -1;
  title.focus({ preventScroll: true });
}

export const MPageHandler = new PageStack();
