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

const typeBy =
  (types: Map<string, string>, keyOf: (info: DeviceInfo) => string | undefined) =>
  (info: DeviceInfo): string | undefined => {
    const key = keyOf(info);
    return types.get(String(key)) ?? key;
  };

/** What the user chose as the device's target goes before its kind. */
export const homematicType = typeBy(homematic, ({ _target, data }) => _target || data);
