/**
 * The simulated Homematic devices: those of Homematic IP at the main gateway, a classic one in the workshop. Whoever
 * types the name of a kind into the key of a new one ("ip_shading 1") holds such a device.
 */

import { HM } from '../../www/modules/gateway/systems/homematic';
import { own } from '../../www/script/core/own';
import type { StateMap } from '../../www/script/core/records';
import type { DeviceData, SimulatedDevice } from '../gateway/device';
import { type Family, mapOfDevice, type Run, type Sample } from '../gateway/family';
import type { SimulatedGateway, Values } from '../gateway/gateway';
import { randomHex } from '../gateway/random';
import { type Command, following, type Reaction } from '../gateway/reactions';
import { fail } from '../gateway/refusal';
import type { Home } from '../home';
import type { RoomKey } from '../household';
import { remembered } from '../memory';

const ipAddress = (model: string, number: number): string => `HmIP-${model}.HmIP-RF.000A58A99F${number}000`;

function ip(name: string, room: RoomKey, data: string, address: string, states?: StateMap, _target?: string): Sample {
  return { name, room, info: { sys: 'hm', _ver: 'k2+', data, address, ...(_target && { _target }) }, states };
}

// Teaching in

/**
 * What the user may hold, by the kinds from which the app lets him choose: of the classic devices, or of Homematic IP.
 * Gateways know classic sirens, bells and push-buttons as switches; the app shows them as what the user has chosen.
 */
const KINDS: Record<string, readonly [classic: string, ip: string]> = {
  switch: ['switch', 'ip_bsl'],
  light: ['dimmer', 'ip_dimmer'],
  shading: ['blind', 'ip_blind'],
  window: ['contact', 'ip_window'],
  door: ['contact', 'ip_contact'],
  heater: ['wallthermostat', 'ip_wallthermo'],
  temp: ['weather', 'ip_weather3'],
  smoke: ['smoke', 'ip_smoke'],
  water: ['water', 'ip_water'],
  rain: ['rain', 'ip_rain'],
  motion: ['motion', 'ip_motion'],
  co2: ['co2', 'ip_co2'],
  weatherstation: ['weatherstation', 'ip_weather4'],
  brightness: ['lux', 'ip_lux'],
  siren: ['switch', 'ip_siren'],
  bell: ['switch', 'ip_bsl'],
  garage: ['switch', 'ip_tormatic'],
  meter: ['powerswitch', 'ip_powerswitch'],
  button: ['switch', 'ip_button4'],
  sensor: ['tilt', 'ip_multi_input_bat'],
};
/** The app doesn't tell gateways what it has been asked to teach in: they hear it from the device that the user takes. */
const hand = (gateway: SimulatedGateway) => remembered(gateway, 'homematic in hand', () => ({ kind: 'switch' }));
export function takeInHand(home: Home, kind: unknown): void {
  if (own(KINDS, kind)) for (const gateway of home.others()) hand(gateway).kind = String(kind);
}
const CHANNELS: Record<string, number> = { ip_floor_heater: 3, ip_floor_pump_heater: 3 };
/** The classic socket is a double one. */
const channelsOf = (data: string, held: string): number =>
  data === 'switch' && held === 'switch' ? 2 : (CHANNELS[data] ?? 1);

/** Stickers name the device by a number in their SGTIN: "EQ01SG3014F711A000" and two digits of it. */
const SGTIN = '3014F711A000';
const IP_KINDS = Object.keys(HM.DM.MAP).filter((name) => /^ip_\w+$/.test(name));

export function labelOf(kind: string, serial: number): string {
  const number = String(IP_KINDS.indexOf(kind)).padStart(2, '0');
  const key = serialOf(`${kind} ${serial}`).padStart(32, '5A69788796A5B4C3D2E1F00F1E2D3C4B');
  return `EQ01SG${SGTIN}${number}${String(serial).padStart(10, '0')}DLK${key}`;
}

