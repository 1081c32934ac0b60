/** Lists of records to choose from, with an optional search. */
import { type Child, el, fill } from '../dom';
import { MEvents } from '../events';
import { textField } from '../forms/text';
import { text } from '../markup';
import { tap } from '../touch';
import { drawRow, type Item, markChosen, picture, sameValue } from './rows';

/** Time after Enter until the search box loses the focus, which closes the keyboard. */
const FOCUS_RELEASE = 250;

const PORTION = 60;
const NEAR_END = 20;

type RowHandler<T extends Item> = (list: MListView<T>, row: HTMLElement, image?: HTMLImageElement) => void;

export class MListView<T extends Item = Item> {
  protected readonly view = el('div', { class: 'list-view' });
  protected readonly rows = el('ul', { class: 'list-items scrolls' });
  private readonly nothingFound = el('p', { class: 'list-placeholder' }, text('t_no_search_results'));
  /** The rows drawn so far: searching only decides which of them are shown. */
  private readonly drawn = new Map<T, HTMLElement>();
  private waiting: T[] = [];
  /** So many rows are drawn at once; the next ones follow when the user comes near the end. */
  protected portion = window.IntersectionObserver ? PORTION : Number.POSITIVE_INFINITY;
  private nearEnd?: IntersectionObserver;
  private readonly checked = new Set<T>();
  private items: T[] = [];
  private label?: Child;
  private placeholder?: Child;
  private searchable = false;
  private activeValue: unknown;
  private checkedItems: unknown[] = [];
  private multiple = false;
  private allChecked = false;
  private arrows = true;
  private once: 'off' | 'armed' | 'fired' = 'off';
  private callback?: (item: T) => void;
  private rowHandler?: RowHandler<T>;

  setList(items: T[]): this {
    this.items = items ?? [];
    return this;
  }
  setLabel(label: Child): this {
    this.label = label;
    return this;
  }
  setSearch(on: boolean): this {
    this.searchable = on;
    return this;
  }
  /** Shown in place of an empty list. */
  setPlaceholder(placeholder: Child): this {
    this.placeholder = placeholder;
    return this;
  }
  setActiveValue(value: unknown): this {
    this.activeValue = value;
    this.arrows = false;
    return this;
  }
  setHeight(height: string): this {
    this.view.style.height = height;
    return this;
  }
  setWidth(width: string): this {
    this.view.style.width = width;
    return this;
  }
  setCallback(callback: (item: T) => void): this {
    this.callback = callback;
    return this;
  }
  setAutoScroll(on: boolean): this {
    this.rows.classList.toggle('scrolls', on);
    return this;
  }
  setMultipleSelection(on: boolean): this {
    this.multiple = on;
    return this;
  }
  /** Values, or whole records, that start checked. */
  setCheckedItems(items: unknown[]): this {
    this.checkedItems = items ?? [];
    return this;
  }
  setAllPreselected(on: boolean): this {
    this.allChecked = on;
    if (on) this.arrows = false;
    return this;
  }
  hideArrowIcon(): this {
    this.arrows = false;
    return this;
  }
  /** Only the next tap is told; further ones wait until this is called again. */
  fireCallbackOnce(): this {
    this.once = 'armed';
    return this;
  }
  /** Called for every row in place of the list's own touch handling. */
  customTouchEvents(handler: RowHandler<T>): this {
    this.rowHandler = handler;
    return this;
  }

  render(container: HTMLElement): this {
    this.rerender();
    container.append(this.view);
    return this;
  }

  rerender(): this {
    this.drawn.clear();
    this.checked.clear();
    for (const item of this.items) if (this.startsChecked(item)) this.checked.add(item);
    fill(
      this.view,
      this.label && el('h3', { class: 'list-label caps' }, this.label),
      this.searchable && this.searchBox(),
      this.rows,
      this.nothingFound,
      !this.items.length && this.placeholder && el('p', { class: 'list-placeholder caps' }, this.placeholder),
    );
    this.nothingFound.hidden = true;
    this.showRows(this.items);
    return this;
  }

