/** The catalogs as the add-device screen reads them: what they hold, in which order, and where each product leads. */
import { describe, expect, it } from 'vitest';
import { CFG } from '../../core/config';
import { MGateway } from '../../services/gateway';
import { catalogFor, catalogTypes, gatewayDevices } from './index';
import { categoryKeys, findItems, manufacturerItems, modelItems, searchItems } from './items';
import { learnScreen } from './screens';

/**
 * Stands in for the translation, so that the tests work on the catalog's own names and not on a
 * language.
 */
const asIs = (name: string) => name;
/**
 * Imitates names as they are shown: eltako_br_14 becomes Eltako br_14. Sorting goes by these and
 * not by the keys.
 */
const english = (name: string) =>
  name === 'other_device_ir_funk' ? 'Other device (IR/RF)' : name.replace(/^eltako_/, 'Eltako ');
/**
 * The name for code devices starts with A here, so plain sorting would put it near the top; the
 * test below expects it last all the same.
 */
const german = (name: string) => (name === 'other_device_ir_funk' ? 'Anderes Gerät (IR/Funk)' : name);

const entryOf = (type: string, category: string, name: string) =>
  catalogFor(type)!.types[category]!.find((entry) => entry.name === name)!;
const names = (type: string, category: string) => catalogFor(type)!.types[category]!.map((entry) => entry.name);

describe('device catalogs', () => {
  it('gives none for older gateways and unknown types', () => {
    // The name toString is in the list because a plain lookup in an object would find the
    // inherited method instead of undefined.
    for (const type of ['k2', 'corvane', 'k3mini', '', 'toString']) expect(catalogFor(type)).toBeUndefined();
    // Even without a catalog, code devices remain as the one category.
    expect(categoryKeys(undefined)).toEqual(['other_device_ir_funk']);
  });

  it.each(Object.values(CFG.gateways))('have one for $name, whose generation is known', ({ version }) => {
    const record = { index: 1, name: '', info: { sys: 'uxa', hwv: version } };
    expect(catalogFor(MGateway.getGatewayType(record) ?? '')).toBeDefined();
    const { isK2, isK2Plus, isK3 } = MGateway;
    // The three checks have to exclude one another: exactly one may hold for each configured
    // gateway.
    expect([isK2, isK2Plus, isK3].filter((isOne) => isOne(record))).toHaveLength(1);
  });

  it('reads a catalog once', () => {
    // Compares identity and not content, so both ways must lead to the same object.
    for (const type of catalogTypes) expect(gatewayDevices[type]).toBe(catalogFor(type));
  });

  it('keeps each gateway’s own order of entries', () => {
    // Looks at the named entries only, so others may stand between them. A missing or doubled name
    // fails as well as a wrong order.
    const hasOrder = (type: string, category: string, ...order: string[]) =>
      expect(names(type, category).filter((name) => order.includes(name))).toEqual(order);
    hasOrder('k3e', 'switch', 'Becker Centronic', 'Brennenstuhl', 'Conrad', 'Elero');
    hasOrder('k3e_mini', 'switch', 'Elero', 'Becker Centronic');
    hasOrder('k3e_mini', 'window', 'Brix Quenlit 3', 'Maco', 'Gealan', 'IQF-Sense', 'Opus');
    hasOrder('k3e_mini', 'button', 'HomeMatic', 'HomeMatic IP', 'Eltako');
  });

  it('tells gateways apart in one field or model', () => {
    // The same product carries a target on one gateway and none on the other, so entries can't be
    // shared blindly between catalogs.
    expect(entryOf('k3e', 'door', 'Siegenia').target).toBeUndefined();
    expect(entryOf('k3e_mini', 'door', 'Siegenia').target).toBe('door');
    const hasModel = (type: string) =>
      entryOf(type, 'switch', 'eltako_br_14').devices.some(({ subtype }) => subtype === 'eltako_fsr14m');
    expect([hasModel('k3e'), hasModel('k3plus')]).toEqual([true, false]);
    expect(entryOf('k3plus', 'window', 'Eltako').devices.at(-1)).toEqual({
      name: 'FFG7B / TF-FGB (f6-10-00)',
      subtype: 'f6-10-00',
      oldname: 'TF-FGB/FFG7B (f6-10-00)',
    });
    // The flag has to be present as false here; leaving it out would fail the comparison.
    expect(entryOf('k3', 'shading', 'Nobily PR Motor')).toEqual({
      name: 'Nobily PR Motor',
      type: 'ny',
      pre: false,
      devices: [],
    });
  });
});

