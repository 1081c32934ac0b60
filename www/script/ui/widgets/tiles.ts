/** A board of tiles, two in a row. */
import { type Child, el } from '../dom';
import { tap } from '../touch';
import { drawRow, type Item, itemOf, markChosen, setPicture, updateRow } from './rows';

/**
 * Draws a board of tiles and lets single ones change in place. `render` attaches the board and
 * leaves the drawing to `refresh`, which builds new rows from `tiles`. Later changes address a row
 * by its index and live in that row and its record, not in `tiles`, so another `refresh` drops
 * them along with spinners and marks.
 */
export class MTileView<T extends Item = Item> {
  private readonly view = el('ul', { class: 'tile-view' });
  private tiles: T[] = [];
  private rows: HTMLElement[] = [];
  private height?: string;
  private callback?: (tile: T, element: HTMLElement) => void;

  constructor(private readonly noScroll = false) {}

  setTiles(tiles: T[]): this {
    this.tiles = tiles;
    return this;
  }
  setTileHeight(height: string): this {
    this.height = height;
    return this;
  }
  setCallback(callback: (tile: T, element: HTMLElement) => void): this {
    this.callback = callback;
    return this;
  }

  render(container: HTMLElement): this {
    if (!this.noScroll) container.classList.add('scrolls');
    container.append(this.view);
    return this.refresh();
  }

  refresh(): this {
    this.rows = this.tiles.map((tile) => this.drawTile(tile));
    this.view.replaceChildren(...this.rows);
    // Five tiles get a sixth, empty one to fill the last line. It stays out of `rows`, so indexes
    // and marks never meet it.
    if (this.rows.length % 2) this.view.append(el('li', { class: 'tile filler', 'aria-hidden': 'true' }));
    return this;
  }

  updateTile(index: number, change: { text?: Child; icon?: string; subtext?: Child }): this {
    const row = this.rows[index];
    if (!row) return this;
    const { icon } = itemOf(row);
    const spinner = row.querySelector('.spin');
    // A spinner replaces the picture but not the icon in the record, so that icon can be put back
    // here. Without one, the spinner's image goes altogether. This comes before `updateRow`, whose
    // new icon would otherwise be overwritten by the old.
    if (spinner && icon) setPicture(row, icon);
    else spinner?.remove();
    updateRow(row, change);
    return this;
  }
  setSpinner(index: number): this {
    return this.setTilePicture(index, 'icons/refresh.png', true);
  }
  removeSpinner(index: number, icon: string): this {
    return this.setTilePicture(index, icon, false);
  }
  /** Marks the tiles of this text until another is named. */
  setActiveTile(text: string): this {
    // Compares with the text of the row's current record, an absent one counting as empty; several
    // tiles of the same text are marked together.
    for (const row of this.rows) markChosen(row, 'active-permanent', String(itemOf(row).text ?? '') === text);
    return this;
  }

  private setTilePicture(index: number, icon: string, spinning: boolean): this {
    const row = this.rows[index];
    if (row) setPicture(row, icon, spinning);
    return this;
  }

  private drawTile(tile: T): HTMLElement {
    const row = drawRow(tile, { class: 'tile' });
    if (this.height) row.style.height = this.height;
    // The tap is the tile's alone; a finger that moves on may be swiping what lies around it.
    return tap(row, (event) => {
      event.stopPropagation();
      // The record is looked up at the tap, so the callback gets what `updateTile` has changed
      // since drawing.
      this.callback?.(itemOf<T>(row), row);
    });
  }
}
