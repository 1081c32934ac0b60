/** The names by which views are asked for, against what the families have registered. */
import { afterAll, describe, expect, it } from 'vitest';
import { CFG } from '../core/config';
import { views } from '../core/registry';
import { catalogTypes, gatewayDevices } from './catalogs';
import { searchItemsOf } from './catalogs/items';
import { learnScreen, screens } from './catalogs/screens';
import '../screens';
import { emptyHome } from './testing';

/** Every entry and model of every catalog, such as "k3e/switch/Opus/opus_bridge_switch1k". */
const products = catalogTypes.flatMap((type) =>
  Object.entries(gatewayDevices[type].types).flatMap(([category, entries]) =>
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
// Runs while the tests are being collected, so `reached` is complete before the first of them
// starts. The sets of both gateways are joined: a screen counts as reached if either leads to it.
// Products without a screen gather under the key null.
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
    // Compares the paths and not their number, so that a failure names the products that have no
    // screen.
    expect([...(reached.get(null) ?? [])]).toEqual([]);
  });

  it('are reached by some product', async () => {
    // The table is read as source text, because the screens that `learnScreen` picks by a
    // condition can't be listed from outside. Every quoted name of the form M…View has to be
    // reached by a product.
    const { default: table } = await import('./catalogs/screens.ts?raw');
    const named = [...table.matchAll(/'(M\w+View)'/g)].map(([, name = '']) => name);
    expect(named.filter((name) => !reached.has(name))).toEqual([]);
    const values = products.map(({ item }) => item.value.toLowerCase());
    // No gateway's catalog has remote controls by radio: they are taught in as those by infrared.
    expect([...screens.keys()].filter((value) => !values.includes(value))).toEqual(['rf_remote']);
  });

  it('of outside clouds belong to one that the account can be connected to', () => {
    const clouds = products.filter(({ item }) => learnScreen(item) === 'MCloudserviceAddDeviceView');
    const connected = CFG.cloudConnections.map(({ type }) => type);
    // The account may offer more connections than the catalogs have clouds, but not fewer.
    expect(connected).toEqual(expect.arrayContaining(clouds.map(({ item }) => item.value)));
  });

  // Null is passed over here, as the products without a screen have a test of their own.
  it('have a class', () => expect([...reached.keys()].filter((screen) => screen && !views.has(screen))).toEqual([]));
});

it('views that somebody asks for are registered, and registered ones exist and are asked for', async () => {
  // Takes the sources as text. The family files are left out because they name the lazy views in
  // quotes when they register them: with them, each of those views would seem to be asked for.
  // Tests are left out too, so that a name used only there doesn't count.
  const sources = import.meta.glob<string>(['../{devices,pages,ui}/**/*.ts', '!./*/family.ts', '!../**/*.test.ts'], {
    query: '?raw',
    import: 'default',
    eager: true,
  });
  // Collects every word in single quotes, whatever it is for. A view name that is put together at
  // run time or written in other quotes isn't found here.
  const asked = new Set(Object.values(sources).flatMap((source) => source.match(/(?<=')\w+(?=')/g) ?? []));
  // Only words such as 'MAddMipDeviceView', with a capital first and View or Item at the end, are
  // taken for names of views.
  const wrong = [...asked].filter((name) => /^[A-Z]\w+(View|Item)$/.test(name) && !views.has(name));
  for (const name of views.names()) {
    if (!asked.has(name)) wrong.push(`${name} is asked for by nobody`);
    // Loading runs the lazy import, so a name that is registered but misspelt, or not exported by
    // its module, shows up here. The problems are gathered and compared at the end, so one run
    // lists them all.
    if (!(await views.load(name))) wrong.push(`${name} is not in its module`);
  }
  expect(wrong).toEqual([]);
});
