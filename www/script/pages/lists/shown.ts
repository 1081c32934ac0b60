/** Pages as the lists see them. */
import { MPageHandler } from '../../ui/pages';
import { MViewPage, type ViewPageConfig } from '../../ui/viewpage';

/** Views below the top page wait with redrawing until the user comes back to them. */
export function isOnTopPage(element: HTMLElement): boolean {
  const page = element.closest('.page');
  return !page || page === MPageHandler.current()?.view;
}

/** Scripts and gateways may take a moment: the second tap of an impatient user opens no second page. */
export const openOnce = (config: ViewPageConfig): MViewPage | undefined =>
  MPageHandler.has(config.id) ? undefined : new MViewPage(config);
