/** The simulated home's gateways and rooms. Its devices are in `families`. */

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
/** Where a phone is that has left the home: it reaches the web services alone. */
export const MOBILE_NETWORK = 'Mobile network';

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
