/** The built-in home of the demo: rooms, devices, gateways and their states. Loaded when the demo starts. */
import type { DeviceInfo, DeviceRecord, GatewayRecord, RoomRecord, StateValue } from './records';

/**
 * Not in the order of the index: 7 stands before 6, and the list starts at 1. A room has to be
 * found by its `index`, not by its place.
 */
const rooms: RoomRecord[] = (
  [
    [1, 'Badezimmer', 'bathroom'],
    [2, 'Schlafzimmer', 'bedroom'],
    [3, 'Kinderzimmer', 'babyroom'],
    [4, 'Büro', 'office'],
    [5, 'Küche', 'kitchen'],
    [7, 'Wohnzimmer', 'livingroom'],
    [6, 'Gästebad', 'bathroom'],
    [8, 'Gästezimmer', 'bedroom'],
    [9, 'Garten', 'garden'],
  ] as const
).map(([index, name, type]) => ({ index, name, type }));

/**
 * The index also goes into two addresses: gateway 1 gets an `ip` ending in 21 and a `mac` ending
 * in 01. It has to be a single digit, or the last pair of the `mac` would grow to three. The `sid`
 * is passed in, so that each gateway has its own.
 */
const gateway = (index: number, name: string, sid: string): GatewayRecord => ({
  index,
  name,
  info: {
    sys: 'uxa',
    version: 'EA',
    hwv: 'EA',
    name: 'UXA GATEWAY K2+',
    firmware: '1.1.2',
    rfmode: '1301',
    tz: '21',
    lat: '020D',
    long: '0087',
    port: 80,
    username: 'user',
    password: '',
    gateway_vendor: 'vantrel',
    ip: `192.168.178.${20 + index}`,
    mac: `02:00:5E:10:00:0${index}`,
    server: 'remote.cloud.sim:80',
    ntp: 'pool.ntp.org',
    sid,
  },
});

/**
 * The short form of a device for the makers below. `more` is spread last there, so it can add a
 * field such as `_target` or replace a preset one such as `vendor`.
 */
type Row = [index: number, name: string, room: number, data: string, more?: Partial<DeviceInfo>];

/**
 * Gateway 1 is only the default: it stands before the spread, so an `info` with its own `gateway`
 * wins, as the lamps do with 2.
 */
const device = (index: number, name: string, room: number, info: DeviceInfo): DeviceRecord => ({
  index,
  name,
  room,
  info: { gateway: 1, ...info },
});

/** "ip_" devices speak the newer radio; the serial number is made from the index. */
const homematic = ([index, name, room, data, more]: Row): DeviceRecord => {
  const snr = `DEM${String(index).padStart(7, '0')}`;
  const radio = data.startsWith('ip_') ? 'HmIP-RF' : 'BidCos-RF';
  // Joined from kind, radio and serial number: index 7 with "ip_motion" gives
  // "IP_MOTION.HmIP-RF.DEM0000007". As the index is part of it, two devices of the same kind still
  // differ.
  const address = `${data.toUpperCase()}.${radio}.${snr}`;
  return device(index, name, room, { sys: 'hm', type: 'HM', data, snr, address, _ver: 'k2+', ...more });
};

/**
 * The address is a fixed base plus the index, in eight hex digits: for index 32 the sum reads
 * "1800020" and is padded to "01800020". Rows that name no vendor keep "general".
 */
const enOcean = ([index, name, room, data, more]: Row): DeviceRecord =>
  device(index, name, room, {
    sys: 'uxa',
    type: 'ENOCEAN',
    data,
    address: (0x01800000 + index).toString(16).toUpperCase().padStart(8, '0'),
    virtual: false,
    senderID: null,
    op: 0,
    vendor: 'general',
    ...more,
  });

/**
 * Room 3 and gateway 2 are the same for each lamp. `id` serves as connection and as device id at
 * once, which is why `cloudDemoStates` holds the lamps' states under the same name twice, as in
 * `hue.hue`.
 */
const lamp = (index: number, name: string, module: string, id: string): DeviceRecord =>
  device(index, name, 3, {
    sys: 'cloudservice',
    type: 'Extended color light',
    module,
    connection: id,
    id,
    _data: 'rgb',
    category: 'light',
    gateway: 2,
    model: 'LCT015',
    uniqueId: `00:17:88:01:00:00:00:${index}-0b`,
    softwareVersion: '1.46.13',
    productId: 'A19-color',
    manufacturer: 'demo',
    commands: {
      brightness: { value: { step: 1, min: 0, max: 100 } },
      color: {},
      effect: {},
      colorTemperature: { value: { min: 1, max: 100 } },
      toggle: {},
    },
  });

/**
 * These two describe what a state may be, its range, unit and number type; they hold no reading.
 */
