/** The dashboard of tablets: the tiles on the left, and on the right what the last of them shows. */
import { View } from '../../core/view';
import { Columns } from '../../ui/columns';
import { type Offered, offered, openEntry } from '../entries';
import { tiles } from './entries';
import { DashboardTiles } from './tiles';

export class MTabletDashboardView extends View {
  private readonly columns = new Columns(this.scope);
  private readonly tiles = new DashboardTiles(this.scope, tiles(), (entry) => this.choose(entry));

  render(container: HTMLElement): void {
    this.columns.render(container);
    this.tiles.render(this.columns.menu);
    this.showFavorites();
  }

  /** Who comes back from another page begins at the favourites again. */
  override onResume(): void {
    this.showFavorites();
  }

  private showFavorites(): void {
    const favorites = offered(tiles()).find(({ key }) => key === 'favorites');
    if (favorites) this.choose(favorites);
  }

  private choose(entry: Offered): void {
    if (openEntry(entry, this.columns) && entry.shows) this.tiles.mark(entry);
  }
}
