/** The folders of the pictures that sensor rows show ("icons/window/open.png"). What no table has is its own folder. */
import type { DeviceInfo } from '../../core/records';
import { spread } from '../choice';

const homematic = spread({
  'ip_button2 ip_button4 ip_button6 ip_button8 ip_hdrc': 'button',
  'ip_window ip_mod_window': 'window',
  'contact ip_contact ip_multi_input_bat': 'contact',
  ip_door: 'door',
  'ip_motion ip_motion2 ip_presence': 'motion',
  ip_smoke: 'smoke',
  'ip_weather ip_weather2 ip_weather3 ip_weather4 ip_ste2 weather weather2': 'temp',
  ip_siren: 'siren',
  'blind jalousie ip_blind ip_shading ip_jalousie': 'blind',
  ip_water: 'water',
  lux: 'brightness',
});

const enOcean = spread({
  'eltako_fkc eltako_fkf': 'keycard',
  'eltako_motion eltako_motion2 eltako_motion2_noBat eltako_tf_motion': 'motion',
  'eltako_fabh130 eltako_fbh65tf eltako_fb55b_v2': 'motion',
  'opus_sms_std opus_sms_aw opus_sms_multifnc': 'motion',
  'f6-05-02 eltako_tf_smoke afriso_asd_10': 'smoke',
  'eltako_contact eltako_tf_contact a5-14-0a a5-14-09 a5-14-01': 'window',
  eltako_heat: 'heat',
  eltako_tf_input: 'input',
  eltako_fstap: 'sensors',
  'a5-09-04 a5-09-09 eltako_flgtf': 'co2',
  'a5-02-05 a5-04-01 a5-04-02 a5-04-03 a5-10-03 a5-10-12': 'temp',
  'afriso_water_con afriso_water_eco': 'water',
  'f6-10-00 hoppe_door': 'state',
});

const typeBy =
  (types: Map<string, string>, keyOf: (info: DeviceInfo) => string | undefined) =>
  (info: DeviceInfo): string | undefined => {
    const key = keyOf(info);
    return types.get(String(key)) ?? key;
  };

/** What the user chose as the device's target goes before its kind. */
export const homematicType = typeBy(homematic, ({ _target, data }) => _target || data);
export const enOceanType = typeBy(enOcean, ({ data }) => data);
