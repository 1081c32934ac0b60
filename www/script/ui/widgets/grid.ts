/** Views side by side in cells of one size. */
import { el } from '../dom';

/**
 * Lays out anything that has a render method in rows of equally wide cells. The grid's render cuts
 * the views into groups of perRow, makes a row for each group and hands every view its own cell to
 * draw into. The setters only store values, so they come before render.
 */
export interface Renders {
  render(container: HTMLElement): unknown;
}

export class MGridView {
  private views?: Renders[];
  private perRow = 2;
  private height?: number;
  private cellClass = '';

  setViews(views: Renders[]): this {
    this.views = views;
    return this;
  }
  setCellsPerRow(count: number): this {
    this.perRow = count;
    return this;
  }
  /** Height of a row, in rem. */
  setCellHeight(height: number): this {
    this.height = height;
    return this;
  }
  setCellCssClass(name: string): this {
    this.cellClass = name;
    return this;
  }

  render(container: HTMLElement): this {
    const { views, perRow } = this;
    if (!views) throw new Error('Views not setted, use setViews()');
    const grid = el('div', { class: 'grid-view' });
    container.append(grid);
    // The step is perRow, so it must be at least 1 for the loop to end.
    for (let first = 0; first < views.length; first += perRow) {
      const row = el('div', { class: 'grid-row' });
      if (this.height) row.style.height = `${this.height}rem`;
      grid.append(row);
      for (const view of views.slice(first, first + perRow)) view.render(this.addCell(row));
    }
    // Five views at two per row leave 5 % 2 = 1, so an empty cell completes the last row. No views
    // give 0, and the missing last row isn't touched.
    if (views.length % perRow) this.addCell(grid.lastElementChild as HTMLElement);
    return this;
  }

  private addCell(row: HTMLElement): HTMLElement {
    const cell = el('div', { class: `grid-cell ${this.cellClass}`.trim() });
    cell.style.width = `${100 / this.perRow}%`;
    row.append(cell);
    return cell;
  }
}
