/** What kind of thing a device is, whatever its radio system or vendor: lists, menus and icons go by these groups. */
import { own } from '../../core/own';
import { type DeviceInfo, type DeviceRecord, isHomematic } from '../../core/records';
import { classificationKey } from './key';

/** Contacts and some switches are what the user says they are. */
type ByTarget = (target?: string) => string;
/**
 * A missing target counts as a switch, as does any target but 'light'.
 */
const switchOrLight: ByTarget = (target) => (target === 'light' ? 'light' : 'switch');
const doorOrWindow: ByTarget = (target) => (target === 'door' ? 'door' : 'window');
/**
 * Asks for a blind first and leaves the rest to doorOrWindow, so a contact without a target ends
 * as a window.
 */
const opening: ByTarget = (target) => (target === 'blind' ? 'shading' : doorOrWindow(target));

/**
 * Keys are written in lower case, because classificationKey lowers the word that is looked up. The
 * rows are split at a comma with one blank, so a piece of a joined string has to end with both, or
 * two keys melt into one. A function in place of a group decides by the target of the device.
 */
const groups: [group: string | ByTarget, keys: string][] = [
  [
    'light',
    'rgb, light, dimmer, ip_dimmer, ip_dimmer2, ip_dimmer3, dimmable light, dimmable plug-in unit, ' +
      'color temperature light, color light, lightgroup, luminaire, lightsource, extended color light, zigbee, ' +
      'eltako_dimmer, eltako_tf_dimmer, eltako_pl_dimmer, eltako_rgbw, eltako_ww, eltako_kw, eltako_wwkw, ' +
      'eltako_fsud, eltako_frgbw14, opus_bridge_dimmer, colorlight, routing multilevel switch',
  ],
  [
    'shading',
    'blind, jalousie, ip_blind, ip_shading, ip_jalousie, shutter, shutter2, awning, shading, eltako_blind, ' +
      'eltako_pl_blind, eltako_tf_blind, opus_bridge_blind, becker_motor, elero_r10, venetian, ' +
      'top_down_bottom_up, motor, honey, pleated, double_roller, flyscreen, roller, motor control device (b)',
  ],
  ['entertainment', 'play, player, speaker'],
  [
    'weatherstation',
    'weather, namain, namodule1, namodule2, namodule3, namodule4, netatmo, weatherstation, weather_station, ' +
      'openweathermap, eltako_weather, ip_weather, ip_weather2, ip_weather4',
  ],
  [
    'switch',
    'powerswitch, switch_interface, ip_powerswitch, ip_energyactor, eltako_relay, eltako_relay2, ' +
      'eltako_fms14_v2, eltako_fms61, eltako_pl_relay, eltako_tf_switch, opus_bridge_switch1k, ' +
      'opus_bridge_switch2k, on/off light, on/off plug-in unit, generic_switch, eltako_fsva, eltako_fsr61va, ' +
      'binary power switch',
  ],
  [switchOrLight, 'switch, eltako_switch, eltako_fassa, eltako_fsr14m, eltako_fsr14, eltako_fsr71, ip_switch, ip_bsl'],
  [opening, 'contact, ip_contact, dkl, dkr, d5-00-01, d2-06-50, drive'],
  [doorOrWindow, 'eltako_contact, eltako_tf_contact'],
  ['door', 'ip_door, hoppe_door, door, hscd, hscdi'],
  [
    'window',
    'ip_window, ip_mod_window, a5-14-01, a5-14-09, a5-14-0a, d2-06-10, d2-06-ff, d2-06-20, d2-06-40, ' +
      'smartguard2, f6-10-00, schueco_bolt, window',
  ],
  ['fan', 'fan, fanv2, d2-20-00'],
  ['sensor', 'capacity, ip_weather3, ip_pmfs'],
  [
    'motion',
    'motion, ip_motion, ip_motion2, ip_presence, eltako_motion, eltako_motion2, eltako_motion2_nobat, ' +
      'eltako_tf_motion, eltako_fabh130, eltako_fbh65tf, eltako_fb55b_v2, opus_sms_std, opus_sms_aw, opus_sms_multifnc',
  ],
  ['smoke', 'smoke, ip_smoke, f6-05-02, smoke_co_alarm, afriso_asd_10, eltako_tf_smoke'],
  ['water', 'water, ip_water, afriso_water_con, afriso_water_eco, eltako_water_m3, ic24, valve'],
  [
    'heater',
    'heater, thermostat, wallthermostat, wallthermo, thermocontrol, heatarea, natherm1, ip_heater, ip_wallthermo, ' +
      'ip_wallthermo2, ip_floor_heater, ip_floor_pump_heater, eltako_thermo, eltako_tf_thermo, eltako_ftr65hb, ' +
      'eltako_ftr78s, eltako_fhk, eltako_fhk_old, eltako_pl_samtemp, eltako_futh, eltako_futh_old, eltako_buth, ' +
      'eltako_buth_old, eltako_ftaf, a5-20-01, a5-20-04, ot_rtronic_rt_b, general thermostat v2',
  ],
  [
    'temp',
    'temp, temp2, temperature, a5-02-05, a5-04-01, a5-04-02, a5-04-03, a5-10-03, a5-10-12, ip_ste2, ' +
      'eltako_buth_temp, eltako_buth_humid',
  ],
  ['co2', 'co2, ip_co2, a5-09-04, a5-09-08, a5-09-09'],
  ['cam', 'camera'],
  [
    'button',
    'button, button2, ip_button2, ip_button4, ip_button6, ip_button8, ip_hdrc, eltako_button1, eltako_button2, ' +
      'eltako_button4, eltako_f6t, eltako_sec_button6, eltako_fzs, eltako_dimmer_knob, f6-02-01',
  ],
  ['siren', 'siren, ip_siren, eltako_tf_alarm, eltako_siren, gong'],
  ['brightness', 'lux, ip_lux, eltako_lux, eltako_lux2, eltako_tf_lux'],
  ['heat', 'eltako_heat'],
  ['garage', 'garage, ip_tormatic, ip_garagedoor, eltako_fgtz'],
  ['mower', 'mower'],
  ['door_lock', 'nuki, doorlock, eltako_fstap'],
  ['input', 'eltako_tf_input'],
  ['rain', 'rain, ip_rain'],
  ['meter', 'eltako_powermeter, eltako_dsz14drsz, eltako_fsdg14, eltako_f3z14d_ec, eltako_f3z14d_wc, eltako_f3z14d_gc'],
  ['other', 'code'],
];
/**
 * Turns the rows into one lookup when the module loads: 'ip_lux' leads to 'brightness', 'ip_bsl'
 * to the function switchOrLight. A key that stood in two rows would silently take the group of the
 * later one.
 */
