/** The views that screens ask for by name. Device families register theirs; nobody else knows them. */
import type { View } from './view';

// biome-ignore lint/suspicious/noExplicitAny: rows, details and wizards are constructed with different arguments.
export type ViewClass<V = View> = new (...args: any[]) => V;
type Load = () => Promise<Record<string, unknown>>;

const loaded = new Map<string, ViewClass>();
const lazy = new Map<string, Load>();

/** Of two views with one name, one would never be seen. */
function claim(name: string): void {
  if (loaded.has(name) || lazy.has(name)) throw new Error(`two views are registered as "${name}"`);
}

export const views = {
  /** Views that lists need at once, such as rows. */
  register(classes: Record<string, ViewClass>): void {
    for (const [name, view] of Object.entries(classes)) {
      claim(name);
      loaded.set(name, view);
    }
  },
  /** Screens whose script is loaded when the first of them opens: a module and the names that it exports. */
  registerLazy(load: Load, names: string): void {
    for (const name of names.split(/\s+/).filter(Boolean)) {
      claim(name);
      lazy.set(name, load);
    }
  },
  has: (name: string): boolean => loaded.has(name) || lazy.has(name),
  get: (name: string): ViewClass | undefined => loaded.get(name),
  async load(name: string): Promise<ViewClass | undefined> {
    const known = loaded.get(name);
    if (known) return known;
    const module = await lazy.get(name)?.();
    const view = module?.[name] as ViewClass | undefined;
    if (view) loaded.set(name, view);
    return view;
  },
  names: (): string[] => [...new Set([...loaded.keys(), ...lazy.keys()])],
};
