/** A list that the user puts into an order: every row moves up or down by its arrows. */
import { type Child, el, fill } from './dom';
import { duration } from './fade';
import { MUI } from './mui';
import { tap } from './touch';
import { drawRow, type Item, itemOf, picture } from './widgets/rows';

export class MSortableListView {
  private readonly view = el('div', { id: 'sortable', class: 'sortable-list-view' });
  private readonly rows = el('ul');
  private items: Item[] = [];
  private label?: Child;
  private arrows = true;
  private callback?: (value: string, type?: string) => void;

  setList(items: Item[]): this {
    this.items = items ?? [];
    return this;
  }
  setLabel(label: Child): this {
    this.label = label;
    return this;
  }
  setCallback(callback: (value: string, type?: string) => void): this {
    this.callback = callback;
    return this;
  }
  /** Leaves a plain list that is only read. */
  hideSortBtns(): this {
    this.arrows = false;
    return this;
  }

  render(container: HTMLElement): this {
    container.append(this.view);
    return this.rerender();
  }
  rerender(): this {
    this.rows.replaceChildren(...this.items.map((item) => this.drawItem(item)));
    fill(this.view, this.label && el('h3', { class: 'list-label' }, this.label), this.rows);
    return this;
  }
  /** The values in the order shown, as texts. */
  getValues(): string[] {
    return [...this.rows.children].map((row) => String(itemOf(row).value));
  }

  private drawItem(item: Item): HTMLElement {
    if (!this.arrows) return drawRow(item, { class: 'item' });
    const box = el('span', { class: 'sort-btns' });
    const row = drawRow(item, { class: 'item', after: [box] });
    box.append(this.arrow('down', row), this.arrow('up', row));
    return tap(row, () => this.callback?.(String(item.value), item.type === undefined ? undefined : String(item.type)));
  }

  /** Its tap ends here: the row below it isn't tapped. */
  private arrow(direction: 'up' | 'down', row: HTMLElement): HTMLElement {
    const label = MUI.text(direction === 'up' ? 'move_up' : 'move_down');
    const button = el('span', { class: 'drag-icon', 'aria-label': label }, picture(`icons/arrow_${direction}.png`));
    const touch = { stopPropagation: true, noDoubleTap: false, pressed: 'bg-active' };
    return tap(button, () => move(row, direction, button), touch);
  }
}

function move(row: HTMLElement, direction: 'up' | 'down', button: HTMLElement): void {
  const neighbour = (direction === 'up' ? row.previousElementSibling : row.nextElementSibling) as HTMLElement | null;
  if (!neighbour) return;
  const places = [row, neighbour].map((element) => element.offsetTop);
  const hadFocus = document.activeElement === button;
  if (direction === 'up') neighbour.before(row);
  else neighbour.after(row);
  if (hadFocus) button.focus();
  [row, neighbour].forEach((element, index) => {
    const transform = [`translateY(${(places[index] ?? 0) - element.offsetTop}px)`, 'none'];
    element.animate?.({ transform }, { duration: duration(), easing: 'ease-out' });
  });
}
