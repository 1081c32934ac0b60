/** The lists that are made of a catalog: categories, manufacturers, models, search. Their items go to the learn screens. */
import type { CatalogEntry, CatalogModel, DeviceCatalog } from './notation';

export interface CatalogItem {
  /** Shown name. */
  text: string;
  /** A model's name in the catalog, which is the same in every language. */
  name?: string;
  /** Radio system, cloud module or LAN vendor: chooses the learn screen. */
  value: string;
  target: string | null;
  /** Device kind or profile; for entries without one the category. */
  subtype?: string;
  category?: string;
  icon?: string;
  /** The manufacturer, shown in the search, where several may have a model of the same name. */
  subtext?: string;
  vendor?: string;
  manufacturer?: string;
  model?: string;
  oldname?: string;
  br?: string;
  freq?: string;
  pre?: boolean;
  is2Ch?: boolean;
  cloud?: boolean;
  unidirectional?: boolean;
  /** Taught by QR code. */
  qr?: boolean;
}

export interface ManufacturerItem extends CatalogItem {
  subtype: string;
  devices: readonly CatalogModel[];
}

/** Looks up a text key; gives back what is none. */
type TextOf = (name: string) => string;

/** Code devices: a category without a list of manufacturers, and an entry that stands last in other lists. */
export const CODE_DEVICES = 'other_device_ir_funk';

/** Category keys in the given order, keys missing there first. Every gateway learns code devices, catalog or not. */
export function categoryKeys(catalog: DeviceCatalog | undefined, order: readonly string[] = []): string[] {
  const keys = catalog ? Object.keys(catalog.types) : [CODE_DEVICES];
  return keys.sort((a, b) => order.indexOf(a) - order.indexOf(b));
}

export function categoryIcon(category: string): string {
  return `icons/devicetypes/${category}.png`;
}

export function manufacturerItems(catalog: DeviceCatalog, category: string, textOf: TextOf): ManufacturerItem[] {
  const entries = catalog.types[category] ?? [];
  const items = (areCodeDevices: boolean) =>
    entries
      .filter((entry) => (entry.name === CODE_DEVICES) === areCodeDevices)
      .map((entry) => manufacturerItem(category, entry, textOf))
      .sort(byText);
  return [...items(false), ...items(true)];
}

export function modelItems(manufacturer: ManufacturerItem, textOf: TextOf): CatalogItem[] {
  return manufacturer.devices.map((model) => modelItem(manufacturer, model, textOf)).sort(byText);
}

/** Everything that can be taught, in catalog order: each model, and each entry without models. */
export function searchItems(catalog: DeviceCatalog, textOf: TextOf): CatalogItem[] {
  return Object.entries(catalog.types).flatMap(([category, entries]) =>
    entries.flatMap((entry) => searchItemsOf(category, entry, textOf)),
  );
}

export function searchItemsOf(category: string, entry: CatalogEntry, textOf: TextOf): CatalogItem[] {
  const item = manufacturerItem(category, entry, textOf);
  const icon = categoryIcon(category);
  if (entry.devices.length > 0) {
    return entry.devices.map((model) => ({ ...modelItem(item, model, textOf), icon, subtext: item.text }));
  }
  return [{ ...item, ...present(entry, 'manufacturer'), category, icon }];
}

export function findItems(items: readonly CatalogItem[], term: string): CatalogItem[] {
  return items.filter((item) => item.text.toLowerCase().includes(term.toLowerCase()));
}

function manufacturerItem(category: string, entry: CatalogEntry, textOf: TextOf): ManufacturerItem {
  const subtype = entry.subtype ?? category;
  // The roof light's motor is taught like any other of the vendor's blinds.
  const isRoofLight = entry.vendor === 'roto' && entry.type === 'bk' && subtype === 'rooflight';
  return {
    text: textOf(entry.name),
    value: entry.type,
    target: entry.target ?? null,
    subtype: isRoofLight ? 'blind' : subtype,
    category,
    devices: entry.devices,
    ...present(entry, 'cloud', 'vendor', 'br', 'pre', 'is2Ch', 'freq'),
  };
}

function modelItem(manufacturer: ManufacturerItem, model: CatalogModel, textOf: TextOf): CatalogItem {
  return {
    text: textOf(model.name),
    name: model.name,
    value: model.type ?? manufacturer.value,
    target: model.target ?? manufacturer.target,
    category: manufacturer.subtype,
    ...present(manufacturer, 'vendor'),
    ...present(model, 'model', 'subtype', 'manufacturer', 'br', 'oldname', 'unidirectional'),
  };
}

/** The named fields that are set. */
function present<T, K extends keyof T>(source: T, ...keys: K[]): Pick<T, K> {
  return Object.fromEntries(keys.filter((key) => source[key]).map((key) => [key, source[key]])) as Pick<T, K>;
}

/** Code-unit order: capitals before small letters. */
function byText(a: CatalogItem, b: CatalogItem): number {
  return a.text < b.text ? -1 : a.text > b.text ? 1 : 0;
}
