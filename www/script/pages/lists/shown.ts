/** Views below the top page wait with redrawing until the user comes back to them. */
import { MPageHandler } from '../../ui/pages';

export function isOnTopPage(element: HTMLElement): boolean {
  const page = element.closest('.page');
  return !page || page === MPageHandler.current()?.view;
}
