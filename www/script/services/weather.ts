/** The weather at the user's place: the last reading, a new one, the forecast, and the search for places. */
import { CFG } from '../core/config';
import { clockText, groupBy, toTaskmanagerDate } from '../core/format';
import { XC } from '../core/host';
import { type ServiceOperation, send } from '../core/operations';
import { asNumber, asText, asWord, listed, listOf, optional, type Reader, recordOf } from '../core/readers';
import { storage } from '../core/storage';
import { MEvents } from '../ui/events';
import { MUI } from '../ui/mui';
import type { WeatherReading, WeatherSource } from '../ui/weather';

/** A prepared reading, kept for the next start. */
export interface WeatherRecord extends WeatherReading {
  tempMin: string;
  tempMax: string;
  updatedAt: number;
}

const number = optional(asNumber);
/** One moment as the provider reports it. */
const moment = {
  main: recordOf({ temp: asNumber, temp_min: number, temp_max: number, humidity: number }),
  weather: listed(recordOf({ icon: asWord, description: optional(asText) })),
  wind: optional(recordOf({ speed: number, deg: number })),
};
const current = recordOf({
  ...moment,
  name: asWord,
  sys: optional(recordOf({ sunrise: number, sunset: number })),
});
/** `dt` is the entry's time in seconds since 1970. */
const forecast = recordOf({ list: listOf(recordOf({ ...moment, dt: asNumber })) });
export type ForecastEntry = ReturnType<typeof forecast>['list'][number] & { day: string };

const towns = recordOf({
  geonames: listOf(
    recordOf({ name: asWord, countryCode: asText, adminName1: optional(asText), lat: asWord, lng: asWord }),
  ),
});
export type Places = ReturnType<typeof towns> & { totalResultsCount: number };

type Kind = 'weather' | 'forecast';

const NUMBER = String.raw`-?\d+(?:\.\d+)?`;
const COORDINATES = new RegExp(`^(${NUMBER}),(${NUMBER})$`);

/** Latitude and longitude, when a location is given by them. */
export const coordinatesOf = (location: string): string[] | undefined => COORDINATES.exec(location)?.slice(1);

/** The first that fits tells how the provider is asked for a place. */
const WAYS: [pattern: RegExp, query: (location: string, found: RegExpExecArray) => Record<string, string>][] = [
  [/^\d+$/, (id) => ({ id })],
  [/\d+,[a-z]/i, (zip) => ({ zip })],
  [COORDINATES, (_location, [, lat = '', lon = '']) => ({ lat, lon })],
  [/^/, (q) => ({ q })],
];

const KMH = 3.6;
const HOUR = 3_600_000;
const UMLAUTS = { ä: 'ae', ö: 'oe', ü: 'ue' };

export class MWeatherHandler implements WeatherSource {
  readonly _locationKey = 'weatherLocation';
  readonly _cityKey = 'weatherCity';
  readonly _dataKey = 'weatherData';

  getLocation(): string {
    return storage.getItem(this._cityKey) || storage.getItem(this._locationKey) || CFG.defaults.weatherLocation;
  }
  /** Several towns may share a name: the chosen one is asked for by its coordinates. */
  private get spot(): string {
    const location = storage.getItem(this._locationKey) ?? '';
    return coordinatesOf(location) ? location : this.getLocation();
  }
  /** Without a place the location is a pair of coordinates. */
  saveLocation(location: string, place?: string): void {
    storage.setItem(this._locationKey, location);
    if (place) storage.setItem(this._cityKey, place);
    else storage.removeItem(this._cityKey);
    MEvents.trigger(MEvents.WEATHER_UPDATED);
  }

  getWeather(): WeatherRecord {
    return storage.getJson<WeatherRecord>(this._dataKey) ?? withoutData();
  }
  /** A clock that was set back makes it old as well. */
  isOld(): boolean {
    const { updatedAt = 0 } = storage.getJson<WeatherRecord>(this._dataKey) ?? {};
    return Math.abs(Date.now() - updatedAt) > HOUR;
  }
  /** When the user has chosen another place meanwhile, the weather there is what is wanted. */
  update(done: (record: WeatherRecord | null) => void): void {
    const { spot } = this;
    this.testLocation(spot, (record) => {
      if (spot !== this.spot) return this.update(done);
      // The weather station there may be called otherwise.
      const town = storage.getItem(this._cityKey)?.replace(/,[^,]*$/, '');
      if (record) storage.setJson(this._dataKey, Object.assign(record, town && { city: town }));
      done(record);
    });
  }
  /** A reading means that the provider knows the place. It isn't kept: the user may not choose the place after all. */
  testLocation(location: string, done: (record: WeatherRecord | null) => void): void {
    void ask(requestFor('weather', location), (told) => prepare(current(told))).then(done);
  }

