/** A bar of tabs, one of them selected. */
import { el } from '../dom';
import { tap } from '../touch';
import { drawRow, type Item } from './rows';

/**
 * Keeps a row of tabs and the index of the selected one. Taps, `next`, `prev` and `render` all go
 * through `setActive`, which refuses what can't be selected, then marks the tab and tells the
 * callback. `deactivate` and `activate` go round it and change the marks without a call, with
 * `index` surviving in between.
 */
export class MTabView<T extends Item = Item> {
  private readonly view = el('ul', { class: 'tab-view', role: 'tablist' });
  private tabs: T[] = [];
  private rows: HTMLElement[] = [];
  private index?: number;
  private selectable = true;
  private callback?: (tab: T) => void;

  setTabs(tabs: T[]): this {
    this.tabs = tabs;
    return this;
  }
  setCallback(callback: (tab: T) => void): this {
    this.callback = callback;
    return this;
  }
  /**
   * Unlike `deactivate`, this leaves the marks as they are and just decides whether `setActive`
   * will accept a tab.
   */
  isActive(selectable: boolean): this {
    this.selectable = selectable;
    return this;
  }
  setVisibility(visible: boolean): this {
    this.view.style.visibility = visible ? '' : 'hidden';
    return this;
  }
  getView(): HTMLElement {
    return this.view;
  }
  getActive(): number | undefined {
    return this.index;
  }

  render(container: HTMLElement): this {
    this.rows = this.tabs.map((tab, index) => this.drawTab(tab, index));
    this.view.replaceChildren(...this.rows);
    container.append(this.view);
    const { index } = this;
    // The new rows carry no mark yet, so a remembered tab is selected afresh and the callback runs
    // on every such render.
    if (index !== undefined) this.setActive(index);
    return this;
  }

  /** Before `render` the index is remembered; afterwards this is a tap on the tab. */
  setActive(index: number): this {
    if (!this.rows.length) {
      this.index = index;
      return this;
    }
    const tab = this.tabs[index];
    // Stops at both ends too: with three tabs, `next` from 2 asks for 3, finds no tab and changes
    // nothing. A tab already marked is not told twice.
    if (!tab || !this.selectable || this.rows[index]?.classList.contains('active')) return this;
    this.index = index;
    this.mark(index);
    this.callback?.(tab);
    return this;
  }
  next(): this {
    // With nothing selected, -1 + 1 makes the first tab the next one, whereas `prev` asks for -1
    // and does nothing.
    return this.setActive((this.index ?? -1) + 1);
  }
  prev(): this {
    return this.setActive((this.index ?? 0) - 1);
  }

  deactivate(): this {
    this.selectable = false;
    this.mark(undefined);
    return this;
  }
  /** Selects the remembered tab again, without telling it. */
  activate(): this {
    this.selectable = true;
    this.mark(this.index);
    return this;
  }

  private drawTab(tab: T, index: number): HTMLElement {
    const { icon, text } = tab;
    // A tab with an icon is drawn from a copy without its text, which becomes the spoken label
    // below; the callback still gets the full record from `tabs`.
    const row = drawRow(icon ? { ...tab, text: undefined } : tab, { class: 'tab inactive', after: [el('i')] });
    tap(row, () => this.setActive(index), { pressed: 'pressed' });
    row.setAttribute('role', 'tab');
    if (icon && text) row.setAttribute('aria-label', String(text));
    return row;
  }

  private mark(active: number | undefined): void {
    this.rows.forEach((row, index) => {
      row.classList.toggle('active', index === active);
      row.classList.toggle('inactive', index !== active);
      row.setAttribute('aria-selected', String(index === active));
    });
  }
}
