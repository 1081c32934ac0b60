/** Homematic IP devices behind their cloud: its names of states, and those that the app knows from the gateways. */
import { own } from '../../core/own';
import type { StateMap, StateValue } from '../../core/records';

/**
 * Inclusive: 30 counts as low, 31 doesn't.
 */
const LOW_BATTERY = 30;

/**
 * Shared by two kinds of device, so a change here affects both.
 */
const WINDOW = { contact: 'state', window: 'state' };
const BLIND = { position: 'blindLevel' };

/** By the device's kind. */
const NAMES: Record<string, Record<string, string>> = {
  ip_contact: WINDOW,
  window: WINDOW,
  ip_powerswitch: { state: 'switchState', power: 'meterPower', consumption: 'meterEnergyCounter' },
  ip_dimmer: { state: 'dimmerState', brightness: 'dimmerLevel' },
  ip_water: { state: 'water' },
  ip_smoke: { smoke: 'state' },
  ip_blind: BLIND,
  ip_jalousie: BLIND,
  ip_lux: { illumination: 'avgIllu', current_illumination: 'illu', highest_illumination: 'maxIllu' },
  ip_motion: { motion: 'state' },
  ip_presence: { presence: 'state' },
  ip_heater: { temperature: 'temp', valve_actual_temperature: 'temp', humidity: 'hum' },
  ip_weather: {
    temperature: 'weatherActualTemp',
    humidity: 'weatherHum',
    illumination: 'weatherIllu',
    sunshine_today: 'weatherSunD',
    wind_speed: 'weatherWindS',
    rain: 'weatherRain',
    rain_today: 'weatherRainC',
    wind_direction: 'weatherWindD',
  },
};

/** What the cloud tells as yes or no: the words for both. */
const WORDS: Record<string, [name: string, yes: string, no: string]> = {
  ip_smoke: ['smoke', 'smoke', 'ok'],
  ip_motion: ['motion', 'motion', 'off'],
  ip_presence: ['presence', 'motion', 'off'],
};

/**
 * Two names may become one, as both temperatures of a heater become "temp"; the later entry then
 * wins, so the order of the cloud's answer matters. Without a kind, names other than "battery"
 * stay as they are.
 */
export function homematicStates(kind: string | undefined, states: StateMap): StateMap {
  const renamed = Object.entries(states).map(([name, value]) => rename(String(kind), name, value));
  return Object.fromEntries(renamed);
}

/**
 * The battery is handled before the kind is looked at, and a value that isn't a number, such as
 * "low", passes unchanged.
 */
function rename(kind: string, name: string, value: StateValue): [string, StateValue] {
  if (name === 'battery') return ['lowbat', typeof value === 'number' ? value <= LOW_BATTERY : value];
  const [told, yes, no] = own(WORDS, kind) ?? [];
  // For ip_smoke, smoke: false becomes state: "ok". Values that aren't yes or no keep their form
  // and only the name changes.
  const word = name === told && typeof value === 'boolean' ? (value ? yes : no) : undefined;
  return [own(own(NAMES, kind) ?? {}, name) ?? name, word ?? value];
}
