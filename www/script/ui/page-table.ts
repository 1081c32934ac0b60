/** Screens that are an ordinary page, as rows: the page's id, its icon and title, and the script that has its view. */
import type { View } from '../core/view';
import type { TextKey } from '../texts/keys';
import { type Markup, text } from './markup';
import { addRoutes, type OpenScreen, type Routes } from './routes';
import type { ScreenName } from './screen-names';
import { openOnce } from './viewpage';

// biome-ignore lint/suspicious/noExplicitAny: the arguments are those of the route.
type LoadView = (...args: any[]) => Promise<View>;
type PageRow = [icon: string, title: TextKey | (() => Markup), load: LoadView];

const opener =
  (id: string, [icon, title, load]: PageRow): OpenScreen =>
  async (...args) =>
    openOnce({ id, icon, title: typeof title === 'string' ? text(title) : title(), view: await load(...args) });

export const addPages = (pages: Partial<Record<ScreenName, PageRow>>): void =>
  addRoutes(Object.fromEntries(Object.entries(pages).map(([id, page]) => [id, opener(id, page)])) satisfies Routes);
