/** The side menu of tablet screens: one entry is selected, and each may be edited. */
import { MRemoteHandler } from '../../core/modes';
import { el } from '../dom';
import { text } from '../markup';
import { MUI } from '../mui';
import { MNoty } from '../noty';
import { tap } from '../touch';
import { drawRow, type Item, markChosen, picture, sameValue } from './rows';

/**
 * Draws entries as rows and keeps one selection, moved by taps or by code. Entries and callbacks
 * are stored first and `render` turns them into rows; an index chosen before that waits in `index`
 * and is applied, and told, on rendering. Row taps and both setters meet in `select`, which marks
 * the row, settles the index and calls back if asked to. The pencil takes a path of its own that
 * moves the mark but leaves `index` alone.
 */
export class MMenuListView<T extends Item = Item> {
  private readonly view = el('ul', { class: 'menu-list-view' });
  private items: T[] = [];
  private rows: HTMLElement[] = [];
  private index?: number;
  private callback?: (item: T, index: number) => void;
  private edit?: (item: T) => void;

  /**
   * Rows on screen stay those of the old list until `render` runs, while `select` pairs items and
   * rows by index; so render after setting.
   */
  setList(items: T[]): this {
    this.items = items ?? [];
    return this;
  }
  setCallback(callback: (item: T, index: number) => void): this {
    this.callback = callback;
    return this;
  }
  /** Gives every entry a pencil. */
  setSubCallback(callback: (item: T) => void): this {
    this.edit = callback;
    return this;
  }
  getActiveIndex(): number | undefined {
    return this.index;
  }

  setActive(index: number): this {
    return this.select(index, true);
  }
  /** Selects an entry without telling it. With -1 none is marked. */
  setActiveFocus(index: number): this {
    return this.select(index, false);
  }

  render(container: HTMLElement): this {
    this.rows = this.items.map((item, index) => this.drawItem(item, index));
    this.view.replaceChildren(...this.rows);
    container.append(this.view);
    return this.index === undefined ? this : this.setActive(this.index);
  }

  private drawItem(item: T, index: number): HTMLElement {
    // Pencils are made while drawing, so `setSubCallback` has to come before `render`.
    const pencil =
      this.edit && el('span', { class: 'icon-btn', 'aria-label': MUI.text('edit') }, picture('icons/edit_2.png'));
    const row = drawRow(item, { class: 'menu-item caps', after: [pencil] });
    // Without stopping the event, a tap on the pencil would reach the row as well and select the
    // entry.
    if (pencil) tap(pencil, () => this.onEdit(item, row), { stopPropagation: true });
    return tap(row, () => this.select(index, true), { pressed: 'pressed' });
  }

  private onEdit(item: T, row: HTMLElement): void {
    if (MRemoteHandler.isRemote()) {
      MNoty.info(text('t_not_in_remotemode'));
      return;
    }
    this.mark(row);
    this.edit?.(item);
  }

  private select(index: number, told: boolean): this {
    const item = this.items[index];
    const row = this.rows[index];
    // Before rendering there is no row to mark, so the index is kept for `render`.
    if (!this.rows.length) this.index = index;
    this.mark(row);
    if (!item || !row) return this;
    // Entries of one value count as one: the first stands for them.
    this.index = this.items.findIndex((other) => sameValue(other.value, item.value));
    // `sameValue` is false for an undefined first value, so an entry without a value does not
    // match even itself and keeps its own index.
    if (this.index < 0) this.index = index;
    if (told) this.callback?.(item, this.index);
    return this;
  }

  private mark(active?: HTMLElement): void {
    for (const row of this.rows) markChosen(row, 'active', row === active);
  }
}