  /** The entries of each day by the phone's calendar, the days in their order. */
  getForecast(done: (days: Record<string, ForecastEntry[]> | null) => void): void {
    void ask(requestFor('forecast', this.spot), (told) => byDay(forecast(told).list)).then(done);
  }

  /** Populated places in Europe with exactly this name. */
  _callGeoNamesApi(name: string, country: string, done: (places: Places | null) => void): void {
    const { geonames: username } = CFG.users;
    if (!username) XC.debugf('MWeatherViewHandler: no api-key defined', 'warn');
    const name_equals = Object.entries(UMLAUTS).reduce((text, [letter, plain]) => text.replace(letter, plain), name);
    const query = { name_equals, country, username, featureClass: 'P', continentCode: 'EU', type: 'json' };
    const read: Reader<Places> = (told) => {
      const { geonames } = towns(told);
      return { geonames, totalResultsCount: geonames.length };
    };
    void ask({ path: CFG.links.geonames, query }, read).then(done);
  }
}

/** Null when there is no answer, or one that can't be read. */
const ask = <T>(operation: ServiceOperation, read: Reader<T>): Promise<T | null> =>
  send('', { ...operation, reply: 'json' })
    .then(read)
    .catch(() => null);

function requestFor(kind: Kind, location: string): ServiceOperation {
  const { openWeatherMap: APPID } = CFG.keys;
  if (!APPID) XC.debugf('MWeatherViewHandler: no api-key defined', 'warn');
  const place = WAYS.map(([pattern, query]) => {
    const found = pattern.exec(location);
    return found && query(location, found);
  }).find(Boolean);
  const query = { ...place, APPID, mode: 'json', units: 'metric', lang: MUI.text('lang') };
  return { path: CFG.links.weatherMap + kind, query };
}

function byDay(list: Omit<ForecastEntry, 'day'>[]): Record<string, ForecastEntry[]> {
  return groupBy(
    list.map((entry) => ({ ...entry, day: toTaskmanagerDate(new Date(entry.dt * 1000)) })),
    ({ day }) => day,
  );
}

function prepare({ name, main, weather, wind, sys }: ReturnType<typeof current>): WeatherRecord {
  // Just below zero is no "-0.0".
  const degrees = (value?: number): string =>
    `${value === undefined ? '-' : (Math.round(value * 10) / 10 || 0).toFixed(1)} °C`;
  return {
    city: name,
    temp: degrees(main.temp),
    tempMin: degrees(main.temp_min),
    tempMax: degrees(main.temp_max),
    icon: weather[0]?.icon ?? '',
    desc: weather[0]?.description ?? '',
    sunrise: clock(sys?.sunrise),
    sunset: clock(sys?.sunset),
    humidity: `${main.humidity ?? '-'} %`,
    windSpeed: `${wind?.speed === undefined ? '-' : Math.round(wind.speed * KMH)} km/h`,
    ...(wind?.deg !== undefined && { windDirection: direction(wind.deg) }),
    updatedAt: Date.now(),
  };
}

/** To the nearest eighth of the compass; halfway counts as the next one. */
const direction = (degrees: number): number => (Math.floor(degrees / 45 + 0.5) * 45) % 360;

const clock = (seconds?: number): string | null =>
  seconds ? `${clockText(new Date(seconds * 1000))} ${MUI.text('oclock')}` : null;

const withoutData = (): WeatherRecord => ({
  city: MUI.text('no_weather_data'),
  temp: '- °C',
  tempMin: '- °C',
  tempMax: '- °C',
  icon: '01d',
  desc: 'Klarer Himmel',
  sunrise: '- Uhr',
  sunset: '- Uhr',
  humidity: '- %',
  windSpeed: '- km/h',
  updatedAt: Date.now(),
});
