/** Who lives in the simulated home: its gateways, rooms and devices. */
import type { DeviceInfo, StateMap } from '../www/script/core/records';
import { dimming, heating, type Reaction, sensor, shading, switching } from './gateway/reactions';

export type GatewayKey = 'home' | 'upstairs' | 'workshop' | 'cellar' | 'new';

export interface GatewayData {
  name: string;
  hwv: string;
  mac: string;
  ip: string;
  firmware: string;
  /** Its id at the cloud; a gateway that was never registered has none. */
  sid: string;
  role?: 'primary' | 'secondary';
  /** Radio modes: two digits for 868 MHz, two for 433 MHz. */
  radio: string;
  /** New or reset: it runs an access point of its own instead of being in the home's network. */
  isNew?: boolean;
}

export const HOME_WIFI = { ssid: 'Home', password: 'home-sweet-home' };

export const GATEWAYS: Record<GatewayKey, GatewayData> = {
  home: {
    name: 'Home',
    hwv: 'CA',
    mac: '5A-10-4C-21-00-01',
    ip: '10.23.42.20',
    firmware: '3.2.14',
    sid: 'A1F0C3D25B6E47889D0E1F2A3B4C5D01',
    role: 'primary',
    radio: '0D01',
  },
  upstairs: {
    name: 'Upstairs',
    hwv: 'C1',
    mac: '5A-10-4C-21-00-02',
    ip: '10.23.42.21',
    firmware: '1.21.3',
    sid: 'A1F0C3D25B6E47889D0E1F2A3B4C5D02',
    role: 'secondary',
    radio: '0D01',
  },
  workshop: {
    name: 'Workshop',
    hwv: 'EA',
    mac: '5A-10-4C-21-00-03',
    ip: '10.23.42.22',
    firmware: '1.1.2',
    sid: 'A1F0C3D25B6E47889D0E1F2A3B4C5D03',
    radio: '1301',
  },
  cellar: {
    name: 'Cellar',
    hwv: 'E1',
    mac: '5A-10-4C-21-00-04',
    ip: '10.23.42.23',
    firmware: '1.0.88',
    sid: '',
    role: 'secondary',
    radio: '1300',
  },
  new: {
    name: 'UXA Gateway',
    hwv: 'C3',
    mac: '5A-10-4C-21-00-05',
    ip: '10.23.42.24',
    firmware: '1.21.3',
    sid: 'A1F0C3D25B6E47889D0E1F2A3B4C5D05',
    radio: '0D01',
    isNew: true,
  },
};

export const ROOMS = {
  living: { name: 'Living room', type: 'livingroom' },
  kitchen: { name: 'Kitchen', type: 'kitchen' },
  bedroom: { name: 'Bedroom', type: 'bedroom' },
  bathroom: { name: 'Bathroom', type: 'bathroom' },
  office: { name: 'Office', type: 'office' },
  garden: { name: 'Garden', type: 'garden' },
};
export type RoomKey = keyof typeof ROOMS;

export interface HouseholdDevice {
  name: string;
  room: RoomKey;
  gateway: GatewayKey;
  info: DeviceInfo & { type: string; address: string; data: string };
  states: StateMap;
  reaction: Reaction;
}

type Row = [
  name: string,
  room: RoomKey,
  kind: string,
  address: string,
  states: StateMap,
  reaction: Reaction,
  target?: string,
];

const OK = { timeout: false, lowbat: false };

const IT: Row[] = [
  ['Floor lamp', 'living', 'switch', '1A2B008.0', { switchState: 'off' }, switching('switchState')],
  ['Ceiling light', 'living', 'dimmer', '1A2C008.0', { dimmerState: 40 }, dimming('dimmerState')],
  ['Towel heater', 'bathroom', 'switch', '1A2D008.0', { switchState: 'off' }, switching('switchState')],
  ['Garden door', 'garden', 'door', '1A2E008.0', { doorState: 'closed' }, sensor],
];

