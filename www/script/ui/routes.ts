/** Opens screens by name. Each layer adds its own. */
import { MPageHandler } from './pages';
import { SCREENS, type ScreenName } from './screen-names';

// biome-ignore lint/suspicious/noExplicitAny: what a screen is opened with is between it and its callers.
export type OpenScreen = (...args: any[]) => unknown;
export type Routes = Partial<Record<ScreenName, OpenScreen>>;

const routes = new Map<string, OpenScreen>();
const roots = new Set<string>();

export function addRoutes(table: Routes): void {
  for (const [name, open] of Object.entries(table)) routes.set(name, open);
}

/** Screens that clear the page stack. They begin anew, also when they are open already. */
export function addRootRoutes(table: Routes): void {
  addRoutes(table);
  for (const name of Object.keys(table)) roots.add(name);
}

/** What `screens.test.ts` wants to be empty. */
export const missingRoutes = (): string[] => SCREENS.filter((name) => !routes.has(name));

/** Opens a screen by its page id; a second page of the same id is quietly refused. */
export function openScreen(name: ScreenName, ...args: unknown[]): void {
  if (roots.has(name) || !MPageHandler.has(name)) routes.get(name)?.(...args);
}