const groupOfKey = new Map(groups.flatMap(([group, keys]) => keys.split(', ').map((key) => [key, group] as const)));

/** Thermostats and valve drives that schedules may drive; floor heaters and plain sensors are not among them. */
const HEATING_ACTUATORS = new Set(
  (
    'ip_heater ip_wallthermo ip_wallthermo2 wallthermostat wallthermo thermocontrol thermostat heatarea heater ' +
    'a5-20-04 a5-20-01 eltako_fhk eltako_fhk_old eltako_futh eltako_futh_old eltako_buth eltako_buth_old ' +
    'eltako_pl_samtemp eltako_ftaf ot_rtronic_rt_b'
  ).split(' '),
);

/**
 * Read for devices with mod 'junghome' only, by their type as it is written, without lowering it.
 * A type that isn't here, such as 'lock', gives undefined and not 'other'.
 */
const HUB_GROUPS: Record<string, string> = {
  heater: 'heater',
  switch: 'switch',
  rocker_switch: 'switch',
  trigger: 'switch',
  socket: 'switch',
  shutter: 'shading',
  blind: 'shading',
  dimmer: 'light',
  dimmerrgbw: 'light',
};

/**
 * hasListView compares these with info.data as it stands, and only hides a device that isHomematic
 * accepts too.
 */