/** A key that is on no sticker belongs to whatever the user holds. */
function kindOf(key: string, isIp: boolean, held: string): string {
  const [, number] = new RegExp(`${SGTIN}(\\d\\d)`).exec(key.replaceAll('-', '')) ?? [];
  const [named = number && IP_KINDS[Number(number)]] = (isIp && /\bip_[a-z_]+\d?\b/.exec(key)) || [];
  if (isIp && named) return named;
  return KINDS[held]![isIp ? 1 : 0];
}
/** The same key belongs to the same device. */
function serialOf(key: string): string {
  let sum = 7;
  for (const character of key) sum = (sum * 31 + character.charCodeAt(0)) % 0xffffffffff;
  return sum.toString(16).toUpperCase().padStart(10, '0');
}

function learn(values: Values, gateway: SimulatedGateway): Partial<DeviceData>[] {
  const { qrkey, key = '', sgtin = '' } = values;
  const label = String(qrkey ?? `${key} ${sgtin}`);
  const held = hand(gateway).kind;
  const data = kindOf(label, values.type === 'HmIP', held);
  const isIp = data.startsWith('ip_');
  const snr = isIp ? `000A${serialOf(label)}` : `KEQ${randomHex(7)}`;
  const address = isIp ? `HmIP.HmIP-RF.${snr}` : `HM.BidCos-RF.${snr}`;
  const isNewer = gateway.about.hwv === 'EA';
  const common = { type: 'HM', data, snr, ...((isIp || isNewer) && { isIp: true, _ver: 'k2+' }) };
  const count = channelsOf(data, held);
  const addresses = count > 1 ? Array.from({ length: count }, (_, index) => `${address}:${index + 1}`) : [address];
  return addresses.map((each) => ({ ...common, address: each, ...(!isIp && { typecode: '0011' }) }));
}

// What devices keep

const RUNTIME = { runtime: { up: 23_000, down: 21_500 } };
const MODES: Record<string, Values> = {
  ip_blind: RUNTIME,
  ip_jalousie: { ...RUNTIME, lamella: { runtime: 1800, stepUp: 200, stepDown: 200 } },
  ip_wallthermo: { show_humidity: { value: true } },
  ip_bsl: { button_mode: { value: 'switch' } },
  ip_floor_heater: { floor_heating_mode: { value: 'standard' } },
  ip_multi_input_bat: { input_mode: { value: 'contact' } },
};
/** In seconds, as gateways of the newer generation tell them. */
const PARAMETERS = {
  MASTER: {
    CHANGE_OVER_DELAY: 0.5,
    REFERENCE_RUNNING_TIME_BOTTOM_TOP: 23,
    REFERENCE_RUNNING_TIME_TOP_BOTTOM: 21.5,
    TRANSMIT_TRY_MAX: 6,
  },
};
/** By the device's address. */
const keptAt = (gateway: SimulatedGateway) =>
  remembered<Record<string, Values>>(gateway, 'homematic settings', () => ({}));
const deviceAt = (gateway: SimulatedGateway, adr: unknown): SimulatedDevice =>
  gateway.deviceBy(({ about }) => about.type === 'HM' && about.address === adr);

const getConfiguration: Run = (gateway, { adr }) => {
  const device = deviceAt(gateway, adr);
  const usual = gateway.about.hwv === 'EA' ? PARAMETERS : (MODES[device.about.data ?? ''] ?? {});
  return keptAt(gateway)[device.about.address] ?? usual;
};
const setConfiguration: Run = (gateway, { adr, data }) => {
  const device = deviceAt(gateway, adr);
  const known = getConfiguration(gateway, { adr }) as Values;
  // What isn't written stays as it was.
  const changed = Object.entries(data as Values).map(([name, value]) => [
    name,
    typeof value === 'object' ? { ...Object(known[name]), ...value } : { value },
  ]);
  keptAt(gateway)[device.about.address] = { ...known, ...Object.fromEntries(changed) };
  return {};
};

// Direct links

/** "one other" by address, in either order. */
const linksOf = (gateway: SimulatedGateway) => remembered(gateway, 'homematic links', () => new Set<string>());
interface Link {
  device: { adr: string };
  link: { adr: string };
}
const pair = (values: Values): string => {
  const { device, link } = values as unknown as Link;
  return [device.adr, link.adr].sort().join(' ');
};
const getLinks: Run = (gateway, values) => {
  const { adr } = (values as unknown as Link).device;
  const linked = [...linksOf(gateway)].map((each) => each.split(' ')).filter((each) => each.includes(adr));
  return { link: linked.map(([one, other]) => ({ adr: one === adr ? other : one })) };
};

