/** The folders of the pictures that sensor rows show ("icons/window/open.png"). A type without an entry is its own folder. */
import type { DeviceInfo } from '../../core/records';
import { spread } from '../choice';
import { shownAs } from './looks';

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

export function homematicType(info: DeviceInfo): string {
  const type = shownAs(info);
  return homematic.get(type) ?? type;
}