  /** The checked records in the list's order, those too that the search hides. */
  getValues(): T[] {
    return this.items.filter((item) => this.checked.has(item));
  }
  hide(): this {
    this.view.hidden = true;
    return this;
  }
  show(): this {
    this.view.hidden = false;
    return this;
  }

  /** Long lists open and filter at once, because only what can be seen is drawn. */
  private showRows(items: T[]): void {
    this.waiting = items;
    this.rows.replaceChildren();
    // A list opens at its chosen entry, however far down that is.
    const chosen = items.findIndex((item) => this.checked.has(item));
    this.showMore(Math.max(this.portion, chosen + NEAR_END));
  }

  private showMore(count = this.portion): void {
    const rows = this.waiting.slice(0, count).map((item) => this.rowOf(item));
    this.waiting = this.waiting.slice(count);
    this.rows.append(...rows);
    this.nearEnd?.disconnect();
    if (!this.waiting.length) return;
    this.nearEnd = new IntersectionObserver((seen) => {
      if (seen.some((row) => row.isIntersecting)) this.showMore();
    });
    for (const row of [rows.at(-NEAR_END), rows.at(-1)]) if (row) this.nearEnd.observe(row);
  }

  private rowOf(item: T): HTMLElement {
    const row = this.drawn.get(item) ?? this.drawItem(item);
    this.drawn.set(item, row);
    return row;
  }

  protected drawItem(item: T): HTMLElement {
    const isChecked = this.checked.has(item);
    const image = this.multiple || isChecked || this.arrows ? this.rightImage() : undefined;
    const row = drawRow(item, { class: 'list-item caps', after: [image] });
    row.id = `vantrelId-listItem-${String(item.text ?? '')
      .toLowerCase()
      .replaceAll(' ', '-')}`;
    this.check(item, row, isChecked);
    if (this.rowHandler) this.rowHandler(this, row, image);
    else tap(row, () => this.onTap(item, row), { stopPropagation: true, noDoubleTap: false });
    return row;
  }

  private rightImage(): HTMLImageElement {
    const ticks = this.multiple || !this.arrows;
    return picture(ticks ? 'settings/check.png' : 'icons/arrow_right.png', ticks ? 'tick' : 'arrow');
  }

  private startsChecked(item: T): boolean {
    if (this.allChecked) return true;
    if (this.activeValue !== undefined && sameValue(item.value, this.activeValue)) return true;
    if (!this.multiple) return false;
    return this.checkedItems.some(
      (entry) => entry === item.value || (typeof entry === 'object' && JSON.stringify(entry) === JSON.stringify(item)),
    );
  }

  private check(item: T, row: HTMLElement, on: boolean): void {
    if (this.multiple) {
      row.classList.toggle('checked', on);
      row.setAttribute('aria-pressed', String(on));
    } else markChosen(row, 'checked', on);
    if (on) this.checked.add(item);
    else this.checked.delete(item);
  }

  private onTap(item: T, row: HTMLElement): void {
    if (this.multiple) this.check(item, row, !this.checked.has(item));
    if (this.once === 'fired') return;
    if (this.once === 'armed') this.once = 'fired';
    this.callback?.(item);
  }

  private searchBox(): HTMLElement {
    return textField({
      name: 'search',
      placeholder: text('search').toString(),
      editCallback: (field) => this.search(field.value),
      enterCb: ({ $input }) => setTimeout(() => $input.blur(), FOCUS_RELEASE),
    });
  }

  private search(words: string): void {
    if (!this.items.length) return;
    // Keyboards of phones put a space after each word that they complete.
    const wanted = words.trim().toLowerCase();
    const found = this.items.filter((item) =>
      String(item.text ?? '')
        .toLowerCase()
        .includes(wanted),
    );
    this.showRows(found);
    this.nothingFound.hidden = found.length > 0;
    MEvents.trigger(MEvents.SEARCH_UPDATE);
  }
}
