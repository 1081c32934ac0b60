/** A list whose rows can be taken out one by one. */
import { el } from '../dom';
import { MUI } from '../mui';
import { tap } from '../touch';
import { drawRow, type Item, itemOf, picture } from './rows';

/**
 * Draws each item as a row with a trash icon that removes it. Once drawn, the rows themselves are
 * the state: getValues reads them back from the list element, so removed ones are missing and
 * nothing is returned before the first row is drawn.
 */
export class MCancelableListView {
  private readonly view = el('ul', { class: 'cancelable-list-view' });
  private items: Item[] = [];

  setList(items: Item[]): this {
    // The copy keeps add from pushing into the caller's array.
    this.items = [...items];
    return this;
  }
  add(item: Item): this {
    this.items.push(item);
    this.draw(item);
    return this;
  }
  render(container: HTMLElement): this {
    for (const item of this.items) this.draw(item);
    container.append(this.view);
    return this;
  }
  getValues(): string[] {
    // Values come back as strings: 7 becomes "7".
    return [...this.view.children].map((row) => String(itemOf(row).value));
  }

  private draw(item: Item): void {
    const trash = el(
      'span',
      { class: 'trash-icon icon-btn', 'aria-label': MUI.text('delete') },
      picture('icons/delete.png'),
    );
    const subtitle = el('span', { class: 'sub-title' }, item.subtitle);
    const row = drawRow(item, { class: 'list-item', after: [trash] });
    row.querySelector('.texts')?.prepend(subtitle);
    tap(trash, () => row.remove());
    this.view.append(row);
  }
}