const FLOOR_HEATERS = ['ip_floor_heater', 'ip_floor_pump_heater'];

/**
 * The first rule that fits wins, so the special cases have to stay above the general lookup by
 * key. Data 'bk' from roto, for example, is no key of the table and would end as 'other' if its
 * target 'rooflight' weren't seen first.
 */
function groupOf(info: DeviceInfo): string | undefined {
  const { module, type, _target } = info;
  if (module === 'somfy') return 'shading';
  if (info.vendor === 'roto' && _target === 'rooflight') return 'rooflight';
  // Type 'CM' counts only together with data 'sensor', a word that the table doesn't know as a
  // key.
  if ((type === 'CM' && info.data === 'sensor') || module === 'openweathermap') return 'weatherstation';
  // Without data the key of such a device would be 'code', which the table puts under 'other'. A
  // shutter must therefore be caught before.
  if (type === 'CODE' && _target === 'shutter') return 'shading';
  // From here on enet devices go by their type alone, while the general way prefers data to type.
  if (module === 'enet') return enetGroup(info);
  if (info.mod === 'junghome') return own(HUB_GROUPS, type);
  return groupOfKeyword(classificationKey(info), info);
}

function enetGroup(info: DeviceInfo): string | undefined {
  const { type = '', states } = info;
  // Only the name of the state counts, not its value: an empty object under 'motion' is enough.
  // Object() makes an empty object of missing states, where hasOwn would throw on undefined.
  if (type === 'brightness' && Object.hasOwn(Object(states), 'motion')) return 'motion';
  // A brightness sensor without motion reaches the table by the key 'brightness', which is the
  // name of a group but no key, and so becomes 'other'. A missing type is an empty key and ends
  // there as well.
  return type === 'energy' ? 'sensor' : groupOfKeyword(type, info);
}

/**
 * Shared by the general way and by enet, which hand in different words. A key that the table
 * doesn't know gives 'other', so undefined can come only from the alarm sensors, whose key is
 * caught before the lookup.
 */
function groupOfKeyword(key: string, info: DeviceInfo): string | undefined {
  if (key === 'notification sensor') return alarmGroup(info);
  const group = groupOfKey.get(key) ?? 'other';
  // Here the target comes in: 'eltako_contact' leads to doorOrWindow, which makes 'door' of the
  // target 'door' and 'window' of a missing one.
  return typeof group === 'function' ? group(info._target) : group;
}

/** Z-Wave alarm sensors tell by their values what they watch. */
function alarmGroup({ dpts }: DeviceInfo): string | undefined {
  // Both calls of Object() keep gaps from throwing: missing dpts give an empty list, and an entry
  // that is null gives the name undefined. With { 5: { name: 'Smoke' } } the names are ['Smoke'].
  const names = Object.values(Object(dpts)).map((value) => Object(value).name);
  // Water is asked for first and wins where both names occur. Other names, such as 'Heat', leave
  // the device without a group.
  return names.includes('Water') ? 'water' : names.includes('Smoke') ? 'smoke' : undefined;
}

/**
 * Keeps no state: each answer is worked out from the record that is handed in, so a device whose
 * target has changed gets its new group at the next call.
 */
export const MDeviceGroupFactory = {
  /** Also the key of the group's name, of its icon and of its category in the device catalogs. */
  get: (device: DeviceRecord): string | undefined => groupOf(device.info),
  /** Floor heaters are set through their wall thermostats. */
  hasListView: ({ info }: DeviceRecord): boolean => !(FLOOR_HEATERS.includes(String(info.data)) && isHomematic(info)),
  // Goes by the key and not by the group, which is wider: 'ip_floor_heater' belongs to 'heater'
  // and gives false here.
  getHeatingActuators: ({ info }: DeviceRecord): boolean => HEATING_ACTUATORS.has(classificationKey(info)),
};
