/** Opens screens by name. Each layer adds its own. */
import { MPageHandler } from './pages';
import { type ArgumentsOf, SCREENS, type ScreenName } from './screen-names';

type Routes = { [N in ScreenName]?: (...args: ArgumentsOf<N>) => unknown };

const routes: Routes = {};
const roots = new Set<string>();

export const addRoutes = (table: Routes): unknown => Object.assign(routes, table);

/** Screens that clear the page stack. They begin anew, also when they are open already. */
export function addRootRoutes(table: Routes): void {
  addRoutes(table);
  for (const name of Object.keys(table)) roots.add(name);
}

/** What `screens.test.ts` wants to be empty. */
export const missingRoutes = (): string[] => SCREENS.filter((name) => !routes[name]);

/** Opens a screen by its page id; a second page of the same id is quietly refused. */
export function openScreen<N extends ScreenName>(name: N, ...args: ArgumentsOf<N>): void {
  if (roots.has(name) || !MPageHandler.has(name)) routes[name]?.(...args);
}