// What no table can say

/** Milliseconds for which a shade looks for its ends. */
const CALIBRATION = 8000;
const UNABLE = '01000B';

function calibrated({ value }: Command, states: StateMap, { data }: DeviceData): StateMap {
  if (value === 'calibrationStop') return { calibration: false };
  if (value !== 'calibrationStart') return {};
  if (data === 'ip_jalousie') fail(UNABLE, 'not supported');
  const timer = setTimeout(() => Object.assign(states, { calibration: false }), CALIBRATION);
  timer.unref?.();
  return { calibration: true };
}
const sounding = ({ value, ext }: Command): StateMap =>
  value === 'triggerAlarm' ? { state: /alarmDur=0\b/.test(String(ext)) ? 'off' : 'on' } : {};

function reaction(device: DeviceData): Reaction | undefined {
  if (device.data === 'ip_siren') return sounding;
  if (!device.data?.startsWith('ip_')) return undefined;
  const usual = following(mapOfDevice(device));
  return (command, states) =>
    command.value.startsWith('calibration') ? calibrated(command, states, device) : usual(command, states);
}

export default {
  type: ['HM', 'HM_X', 'HmIP'],
  devices: [
    ip('Thermostat', 'living', 'ip_wallthermo', ipAddress('WTH-2', 0), {
      state: 21,
      temp: 20.5,
      hum: 48,
      mode: 'manu',
    }),
    ip('Kitchen window', 'kitchen', 'ip_contact', ipAddress('SWDO', 1), {}, 'window'),
    ip('Coffee machine', 'kitchen', 'ip_powerswitch', ipAddress('PSM', 2), {
      switchState: 'on',
      meterPower: 3,
      meterCurrent: 14,
      meterEnergyCounter: 15200,
    }),
    ip('Smoke detector', 'kitchen', 'ip_smoke', ipAddress('SWSD', 3)),
    ip('Bedroom blind', 'bedroom', 'ip_blind', ipAddress('BROLL', 4), { blindLevel: 100 }),
    ip('Radiator', 'bedroom', 'ip_heater', ipAddress('eTRV-2', 5), { state: 18, temp: 18.5, mode: 'manu' }),
    ip('Motion sensor', 'garden', 'ip_motion', ipAddress('SMO', 6), { illumination: 420 }, 'motion'),
    {
      name: 'Workbench',
      room: 'garden',
      at: 'workshop',
      info: { sys: 'hm', _ver: 'k2+', data: 'switch', address: 'HM-LC-Sw1.BidCos-RF.KEQ0012345' },
    },
    ip('Garden weather', 'garden', 'ip_weather2', ipAddress('SWO-PL', 7), {
      weatherActualTemp: 14.2,
      weatherHum: 62,
      weatherIllu: 18400,
      weatherSunD: 95,
      sun_duration_yesterday: 312,
      weatherWindS: 9.4,
      weatherRainC: 1.2,
      rainfall_yesterday: 0,
    }),
    ip('Office venetian', 'office', 'ip_jalousie', ipAddress('BBL', 8), { blindLevel: 30, lamellaLevel: 50 }),
    ip('Front door', 'living', 'ip_contact', ipAddress('SWDO', 9), {}, 'door'),
    ip('Siren', 'living', 'ip_siren', ipAddress('ASIR', 10)),
    ip('Key ring', 'living', 'ip_button4', ipAddress('KRC4', 11)),
  ],
  learn,
  reaction,
  drives: ['blindLevel', 'blindState'],
  functions: {
    gethmconfig: getConfiguration,
    sethmconfig: setConfiguration,
    getlinks: getLinks,
    addlink: (gateway, values) => {
      linksOf(gateway).add(pair(values));
      return {};
    },
    dellink: (gateway, values) => {
      linksOf(gateway).delete(pair(values));
      return {};
    },
  },
  goesWith: (channel, { address }) => channel.address.split(':')[0] === address.split(':')[0],
  listedAddress: (adr) => (adr.length === 16 ? `${adr.slice(8, 14)}00${adr.slice(0, 8)}` : adr),
} satisfies Family;
