/** The names by which views are asked for, against what the families have registered. */
import { afterAll, describe, expect, it } from 'vitest';
import { views } from '../core/registry';
import { catalogTypes, deviceCatalogs } from './catalogs';
import { searchItemsOf } from './catalogs/items';
import { learnScreen } from './catalogs/screens';
import '../screens';
import { emptyHome } from './testing';

/** Every entry and model of every catalog, such as "k3e/switch/Opus/opus_bridge_switch1k". */
const products = catalogTypes.flatMap((type) =>
  Object.entries(deviceCatalogs[type].types).flatMap(([category, entries]) =>
    entries.flatMap((entry) =>
      searchItemsOf(category, entry, (name) => name).map((item) => ({
        path: [type, category, entry.name, ...(entry.devices.length ? [item.text] : [])].join('/'),
        item,
      })),
    ),
  ),
);

/** The learn screens with their products. Some depend on the first gateway. */
const reached = new Map<string | null, Set<string>>();
for (const hwv of ['C1', 'EA']) {
  emptyHome({ hwv });
  for (const { path, item } of products) {
    const screen = learnScreen(item);
    reached.set(screen, (reached.get(screen) ?? new Set()).add(path));
  }
}
afterAll(() => emptyHome());

describe('learn screens', () => {
  it('are there by name for every entry and model', () => {
    expect([...(reached.get(null) ?? [])]).toEqual([]);
  });

  it('have a class', () => expect([...reached.keys()].filter((screen) => screen && !views.has(screen))).toEqual([]));
});

it('views that somebody asks for are registered, and registered ones exist and are asked for', async () => {
  const sources = import.meta.glob<string>(['../{devices,pages,ui}/**/*.ts', '!./*/family.ts', '!../**/*.test.ts'], {
    query: '?raw',
    import: 'default',
    eager: true,
  });
  const asked = new Set(Object.values(sources).flatMap((source) => source.match(/(?<=')\w+(?=')/g) ?? []));
  const wrong = [...asked].filter((name) => /^M[A-Z]\w+View$/.test(name) && !views.has(name));
  for (const name of views.names()) {
    if (!asked.has(name)) wrong.push(`${name} is asked for by nobody`);
    if (!(await views.load(name))) wrong.push(`${name} is not in its module`);
  }
  expect(wrong).toEqual([]);
});
