/** What menus, tiles and tabs lead to: one row per entry, whatever it is drawn as. */
import { type ViewClass, views } from '../core/registry';
import type { View } from '../core/view';
import type { TextKey } from '../texts/keys';
import type { Stage } from '../ui/columns';
import { type Markup, text } from '../ui/markup';
import { openScreen } from '../ui/routes';
import type { ScreenFor } from '../ui/screen-names';
import { openOnce } from '../ui/viewpage';
import { refusedInDemo, refusedInRemote } from './modes';

export interface MenuEntry {
  /** Names the entry, and its text in the language tables. */
  key: TextKey;
  icon: string;
  /** The screen that it opens, or what it does. */
  opens?: ScreenFor<[]> | (() => unknown);
  /** In place of that, a view that is shown beside the entry, or on a page of its own. */
  shows?: () => View | Promise<View>;
  page?: { id: string; icon: string };
  when?: () => boolean;
  /** Where it is refused with a notice. */
  notIn?: 'demo' | 'remote' | 'demo remote';
}
export type Offered<E extends MenuEntry = MenuEntry> = E & { text: Markup };

export const offered = <E extends MenuEntry>(entries: E[]): Offered<E>[] =>
  entries.filter(({ when }) => when?.() ?? true).map((entry) => ({ ...entry, text: text(entry.key) }));

/** False when the entry is refused in the app's present mode. With a stage, its view is shown there. */
export function openEntry(entry: MenuEntry, stage?: Stage): boolean {
  const { opens, shows, notIn = '' } = entry;
  if (notIn.includes('remote') && refusedInRemote()) return false;
  if (notIn.includes('demo') && refusedInDemo()) return false;
  if (typeof opens === 'string') openScreen(opens);
  else opens?.();
  if (shows && stage) present(shows(), stage);
  else if (shows) void openPage(entry, shows);
  return true;
}

export function present(view: View | Promise<View>, stage: Stage): void {
  if (view instanceof Promise) void stage.showLoaded(view);
  else stage.show(view);
}

async function openPage({ key, icon, page }: MenuEntry, shows: () => View | Promise<View>): Promise<void> {
  const { id, icon: pageIcon } = page ?? { id: key, icon };
  openOnce({ id, view: await shows(), icon: pageIcon, title: text(key) });
}

/** A view that another layer has registered. */
export async function makeView<V extends View = View>(name: string): Promise<V> {
  const Made = (await views.load(name)) as ViewClass<V>;
  return new Made();
}
