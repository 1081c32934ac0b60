/** Stickers of devices that nobody has taught in yet, to be typed or pasted where a phone would scan them. */
import { freshAddress } from '../../www/modules/gateway/kit/addresses';
import { labelOf } from '../families/homematic';
import type { Home } from '../home';
import type { Note } from './model';

const KEY = '0F1E2D3C4B5A69788796A5B4C3D2E1F0';

/** As on the products; the address stands for "ADDRESS". */
const ENOCEAN: readonly [label: string, code: string][] = [
  ['Eltako switch', '0003E8#ADDRESS'],
  ['Eltako dimmer', '0003ED#ADDRESS'],
  ['Eltako blind', '0003EC#ADDRESS'],
  ['Opus switch', `30S0000ADDRESS+1P004000000005+10Z1+14Z${KEY}`],
  ['Opus window contact', '30S0000ADDRESS+1P00401000001E'],
  ['Becker motor', `30S0000ADDRESS+1P005000000001+10Z1+14Z${KEY}`],
  ['Rehau SmartGuard', `30SADDRESS+1P004000000000+14Z${KEY}`],
  ['Hoppe window handle', `30S0000ADDRESS+1P006000000001+30P1+14Z${KEY}`],
];
const HOMEMATIC: readonly [label: string, kind: string][] = [
  ['Radiator thermostat', 'ip_heater'],
  ['Wall thermostat', 'ip_wallthermo'],
  ['Window contact', 'ip_contact'],
  ['Socket with meter', 'ip_powerswitch'],
  ['Dimmer', 'ip_dimmer'],
  ['Shutter', 'ip_blind'],
  ['Blind with slats', 'ip_jalousie'],
  ['Shading actuator', 'ip_shading'],
  ['Motion sensor', 'ip_motion'],
  ['Smoke detector', 'ip_smoke'],
  ['Water sensor', 'ip_water'],
  ['Siren', 'ip_siren'],
  ['Remote control with four keys', 'ip_button4'],
];

const FIRST = 0x05_a1_00_00;
const APART = 0x1_00;

/** The first of them that no gateway knows, so that a code can be used again and again. */
function addressFor(index: number, known: readonly string[]): string {
  let number = FIRST + index * APART;
  return freshAddress(known, () => (number++).toString(16).toUpperCase().padStart(8, '0'));
}

export function codesOf(home: Home): Note[] {
  const known = home.others().flatMap(({ devices }) => devices.map(({ about }) => about.address.slice(0, 8)));
  const serial = known.length;
  return [
    {
      title: 'QR codes: EnOcean',
      lines: ENOCEAN.map(([label, code], index) => ({
        label,
        text: code.replace('ADDRESS', addressFor(index, known)),
      })),
    },
    {
      title: 'QR codes: Homematic IP',
      lines: HOMEMATIC.map(([label, kind]) => ({ label, text: labelOf(kind, serial) })),
    },
  ];
}
