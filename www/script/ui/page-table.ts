/** Screens that are an ordinary page, as rows: the page's id, its icon and title, and the script that has its view. */
import type { View } from '../core/view';
import type { TextKey } from '../texts/keys';
import { type Markup, text } from './markup';
import { addRoutes } from './routes';
import type { ArgumentsOf, ScreenName } from './screen-names';
import { openOnce } from './viewpage';

export type PageRow<Given extends unknown[] = []> = [
  icon: string,
  title: TextKey | (() => Markup),
  load: (...args: Given) => Promise<View>,
];

const opener =
  (id: string, [icon, title, load]: PageRow<unknown[]>) =>
  async (...args: unknown[]) =>
    openOnce({ id, icon, title: typeof title === 'string' ? text(title) : title(), view: await load(...args) });

export function addPages(pages: { [N in ScreenName]?: PageRow<ArgumentsOf<N>> }): void {
  for (const [id, page] of Object.entries(pages)) addRoutes({ [id]: opener(id, page as PageRow<unknown[]>) });
}
