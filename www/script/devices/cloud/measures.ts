/** What weather stations and monitors of the air measure: names, pictures, and how each value is written. */
import { clockText, pad } from '../../core/format';
import { own } from '../../core/own';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';

/**
 * Stands in for a value that isn't known.
 */
export const UNTOLD = '...';

/** Clockwise from the north, in German letters. */
export const COMPASS = ['N', 'NO', 'O', 'SO', 'S', 'SW', 'W', 'NW'];
/**
 * Only the eight known directions are looked up, for example 'NO' as compass_direction_no. Other
 * values are shown as they came, so no text key is asked for that doesn't exist.
 */
const compass = (letters: StateValue): string =>
  COMPASS.includes(String(letters)) ? MUI.text(`compass_direction_${String(letters).toLowerCase()}`) : String(letters);

/**
 * The cloud counts seconds and Date milliseconds. The parts read from the result are in the time
 * zone of the user's device.
 */
const dateOf = (seconds: StateValue): Date => new Date(Number(seconds) * 1000);
/**
 * getMonth counts from 0, hence the 1: the fifth of March 2024 becomes 05.03.2024.
 */
export const dayText = (date: Date): string =>
  [pad(date.getDate()), pad(date.getMonth() + 1), date.getFullYear()].join('.');

function timeOf(seconds: StateValue): string {
  const date = dateOf(seconds);
  return `${clockText(date)}:${pad(date.getSeconds())}`;
}

interface StationMeasure {
  picture: string;
  /** In place of the one that the device names. */
  unit?: string;
  /**
   * Where this is given, it writes the whole text, and neither `unit` nor the device's own unit is
   * added.
   */
  write?(value: StateValue): string;
}
const GENERAL = 'icons/undefined.png';
const WIND = 'dashboard/weather/wind.png';
const DIRECTION: StationMeasure = { picture: 'icons/wind/wind_stateless.png', write: compass };
const SIGNAL: StationMeasure = { picture: 'gateway_einrichten/wifi.png', unit: 'dBm' };

/** By state; the states' own names are the keys of their texts. */
const STATION: Record<string, StationMeasure> = {
  temperature: { picture: 'icons/temp/ok.png' },
  humidity: { picture: 'icons/hum/humidity_small.png' },
  co2: { picture: 'icons/co2/middle.png' },
  noise: { picture: 'icons/db.png' },
  pressure: { picture: 'icons/pressure.png' },
  rain: { picture: 'icons/rain_today.png', unit: 'mm' },
  rain_last_day: { picture: 'icons/rain_yesterday.png', unit: 'mm/day' },
  rain_last_hour: { picture: 'icons/rain_yesterday.png', unit: 'mm/hour' },
  battery: { picture: 'icons/battery.png' },
  wind_speed: { picture: WIND },
  wind_direction: DIRECTION,
  gust_speed: { picture: WIND },
  gust_direction: DIRECTION,
  wifi_status: SIGNAL,
  rf_status: SIGNAL,
  measured: { picture: 'taskmanager/task_off.png', write: timeOf },
};
/**
 * Never comes back empty: a state that the table doesn't know gets the general picture and is
 * written with the unit that the device tells.
 */
export const stationMeasure = (state: string): StationMeasure => own(STATION, state) || { picture: GENERAL };

export function stationText({ states }: DeviceInfo, state: string, value: StateValue): string {
  // Has to come before `write`, which would make an invalid date of a missing time.
  if (!isKnown(value)) return UNTOLD;
  const { write, unit } = stationMeasure(state);
  // Object() makes an empty object of undefined or null, so a device without states, or without
  // this one, yields no unit instead of an error.
  const told = Object(Object(states)[state]).unit;
  // The table's unit goes before the device's, so rain is in mm whatever the device says. trim()
  // removes the blank that remains when there is no unit.
  return write ? write(value) : `${value} ${MUI.text(unit ?? String(told ?? ''))}`.trim();
}

/**
 * Unlike a StationMeasure it always has a `write`, which also gets the device's info because the
 * unit of the temperature stands there.
 */
interface AirMeasure {
  state: string;
  name: TextKey;
  picture: string;
  write(value: StateValue, info: DeviceInfo): string;
}
/**
 * A picture with a slash is a full path; a bare name such as 'co2' becomes icons/uhoo/co2.png.
 */
const air = (state: string, name: TextKey, picture: string, unit: string): AirMeasure => ({
  state,
  name,
  picture: picture.includes('/') ? picture : `icons/uhoo/${picture}.png`,
  // Expects a known value: UNTOLD is put in by stationText, not here.
  write: (value) => `${value} ${unit}`,
});

function momentOf(seconds: StateValue): string {
  const date = dateOf(seconds);
  return `${clockText(date)} ${MUI.text('oclock')} - ${dayText(date)}`;
}

/**
 * In the entries that spread `air`, the own `write` must come after the spread, or the plain one
 * would replace it.
 */
export const AIR: readonly AirMeasure[] = [
  {
    ...air('temperature', 'temp', 'icons/temp/ok.png', ''),
    // Only a missing unit falls back to °C; the number itself isn't converted.
    write: (value, { temperature_unit: unit }) => `${value} ${unit ?? '°C'}`,
  },
  air('humidity', 'humidity', 'humidity', '%'),
  air('co2', 'carbondioxide', 'co2', 'ppm'),
  air('co', 'carbonmonoxide', 'co', 'ppm'),
  air('pressure', 'airpressure', 'airpressure', 'hPa'),
  air('voc', 'volatile_organic_compounds', 'voc', 'ppb'),
  air('dust', 'finedust_25', 'pm25', 'µg/m³'),
  air('no2', 'nitrogen_dioxide', 'no2', 'ppb'),
  air('ozone', 'ozone', 'ozone', 'ppb'),
  { ...air('measured', 'measured', 'measured', ''), write: momentOf },
];
