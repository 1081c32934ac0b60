/** What the screens for putting things into an order share: the list with its arrows, and the places told from it. */
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { MSortableListView } from '../../ui/sortable';
import { type Item, MEmptyListView } from '../../ui/widgets';
import { inOrder } from '../order';

export interface OrderItem extends Item {
  text: string;
  value: string | number;
}
export type PlaceOf = (value: string | number) => number;

export abstract class OrderView extends View {
  private list?: MSortableListView;
  /** A picture in every row that tells what a tap beside the arrows does. */
  protected abstract readonly sign: 'icons/edit.png' | 'icons/delete.png';

  /** What is sorted, in the present order. */
  protected abstract items(): OrderItem[];
  /** An entry was tapped beside its arrows. */
  protected abstract open(value: string, type?: string): void;
  /** Writes the places into the records; what isn't in the list has the place -1. */
  protected abstract store(placeOf: PlaceOf): void;

  saveOrder(): void {
    if (!this.list) return;
    const values = this.list.getValues();
    this.store((value) => values.indexOf(String(value)));
  }

  /** Drawn again, the list keeps the order that the user has made but not saved yet; new entries stand at its end. */
  protected orderList(): MSortableListView {
    const shown = this.list?.getValues() ?? [];
    const items = inOrder(this.items(), ({ value }) => {
      const place = shown.indexOf(String(value));
      return place < 0 ? undefined : place;
    }).map((item) => ({ ...item, icon: this.sign }));
    this.list = new MSortableListView().setList(items).setCallback((value, type) => this.open(value, type));
    return this.list;
  }

  /** A whole screen: the list with the button that saves it, or why there is none; and what can be added. */
  protected drawScreen(container: HTMLElement, nothing: TextKey, adding: Record<string, () => void> = {}): void {
    const form = new MFormBuilder();
    const list = this.orderList().setLabel(text('order'));
    form.addView(this.items().length ? list : new MEmptyListView().setDescription(text(nothing)));
    const add = Object.entries(adding);
    if (add.length > 1) form.beginInline();
    for (const [key, run] of add) form.addButton(key.replace('_', '-'), text(key), '', run);
    form.endInline();
    const save = (): void => {
      this.saveOrder();
      MPageHandler.back();
    };
    form.addButton('save', text('save'), 'blue', save);
    container.classList.add('caps', 'order-screen', 'order-list');
    fill(container, form.build());
  }
}
