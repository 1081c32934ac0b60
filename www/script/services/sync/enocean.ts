/** Names for EnOcean devices that a gateway knows only by their profile. */

import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';

/** Profiles by the text of their kind; a vendor named here stands in the name whatever the profile says. */
const KINDS: [key: TextKey, profiles: string, vendor?: string][] = [
  [
    'devicename_switch',
    'eltako_switch eltako_relay eltako_relay2 eltako_tf_switch eltako_pl_relay eltako_fms14_v2 eltako_fms61 ' +
      'opus_bridge_switch1k opus_bridge_switch2k generic_switch eltako_fsr14m eltako_fassa eltako_fsr14 eltako_fsr71',
  ],
  [
    'devicename_dimmer',
    'eltako_dimmer eltako_tf_dimmer eltako_rgbw eltako_kw eltako_ww eltako_wwkw eltako_dimmer_knob eltako_pl_dimmer ' +
      'opus_bridge_dimmer eltako_fsud eltako_frgbw14',
  ],
  ['devicename_shading', 'eltako_blind eltako_tf_blind eltako_pl_blind becker_motor elero_r10 opus_bridge_blind'],
  [
    'devicename_window',
    'eltako_contact eltako_tf_contact a5-14-0a a5-14-09 a5-14-01 d5-00-01 f6-10-00 d2-06-40 d2-06-10 schueco_bolt ' +
      'd2-06-50',
  ],
  ['devicename_fan', 'd2-20-00'],
  ['devicename_keycard', 'eltako_fkc eltako_fkf'],
  [
    'devicename_heater',
    'eltako_fhk eltako_fhk_old eltako_buth eltako_buth_old eltako_futh eltako_futh_old eltako_ftaf eltako_thermo ' +
      'eltako_ftr65hb a5-20-04 a5-20-01 eltako_tf_input eltako_pl_samtemp',
    'Eltako',
  ],
  ['devicename_smoke', 'afriso_asd_10 f6-05-02 eltako_tf_smoke'],
  ['devicename_water', 'afriso_water_con afriso_water_eco eltako_water_m3'],
  [
    'devicename_motion',
    'eltako_motion2_nobat eltako_motion eltako_motion2 eltako_tf_motion eltako_fabh130 eltako_fbh65tf ' +
      'eltako_fb55b_v2 opus_sms_std opus_sms_aw opus_sms_multifnc',
  ],
  ['devicename_brightness', 'eltako_tf_lux eltako_lux eltako_lux2'],
  ['devicename_temp', 'a5-04-01 a5-10-12 a5-04-03 a5-04-02 a5-10-03 eltako_tf_thermo a5-010-03 eltako_ftr78s'],
  ['devicename_heat', 'eltako_heat', 'Eltako'],
  ['devicename_door', 'hoppe_door', 'Hoppe'],
  [
    'devicename_button',
    'eltako_button1 eltako_button2 eltako_button4 eltako_f6t eltako_sec_button6 eltako_fzs eltako_tf_f6t f6-02-01',
  ],
  ['devicename_co2', 'a5-09-08 a5-09-09 a5-09-04'],
  ['devicename_weather', 'eltako_weather'],
  ['devicename_sensor', 'eltako_flgtf'],
  ['devicename_siren', 'eltako_tf_alarm eltako_siren'],
  ['devicename_door_lock', 'eltako_fstap'],
  [
    'devicename_meter',
    'eltako_fsva eltako_f3z14d_ec eltako_f3z14d_wc eltako_f3z14d_gc eltako_powermeter eltako_fsr61va eltako_f3z14d ' +
      'eltako_fsdg14',
  ],
];
/**
 * Turns each row's text into one entry per profile. The split is at single blanks, so a text that
 * goes on in the next literal must end with one, or two profiles become one key. Keys are found by
 * lower-case text only, and of a profile written twice the later row would win.
 */
const byProfile = new Map(
  KINDS.flatMap(([key, profiles, vendor]) => profiles.split(' ').map((profile) => [profile, { key, vendor }])),
);

/**
 * The order counts: the first four are also what the record may keep, so a name put in before the
 * last one shifts that border. A profile with "afriso" in it gets "Afriso" in its name but
 * "general" in its record.
 */
const VENDORS = ['eltako', 'opus', 'becker', 'elero', 'afriso'];
/** Vendors that the record keeps; all others are "general". */
const STORED_VENDORS = VENDORS.slice(0, 4);

const capital = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);
/**
 * Finds the vendor anywhere in the profile, in whatever case that is written; the listed vendors
 * themselves must be lower case.
 */
const vendorIn = (profile: string, vendors: string[]): string | undefined =>
  vendors.find((vendor) => profile.toLowerCase().includes(vendor));

/**
 * Three pairs of hex digits and nothing around them: "A5-20-04" matches and is stored as
 * "a5-20-04", while "Eltako_Switch" stays as it was told.
 */
const PROFILE = /^[\da-f]{2}-[\da-f]{2}-[\da-f]{2}$/i;
/** Profiles are written in lower case, whoever told them; other kinds of devices as they are. */
export const storedProfile = (profile: string): string => (PROFILE.test(profile) ? profile.toLowerCase() : profile);

/**
 * Goes by the profile's text alone, not by the vendor in KINDS: "a5-20-04" is stored as "general",
 * though enOceanName calls it "Eltako".
 */
export const storedVendor = (profile: string): string => vendorIn(profile, STORED_VENDORS) ?? 'general';

export function enOceanName(profile: string, address: string): string {
  if (profile.toLowerCase() === 'smartguard2') return `SmartGuard2 ${address}`;
  const kind = byProfile.get(profile.toLowerCase());
  // The vendor of the kind comes first, then one found in the profile, and "Enocean" when neither
  // is there.
  const vendor = kind?.vendor ?? capital(vendorIn(profile, VENDORS) ?? 'enocean');
  // An unknown kind or an empty address drops out without leaving a double blank: profile "x" at
  // "A" becomes "Enocean A".
  return [vendor, kind && MUI.text(kind.key), address].filter(Boolean).join(' ');
}
