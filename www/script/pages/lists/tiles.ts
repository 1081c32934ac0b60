/** A page of tiles, four rows high, or the reason why there are none. */
import { type Item, type MEmptyListView, MTileView } from '../../ui/widgets';

export function drawTiles<T extends Item>(
  container: HTMLElement,
  tiles: T[],
  empty: MEmptyListView,
  open: (tile: T) => void,
): void {
  container.replaceChildren();
  container.classList.toggle('tile-page', tiles.length > 0);
  if (tiles.length) new MTileView<T>().setTiles(tiles).setCallback(open).render(container);
  else empty.render(container);
}
