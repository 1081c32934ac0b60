/** A list whose rows end in a value that changes while it is shown. */
import { type Child, el, fill } from '../dom';
import { MListView } from './list';
import { drawRow, type Item, itemOf, setPicture } from './rows';

interface RowState {
  type: unknown;
  value?: Child;
  icon?: string;
}

export class MStateListView<T extends Item = Item> extends MListView<T> {
  /** States may come for any row, so all of them are drawn. */
  protected override portion = Number.POSITIVE_INFINITY;
  private stateCase = 'caps';

  stateNoUpperCase(): this {
    this.stateCase = '';
    return this;
  }

  /** Every row of a state's type shows it; the other rows stay as they are. */
  updateStates(states: RowState[]): this {
    for (const row of this.rows.querySelectorAll<HTMLElement>('.state-item')) {
      const { type } = itemOf(row);
      const state = type === undefined ? undefined : states.find((candidate) => candidate.type === type);
      if (!state) continue;
      fill(row.querySelector('.state') as HTMLElement, state.value);
      if (state.icon) setPicture(row, state.icon);
    }
    return this;
  }

  protected override drawItem(item: T): HTMLElement {
    const state = el('span', { class: `state ${this.stateCase}` }, '-');
    return drawRow(item, { class: 'list-item state-item', after: [state] });
  }
}