const float = (min: number, max: number, unit: string) => ({ min, max, unit, type: 'FLOAT' });
const int = (min: number, max: number, unit: string) => ({ min, max, unit, type: 'INT' });
/**
 * One object shared by the stations that use it, like `signal` and `winds`: changing it through
 * one device would change it for the others.
 */
const time = { type: 'TIME', event: false };
const signal = { type: 'INT', event: false };
/**
 * Compass points clockwise from north, in German letters: "O" is east, and the wind station's demo
 * state uses that spelling.
 */
const winds = { values: ['N', 'NO', 'O', 'SO', 'S', 'SW', 'W', 'NW'] };

/**
 * Builds the record without `device`, so a station has no `gateway` unless `more` brings one.
 * `states` only describes the values; the readings stand in `cloudDemoStates` under "netatmo" and
 * the same `id`, so a new station needs an entry there to show any.
 */
const station = (index: number, name: string, room: number, id: string, states: object, more = {}): DeviceRecord => ({
  index,
  name,
  room,
  info: { sys: 'cloudservice', module: 'netatmo', connection: 'netatmo', id, states, commands: {}, ...more },
});

/**
 * Grouped by how the records are made, not sorted: 55 stands between 18 and 20, and 46 before 45.
 * The index has to be unique over all groups, since `STATES` refers to devices by it. `as Row[]`
 * is needed because the mixed rows would otherwise be inferred as plain arrays, which the makers
 * do not take.
 */
const devices: DeviceRecord[] = [
  ...(
    [
      [1, 'Deckenleuchte', 1, 'dimmer', { _target: 'light' }],
      [3, 'Bewegungsmelder', 1, 'motion', { _target: 'motion' }],
      [4, 'Rauchmelder', 1, 'smoke'],
      [5, 'Wandthermostat', 2, 'wallthermostat', { _target: 'heater' }],
      [6, 'Bewegungsmelder 2', 1, 'motion', { _target: 'motion' }],
      [7, 'Bewegungsmelder', 4, 'ip_motion'],
      [8, 'Heizung', 4, 'ip_wallthermo'],
      [9, 'Fenstersensor', 5, 'ip_contact', { _target: 'window' }],
      [15, 'Temperatursensor', 4, 'ip_weather3'],
      [16, 'Thermostat', 3, 'switch_interface'],
      [17, 'Heizung', 5, 'ip_heater'],
      [18, 'Jalousie', 3, 'blind'],
    ] as Row[]
  ).map(homematic),
  device(55, 'Jalousie', 6, { sys: 'uxa', type: 'BK', data: 'blind' }),
  ...(
    [
      [20, 'Temperatursensor', 2, 'weather'],
      [21, 'Fensterkontakt', 3, 'contact', { _target: 'window' }],
      [23, 'Energymesssteckdose', 1, 'powerswitch'],
      [25, 'Türsensor', 3, 'contact', { _target: 'door' }],
    ] as Row[]
  ).map(homematic),
  device(26, 'Schalter', 5, { sys: 'uxa', type: 'RT', data: 'switch', address: '961CF3' }),
  ...(
    [
      [27, 'Türsensor', 6, 'ip_contact', { _target: 'door' }],
      [28, 'Fenstergriff', 6, 'ip_window'],
      [29, 'Feuermelder', 6, 'ip_smoke'],
      [30, 'Power-Schalter', 6, 'ip_powerswitch'],
    ] as Row[]
  ).map(homematic),
  device(31, 'Rollladen', 1, { sys: 'uxa', type: 'KN', data: 'shutter', address: 'F0C0890520' }),
  ...(
    [
      [32, 'Taster', 2, 'eltako_button2', { vendor: 'eltako' }],
      [33, 'Taster', 2, 'eltako_button2', { vendor: 'eltako' }],
      [34, 'Taster', 2, 'eltako_button4', { vendor: 'eltako' }],
      [35, 'Bewegungsmelder', 3, 'eltako_motion', { vendor: 'eltako' }],
      [36, 'Helligkeitssensor', 7, 'eltako_lux'],
      [37, 'Bewegungsmelder', 7, 'eltako_motion'],
      [38, 'Rauchmelder', 7, 'f6-05-02'],
      [39, 'Thermostat', 7, 'eltako_thermo'],
      [40, 'Fenster', 7, 'a5-14-01'],
    ] as Row[]
  ).map(enOcean),
  lamp(46, 'Hue color lamp', 'hue', 'hue'),
  lamp(45, 'Osram Lightify', 'lightify', 'os'),
  device(47, 'Sonos One', 3, {
    sys: 'sonos',
    type: 'player',
    mod: 'sonos',
    port: 1400,
    uuid: 'RINCON_000000000000001400',
    ip: '192.168.178.47',
  }),
  station(
    48,
    'Netatmo',
    4,
    'indoor',
    {
      temperature: float(-40, 65, '°C'),
      co2: int(0, 5000, 'ppm'),
      humidity: int(0, 100, '%'),
      noise: int(35, 120, 'db'),
      pressure: int(260, 1160, 'mbar'),
      measured: time,
      wifi_status: signal,
    },
    { _isFav: true },
  ),
  station(49, 'Netatmo Regen', 9, 'rain', {
    rain: { type: 'FLOAT' },
    rain_last_day: { type: 'FLOAT' },
    rain_last_hour: { type: 'FLOAT' },
    measured: time,
    battery: int(0, 100, '%'),
    rf_status: signal,
  }),
  station(50, 'Netatmo Wind', 9, 'wind', {
    wind_direction: winds,
    gust_direction: winds,
    wind_speed: { type: 'FLOAT', unit: 'kph' },
    gust_speed: { type: 'FLOAT', unit: 'kph' },
    measured: time,
    battery: int(0, 100, '%'),
    rf_status: signal,
  }),
];

