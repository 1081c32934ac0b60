/** The screens that others open by name. Each layer adds its own; an entry without a route isn't offered. */
import { MPageHandler } from './pages';

// biome-ignore lint/suspicious/noExplicitAny: what a screen is opened with is between it and its callers.
export type OpenScreen = (...args: any[]) => unknown;

const routes = new Map<string, OpenScreen>();
const roots = new Set<string>();

export function addRoutes(table: Record<string, OpenScreen>): void {
  for (const [name, open] of Object.entries(table)) routes.set(name, open);
}

/** Screens that clear the page stack. They begin anew, also when they are open already. */
export function addRootRoutes(table: Record<string, OpenScreen>): void {
  addRoutes(table);
  for (const name of Object.keys(table)) roots.add(name);
}

export const hasRoute = (name: string): boolean => routes.has(name);

/** Opens a screen by its page id; a second page of the same id is quietly refused. */
export function openScreen(name: string, ...args: unknown[]): void {
  if (roots.has(name) || !MPageHandler.has(name)) routes.get(name)?.(...args);
}
