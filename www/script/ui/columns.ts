/** One view at a time in one place, and the two columns of tablet screens that are built on it. */
import type { Scope } from '../core/scope';
import { destroy, type View } from '../core/view';
import { el } from './dom';
import type { Item, MEmptyListView, MMenuListView } from './widgets';

export class Stage {
  protected readonly content = el('section', { class: 'stage' });
  private shown: View | null = null;
  private latest: unknown;

  /** The view on the stage ends with the owner's scope at the latest. */
  constructor(private readonly scope: Scope) {
    scope.onEnd(() => destroy(this.shown));
  }

  render(container: HTMLElement): this {
    container.append(this.content);
    return this;
  }

  get current(): View | null {
    return this.shown;
  }

  /** Takes the former view off for good. Every view gets an element of its own, and keeps it to itself. */
  show(view: View | null): void {
    this.latest = view;
    destroy(this.shown);
    this.shown = view;
    const place = el('div', { class: 'stage-view scrolls' });
    this.content.replaceChildren(place);
    view?.render(place);
    view?.onStart?.();
  }

  /** A view whose script is still loaded is shown unless another was asked for meanwhile. */
  async showLoaded(loading: Promise<View>): Promise<void> {
    this.latest = loading;
    const view = await loading;
    if (this.latest === loading && !this.scope.ended) this.show(view);
    else view.scope.end();
  }

  /** For the owner's own `onResume`. */
  onResume(): void {
    this.shown?.onResume?.();
  }
}

/** What one chooses from stays on the left, what was chosen is on the right. */
export class Columns extends Stage {
  /** The left column, filled by its owner. */
  readonly menu = el('nav', { class: 'column-menu scrolls' });

  override render(container: HTMLElement): this {
    container.append(el('div', { class: 'two-columns' }, this.menu, this.content));
    return this;
  }

  /** Draws the menu of the entries, or the reason why there are none: then nothing is chosen either. */
  offer<T extends Item>(entries: T[], menu: MMenuListView<T>, empty: MEmptyListView): void {
    this.menu.replaceChildren();
    if (entries.length) {
      menu.setList(entries).render(this.menu);
      return;
    }
    this.show(null);
    empty.render(this.menu);
  }
}