const HOMEMATIC: Row[] = [
  [
    'Thermostat',
    'living',
    'ip_wallthermo',
    'WTH-2',
    { state: 21, temp: 20.5, hum: 48, mode: 'manu', ...OK },
    heating(),
  ],
  ['Kitchen window', 'kitchen', 'ip_contact', 'SWDO', { state: 'closed', ...OK }, sensor, 'window'],
  [
    'Coffee machine',
    'kitchen',
    'ip_powerswitch',
    'PSM',
    { switchState: 'on', meterPower: 3, meterCurrent: 14, meterEnergyCounter: 15200, ...OK },
    switching('switchState'),
  ],
  ['Smoke detector', 'kitchen', 'ip_smoke', 'SWSD', { state: 'ok', ...OK }, sensor],
  ['Bedroom blind', 'bedroom', 'ip_blind', 'BROLL', { blindLevel: 100, ...OK }, shading('blindLevel', 100)],
  ['Radiator', 'bedroom', 'ip_heater', 'eTRV-2', { state: 18, temp: 18.5, mode: 'manu', ...OK }, heating()],
  ['Motion sensor', 'garden', 'ip_motion', 'SMO', { state: 'ok', illumination: 420, ...OK }, sensor, 'motion'],
];

const ENOCEAN: Row[] = [
  ['Desk lamp', 'office', 'eltako_switch', '0189F1A0', { state: 'off' }, switching()],
  ['Office light', 'office', 'eltako_dimmer', '0189F1A1', { state: 'on', level: 70 }, dimming('level', 'state')],
  ['Office shutter', 'office', 'eltako_blind', '0189F1A2', { pos: 0 }, shading('pos'), 'shutter'],
  ['Office window', 'office', 'a5-14-01', '0189F1A3', { state: 'closed' }, sensor, 'window'],
  ['Wall button', 'office', 'eltako_button2', '0189F1A4', { buttonI: 'released', buttonO: 'released' }, sensor],
];

const WIR: Row[] = [['Terrace shutter', 'living', 'shutter', '0012AB01', { state: 0 }, shading('state')]];
const CLASSIC: Row[] = [
  ['Workbench', 'garden', 'switch', 'HM-LC-Sw1.BidCos-RF.KEQ0012345', { state: 'off', ...OK }, switching()],
];
const FS20: Row[] = [['Pump', 'garden', 'switch', 'A1B20100', { switchState: 'off' }, switching('switchState')]];

function devices(gateway: GatewayKey, rows: Row[], info: (row: Row) => Partial<DeviceInfo>): HouseholdDevice[] {
  return rows.map((row) => {
    const [name, room, data, address, states, reaction, _target] = row;
    const common = { sys: 'uxa', type: '', data, address, ...(_target && { _target }) };
    return { name, room, gateway, states, reaction, info: { ...common, ...info(row) } as HouseholdDevice['info'] };
  });
}

const homematicAddress = (model: string, number: number): string =>
  `HmIP-${model}.HmIP-RF.${`000A58A99F${number}`.padEnd(14, '0')}`;

export const DEVICES: HouseholdDevice[] = [
  ...devices('home', IT, () => ({ type: 'IT' })),
  ...devices('home', HOMEMATIC, (row) => ({
    sys: 'hm',
    type: 'HM',
    address: homematicAddress(row[3], HOMEMATIC.indexOf(row)),
    _ver: 'k2+',
  })),
  ...devices('home', WIR, () => ({ type: 'WR', subtype: 'eWICKLER' })),
  ...devices('upstairs', ENOCEAN, () => ({ type: 'ENOCEAN', vendor: 'eltako' })),
  ...devices('workshop', CLASSIC, () => ({ sys: 'hm', type: 'HM', _ver: 'k2+' })),
  ...devices('cellar', FS20, () => ({ type: 'FS20' })),
];
for (const [index, { info }] of DEVICES.entries()) info.sid = String(101 + index);
