/** The EnOcean devices in the office of the simulated home, and what they keep besides their states. */
import { type Family, mapOfDevice, type Sample } from '../../gateway/family';
import { following } from '../../gateway/reactions';

const at = 'upstairs';
const room = 'office';
/** In percent: how well the gateway hears them. */
export const heard = { rssiPercentage: 82 };
const eltako = (data: string, address: string) => ({ data, address, vendor: 'eltako' });

export const devices: readonly Sample[] = [
  { name: 'Desk lamp', room, at, info: eltako('eltako_switch', '0189F1A0') },
  {
    name: 'Office light',
    room,
    at,
    info: eltako('eltako_dimmer', '0189F1A1'),
    states: { state: 'on', level: 70 },
  },
  {
    name: 'Office blind',
    room,
    at,
    info: { ...eltako('eltako_tf_blind', '0189F1A2'), _target: 'blind' },
    states: { pos: 40, rt: 90 },
  },
  {
    name: 'Office window',
    room,
    at,
    info: { ...eltako('eltako_tf_contact', '0189F1A3'), _target: 'window' },
  },
  { name: 'Wall button', room, at, info: eltako('eltako_button2', '0189F1A4') },
  {
    name: 'Office heating',
    room,
    at,
    info: eltako('eltako_fhk', '0189F1A5'),
    states: { temperature: 20.5, actualSetPoint: 21, setpoint: 21, mode: 'auto' },
  },
  {
    name: 'Shelf light',
    room,
    at,
    info: { ...eltako('eltako_rgbw', '0189F1A6'), deviceText: 'FRGBW71L', br: '71' },
    states: { switchState: 'on', brightness: 80, rgb: '0080ff', white: 20 },
  },
];

/** What the settings screens set, by the command in lower case. Scenes and rules don't. */
const KEPT: Record<string, string> = {
  setruntime: 'rt',
  setramptime: 'ramp_time',
  setwakeup: 'wakeup_cycle',
  operation_mode: 'operation_mode',
};

export const reaction: Family['reaction'] = (device) => {
  const map = mapOfDevice(device);
  const follow = following(map);
  return ({ value, ext }, states) => {
    const name = value.toLowerCase();
    const kept = KEPT[name];
    if (kept) return { [kept]: ext ?? '' };
    // With its new run time a shade drives up once.
    const told = name === 'sync' ? 'up' : value;
    // "tempto" will do for "tempTo".
    const known = map.command?.find(({ ref }) => ref.value.toLowerCase() === told.toLowerCase());
    return { ...heard, ...follow({ value: known?.ref.value ?? value, ext }, states) };
  };
};