/**
 * The indexes 1 and 2 given here are the ones that the devices name as their `gateway`, so a
 * gateway can't be renumbered alone. States are not part of it; they are exported separately
 * below.
 */
export const demoConfig = {
  demo: true,
  rooms,
  devices,
  gateways: [
    gateway(1, 'Test', '5D0F2B9E47A1C3D8F06E2A9B7C4D1E05'),
    gateway(2, 'Test 2', '5D0F2B9E47A1C3D8F06E2A9B7C4D1EF7'),
  ],
};

/** Device index, then its states; an empty name is the device's main value. */
const STATES: [number, Record<string, string>][] = [
  [1, { state: '50' }],
  [3, { state: 'motion' }],
  [4, { state: 'smoke' }],
  [5, { '': '23', state: '23', mode: 'boost', hum: '50', temp: '22' }],
  [6, { state: 'ok' }],
  [7, { state: 'ok', illumination: '500' }],
  [8, { '': '23', state: '24', mode: 'auto', hum: '52', temp: '20' }],
  [9, { state: 'open' }],
  [17, { '': '23', state: '24', mode: 'auto', hum: '52', temp: '20' }],
  [20, { hum: '44', temp: '12' }],
  [15, { humidity: '44', temperature: '12' }],
  [21, { state: 'closed' }],
  [23, { state: 'on', power: '40', energy_counter: '2000', current: '5' }],
  [25, { state: 'open' }],
  [27, { state: 'closed' }],
  [28, { state: 'closed' }],
  [29, { state: 'ok' }],
  [30, { switchState: 'on', meterPower: '40', meterEnergyCounter: '2000', meterCurrent: '5' }],
  [35, { state: 'ok', illumination: '500' }],
  [36, { illumination: '500', illumination2: '500' }],
  [37, { state: 'motion', illumination: '500' }],
  [38, { smoke: 'smoke' }],
  [39, { temperature: '25', setpoint: '23' }],
  [40, { state: 'open' }],
];

/**
 * Flattens the table into pairs of key and value. Device 5 gives "5" with "23" for its empty name,
 * then "5:state" with "23", "5:mode" with "boost", "5:hum" with "50" and "5:temp" with "22". A
 * device without an entry in `STATES`, such as 16, yields no pair at all.
 */
export const demoStates: [string, StateValue][] = STATES.flatMap(([index, states]) =>
  Object.entries(states).map(([name, value]): [string, StateValue] => [name ? `${index}:${name}` : `${index}`, value]),
);

/**
 * Wraps plain readings in the shape that each cloud device has below, so all of them count as
 * online.
 */
const online = (states: Record<string, StateValue>) => ({ online: 1, states });

/**
 * Keyed by connection, then by device id, and both have to match the `connection` and `id` of a
 * record in `devices`: the rain station is found at `netatmo.rain`. Unlike `demoStates`, which
 * holds numbers as text, the readings here are real numbers, and only words such as "on" or "O"
 * are strings.
 */
export const cloudDemoStates = {
  hue: { hue: online({ state: 'on', brightness: 25 }) },
  os: { os: online({ state: 'on', brightness: 75 }) },
  netatmo: {
    indoor: online({
      co2: 724,
      humidity: 35,
      measured: 1543570917,
      noise: 45,
      pressure: 1037,
      temperature: 20.8,
      wifi_status: 60,
    }),
    rain: online({
      battery: 82,
      measured: 1543570908,
      rain: 200,
      rain_last_day: 50,
      rain_last_hour: 0,
      rf_status: 45,
    }),
    wind: online({
      battery: 68,
      gust_direction: 'O',
      gust_speed: 3,
      measured: 1543570915,
      rf_status: 48,
      wind_direction: 'O',
      wind_speed: 1,
    }),
  },
};
