/*
 * Checks which view a device's record leads to, for rows, detail screens and settings. The first
 * tests ask the decision tables directly through `choose` and compare names, so no view is built.
 * The later ones put devices or hubs into an emptied home and go through the factories, which also
 * covers lazy loading, the group list and records with awkward words. The bare import of `./index`
 * is there for its side effects alone.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { SystemData } from '../../modules/systemdata';
import type { DeviceInfo } from '../core/records';
import { views } from '../core/registry';
import { choose, type ViewChoice } from './choice';
import { MDeviceDetailViewFactory } from './details/factory';
import { details } from './details/tables';
import { MGatewayDetailViewFactory } from './gateways/detail';
import { MDeviceGroupListFactory } from './gateways/groups';
import './index';
import { MDeviceListItemViewFactory } from './rows/factory';
import { rows } from './rows/tables';
import { MDeviceSettingsViewFactory } from './settings/factory';
import { settings } from './settings/tables';
import { hasTarget } from './settings/targets';
import { emptyHome, info, storedDevice } from './testing';

// Stored devices would otherwise pile up from test to test, and the group list below expects to
// start with none.
beforeEach(() => emptyHome());

/**
 * The fields that matter, then the name of the expected view. Null means that the table has no
 * view for such a record.
 */
type Case = [Partial<DeviceInfo>, string | null];
const chosen = (table: ViewChoice, fields: Partial<DeviceInfo>) => choose(table, info(fields));

// Many neighbours differ in a single field, to pin down what decides. With `genericType` 17, a
// `specificType` of 6 gives the shutter row and 5 gives none; a CM device with `eType` 16 is a
// switch, without it a shutter.
it.each<Case>([
  [{ type: 'IT', data: 'bell' }, 'MItSensorListItemView'],
  [{ common_type: 'grp', type: 'heater' }, 'MGroupHeaterListItemView'],
  [{ common_type: 'grp', type: 'light' }, null],
  [{ mod: 'fritz', type: 'socket' }, null],
  [{ mod: 'sonos', type: 'speaker' }, 'MSonosIpListItemView'],
  [{ sys: 'sonos' }, 'MSonosIpListItemView'],
  [{ type: 'ENOCEAN', data: 'a5-14-01', vendor: 'winkhaus' }, 'MWinkhausSensorListItemView'],
  [{ type: 'ENOCEAN', data: 'a5-14-01', vendor: 'eltako' }, 'MEltakoSensorListItemView'],
  [{ type: 'ENOCEAN', data: 'smartguard2' }, null],
  [{ type: 'HM', data: 'ip_blind', vendor: 'erfal' }, 'MHmBlindListItemView'],
  [
    { type: 'HM', data: 'ip_blind', vendor: 'erfal', _target: 'curtain', _model: 'ESM 9500' },
    'MEfHMCurtainListItemView',
  ],
  [{ type: 'HM', data: 'ip_contact', _target: 'door' }, 'MSensorListItemView'],
  [{ type: 'ZWAVE2', genericType: 17, specificType: 6 }, 'MZwaveShutterListItemView'],
  [{ type: 'ZWAVE2', genericType: 17, specificType: 5 }, null],
  [{ type: 'RT', vendor: 'erfal', _target: 'lamella' }, 'MRtErfalShadingListItemView'],
  [{ type: 'CM', deviceType: '00', eType: 16 }, 'MCmSwitchListItemView'],
  [{ type: 'CM', deviceType: '00' }, 'MCmShutterListItemView'],
  [{ sys: 'cloudservice', module: 'hue', type: 'On/Off plug-in unit' }, 'MHueSwitchListItemView'],
  [{ sys: 'cloudservice', module: 'homematic', data: 'ip_ste2' }, 'MTempListItemView'],
  [{ sys: 'elsewhere' }, null],
])('the row of %j is %s', (fields, row) => expect(chosen(rows, fields)).toBe(row));

// The same data can lead to different screens: 'ip_weather' opens one under `sys` 'hm' and another
// when it comes through the homematic cloud service.
it.each<Case>([
  [{ type: 'zwave2' }, 'MZwaveShutterDetailView'],
  [{ common_type: 'grp', type: 'switch' }, null],
  [{ mod: 'hautau', subtype: 'unknown' }, null],
  [{ mod: 'siegenia', subtype: 'geniusA', type: 'BK' }, 'MBkBlindDetailListItemView'],
  [{ mod: 'junghome', type: 'switch' }, null],
  [{ type: 'ERFAL', _target: 'curtain', _unidirectional: true }, 'MErfalErfalStatelessDetailView'],
  [{ sys: 'hm', data: 'ip_weather' }, 'MHmWeatherDetailView'],
  [{ sys: 'cloudservice', module: 'homematic', data: 'ip_weather' }, 'MHmApGroupDetailView'],
])('the detail screen of %j is %s', (fields, screen) => expect(chosen(details, fields)).toBe(screen));

