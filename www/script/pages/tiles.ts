/** A page of tiles, four rows high, or the reason why there are none. */
import { type Item, type MEmptyListView, MTileView } from '../ui/widgets';

export function drawTiles<T extends Item>(
  container: HTMLElement,
  tiles: T[],
  open: (tile: T) => void,
  empty?: MEmptyListView,
): void {
  const hasTiles = !empty || tiles.length > 0;
  container.replaceChildren();
  container.classList.toggle('tile-page', hasTiles);
  if (hasTiles) new MTileView<T>().setTiles(tiles).setCallback(open).render(container);
  else empty.render(container);
}
