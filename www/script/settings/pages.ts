/** Routes of ordinary pages, as rows: the page's id, its icon and title, and the script that has its view. */
import type { View } from '../core/view';
import type { TextKey } from '../texts/keys';
import { text } from '../ui/markup';
import { addRoutes, type OpenScreen } from '../ui/routes';
import { openOnce } from '../ui/viewpage';

// biome-ignore lint/suspicious/noExplicitAny: the arguments are those of the route.
type LoadView = (...args: any[]) => Promise<View>;
export type PageRow = [icon: string, title: TextKey, load: LoadView];

const opener =
  (id: string, [icon, title, load]: PageRow): OpenScreen =>
  async (...args) =>
    openOnce({ id, icon, title: text(title), view: await load(...args) });

export const addPages = (pages: Record<string, PageRow>): void =>
  addRoutes(Object.fromEntries(Object.entries(pages).map(([id, page]) => [id, opener(id, page)])));