// Unlike rows and detail screens, an unknown system doesn't end in null here but in the simple
// settings, so that such a device can still be edited.
it.each<Case>([
  [{ type: 'HM', data: 'blind' }, 'MSimpleSettingsView'],
  [{ type: 'HM', data: 'ip_heater' }, 'MHmIPDeviceSettingsView'],
  [{ sys: 'cloudservice', module: 'homematic', data: 'ip_heater' }, 'MSimpleSettingsView'],
  [{ type: 'RT', vendor: 'Jab' }, 'MRtJabSettingsView'],
  [{ type: 'ENOCEAN', data: 'eltako_switch' }, 'MEltakoSettingsView'],
  [{ sys: 'elsewhere' }, 'MSimpleSettingsView'],
])('the settings of %j are %s', (fields, screen) => expect(chosen(settings, fields)).toBe(screen));

it('offers a choice of the target only where the device leaves it open', () => {
  // Each of these has a close relative among the settled ones. CF3 is open with data '3' and
  // settled with '2'; the 'a5-14-01' sensor is open only once its record has the target 'window'.
  const open = [
    { type: 'RT', vendor: 'Mhz' },
    { type: 'RT', vendor: 'jab', data: 'switch' },
    { type: 'CF3', data: '3' },
    { type: 'ENOCEAN', vendor: 'general', data: 'a5-14-01', _target: 'window' },
  ];
  const settled = [
    { type: 'CF3', data: '2' },
    { type: 'ENOCEAN', vendor: 'general', data: 'a5-14-01' },
    { type: 'BK', vendor: 'roto', data: 'blind' },
    { type: 'BK', vendor: 'other', data: 'switch' },
  ];
  // Whole lists are compared, so a failure shows by its position which record was judged wrongly.
  expect(open.map((fields) => hasTarget(info(fields)))).toEqual(open.map(() => true));
  expect(settled.map((fields) => hasTarget(info(fields)))).toEqual(settled.map(() => false));
});

// `hasView` has to be true while the class is still absent from the registry, and `getView` then
// brings it in. The test relies on nothing before it having loaded this screen.
it('loads the detail screens of a family when one opens', async () => {
  const device = storedDevice({ type: 'WA' });
  expect(MDeviceDetailViewFactory.hasView(device)).toBe(true);
  // A function, since the registry has to be asked afresh after loading.
  const loaded = () => views.get('MWaBlindDetailListItemView');
  expect(loaded()).toBeUndefined();
  const view = await MDeviceDetailViewFactory.getView(device);
  expect(view).toBeInstanceOf(loaded());
});

it('never lists floor heaters', () => {
  expect(MDeviceListItemViewFactory.getView(storedDevice({ type: 'HM', data: 'ip_floor_heater' }))).toBeNull();
});

describe('the list of device groups', () => {
  // Builds the list anew at each call, so one test can look before and after storing.
  const types = () => MDeviceGroupListFactory.getListElements().map(({ type }) => type);

  it('has the groups of the stored devices in the order of the catalog', () => {
    // With no devices there is no entry at all, not even 'all'.
    expect(types()).toEqual([]);
    // Stored with the window before the switch but expected the other way round, which shows that
    // the order of storing doesn't count.
    for (const data of ['window', 'code', 'switch', 'ip_floor_heater']) storedDevice({ type: 'HM', data });
    expect(types()).toEqual(['all', 'switch', 'window', 'other']);
  });

  it('still offers all devices for a gateway without a catalog', () => {
    emptyHome({ hwv: 'E1' });
    storedDevice({ type: 'IT', data: 'switch' });
    expect(types()).toEqual(['all']);
  });
});

it('opens no screen for a hub whose home gateway is gone', async () => {
  // The hub names 99 as its home gateway, an index that the emptied home doesn't hold. The
  // callback must stay uncalled, and the awaited promise must not reject either.
  const hub = SystemData.addGateway('Base', { sys: 'uxa', type: 'alpha', gateway: 99 });
  let told = false;
  await MGatewayDetailViewFactory.getView(hub.index, () => {
    told = true;
  });
  expect(told).toBe(false);
});

// Plain objects inherit both words, so a careless lookup such as `table[word]` finds something
// where there is no entry. Each word is tried in 9 fields of 27 kinds of record, which makes 243
// devices.
it.each(['constructor', '__proto__'])('a device whose words are "%s" has its row and its settings', async (word) => {
  const types = 'BK CM CR ENOCEAN ER ERFAL HM IN IT IV KN RS2W RT SL WA WR ZWAVE2 ZIGBEE'.split(' ');
  const mods = 'alpha fritz hautau junghome siegenia sonos winkhaus'.split(' ').map((mod) => ({ mod, type: 'switch' }));
  const kinds: Partial<DeviceInfo>[] = [{}, { sys: 'hm' }, ...types.map((type) => ({ type })), ...mods];
  const odd = ['type', 'data', 'vendor', 'subtype', '_target', 'mod', 'sys', 'module', 'common_type'];
  for (const kind of kinds) {
    for (const field of odd) {
      // The odd word is spread last and so replaces the kind's own value: { type: 'BK' } with the
      // field 'type' becomes a device of type 'constructor'.
      const device = storedDevice({ data: 'switch', ...kind, [field]: word });
      // A record may have no row, hence the optional call; it only must not throw. The settings,
      // in contrast, must come with a field for the name.
      MDeviceListItemViewFactory.getView(device)?.render(document.createElement('div'));
      const form = document.createElement('div');
      (await MDeviceSettingsViewFactory.getView(device)).render(form);
      expect(form.querySelector('input[name="name"]'), JSON.stringify(device.info)).not.toBeNull();
    }
  }
});