describe('lists of the add-device screen', () => {
  it('sorts manufacturers by shown name, capitals first, code devices last in every language', () => {
    const shown = manufacturerItems(gatewayDevices.k3e, 'shading', english).map((item) => item.text);
    expect(shown.slice(0, 4)).toEqual(['Becker Centronic', 'Becker EnOcean', 'Brel', 'Brel M']);
    expect(shown.slice(-5)).toEqual(['Siral', 'Somfy RTS', 'WIR Elektronik', 'Warema EWFS', 'Other device (IR/RF)']);
    expect(manufacturerItems(gatewayDevices.k3e, 'shading', german).at(-1)?.value).toBe('ir_remote');
    // The catalog itself ends with another entry, so the last place of the code devices comes from
    // manufacturerItems.
    expect(names('k3e', 'shading').at(-1)).toBe('FRITZ!Box');
  });

  // A product listed under two categories gives two hits, told apart by the icon of the category;
  // they are not merged.
  it('finds a product in every category that has it, in catalog order', () => {
    const icons = findItems(searchItems(gatewayDevices.k3e, asIs), 'fsr14-2x').map((item) => item.icon);
    expect(icons).toEqual(['icons/devicetypes/switch.png', 'icons/devicetypes/light.png']);
  });

  it('puts categories into the configured order, unknown ones first', () => {
    // The code devices are missing from the configured order and still have to appear, ahead of
    // the others.
    expect(categoryKeys(gatewayDevices.k2Brix, ['light', 'switch', 'door', 'window', 'shading', 'button'])).toEqual([
      'other_device_ir_funk',
      'light',
      'switch',
      'door',
      'window',
      'shading',
      'button',
    ]);
  });

  // Each row holds a gateway type, a search term, the fields the found item must carry, and the
  // learn screen it leads to.
  it.each([
    ['k3e', 'gaposa 434', { freq: '434' }, 'MAddKnGaposaDeviceView'],
    ['k3plus', 'gaposa 868', { freq: '868' }, 'MAddKnDeviceView'],
    ['k3', 'nobily pre', { pre: true, subtype: 'shading' }, 'MAddDyDeviceView'],
    ['k3e', 'roto_blind_rotoq', { vendor: 'roto', target: 'roller' }, 'MAddRtDeviceView'],
    ['k3e', 'lamelle 24v eaccu', { target: 'lamella', unidirectional: true }, 'MAddEfBlindsDeviceView'],
    ['k3e', 'fss12-12v', { br: '12' }, 'MAddEltakoBR14DeviceView'],
    ['k3e', 'fr62', { br: '62' }, 'MAddEltakoTFDeviceView'],
    ['k3e', 'si_autolock', { manufacturer: 'hoppe', target: 'window' }, 'MAddHoppeEWindowHandleView'],
    ['k3plus', 'senso secure (a5', { value: 'ENOCEAN' }, 'MAddSiegeniaEnoceanDeviceView'],
    ['k3plus', 'eltako_fws61', { br: '61' }, 'MAddEltakoBR14DeviceView'],
  ] as const)('%s: "%s" carries what its learn screen needs', (type, term, fields, screen) => {
    // Only the first hit is looked at, so a term has to be narrow enough to bring the intended
    // product to the front.
    const [item] = findItems(searchItems(gatewayDevices[type], asIs), term);
    expect(item).toMatchObject(fields);
    expect(learnScreen(item!)).toBe(screen);
  });

  it('teaches roof lights as blinds', () => {
    // Takes the second manufacturer of the sorted list; a new entry that sorts before it would
    // shift this.
    const [, roto] = manufacturerItems(gatewayDevices.k3e, 'rooflight', asIs);
    expect(roto).toMatchObject({ text: 'Roto', subtype: 'blind', target: 'rooflight' });
  });

  it('leads to the same learn screen by browsing and by search', () => {
    for (const { types } of catalogTypes.map((type) => gatewayDevices[type])) {
      // Collects what a user can reach by tapping, by the same rule as openManufacturer: the
      // models where there are any, otherwise the manufacturer itself.
      const browsed = Object.keys(types).flatMap((category) =>
        manufacturerItems({ types }, category, asIs).flatMap((item) =>
          item.devices.length > 0 ? modelItems(item, asIs) : [item],
        ),
      );
      // The two roads list products in different orders, so both sides are sorted. Duplicates are
      // kept, which means that the number of ways to each product has to agree too.
      const screensOf = (items: typeof browsed) => items.map((item) => `${item.text}: ${learnScreen(item)}`).sort();
      expect(screensOf(browsed)).toEqual(screensOf(searchItems({ types }, asIs)));
    }
  });
});
