/** The weather service: mild weather that changes with the hour. */
import { LANGUAGES, type Language } from '../../www/script/texts/languages';
import { sunAt } from '../gateway/sun';
import type { Home } from '../home';
import { json, routes, type WebRequest } from '../web';
import { PLACES, type Place, sameText } from './places';

const HOUR = 3_600_000;
const seconds = (time: Date): number => Math.floor(time.getTime() / 1000);
/**
 * After the icon come the names in the order of LANGUAGES, because weatherAt picks them by the
 * position of the language there. A new language needs a name in the same position of each row.
 */
const SKIES: [icon: string, ...names: string[]][] = [
  ['01', 'clear sky', 'klarer Himmel', 'ciel dégagé', 'cielo sereno', 'cielo claro', 'cer senin'],
  ['02', 'few clouds', 'ein paar Wolken', 'peu nuageux', 'poche nuvole', 'algo de nubes', 'câțiva nori'],
  ['04', 'broken clouds', 'überwiegend bewölkt', 'nuageux', 'nubi sparse', 'nubes', 'cer fragmentat'],
  ['10', 'light rain', 'leichter Regen', 'légère pluie', 'pioggia leggera', 'lluvia ligera', 'ploaie ușoară'],
];

function weatherAt(time: Date, language: string | null, { lat, lng }: Town): Record<string, unknown> {
  const hour = time.getUTCHours();
  // A sine wave over the day in UTC: 8 degrees at 3:00, 14 at 9:00 and 21:00, and 20 at 15:00.
  const temp = 14 + 6 * Math.sin(((hour - 9) / 24) * 2 * Math.PI);
  // The sky changes every six hours. On the 10th at 13:00 UTC it is (10 + 2) % 4 = 0, the clear
  // sky.
  const [icon, ...names] = SKIES[(time.getUTCDate() + Math.floor(hour / 6)) % SKIES.length]!;
  // A language that is missing or unknown has the position -1, where there is no name, so the
  // English one is taken.
  const description = names[LANGUAGES.indexOf(language as Language)] ?? names[0]!;
  const { sunrise, sunset } = sunAt(time, Number(lat), Number(lng));
  const isDay = sunrise <= time && time < sunset;
  const degrees = (value: number): number => Number(value.toFixed(2));
  return {
    dt: Math.floor(time.getTime() / 1000),
    main: {
      temp: degrees(temp),
      temp_min: degrees(temp - 2),
      temp_max: degrees(temp + 2),
      humidity: 62,
      pressure: 1016,
    },
    weather: [{ id: 800, main: description, description, icon: `${icon}${isDay ? 'd' : 'n'}` }],
    wind: { speed: 3.4, deg: (hour * 15) % 360 },
  };
}

type Town = Pick<Place, 'name' | 'countryCode' | 'lat' | 'lng'>;
const [HOME] = PLACES;

/** The place that is asked for by name, coordinates, postal code or number. */
function placeOf({ query }: WebRequest): Town | undefined {
  const asked = query.get('q');
  if (asked === null) {
    // A postal code or number is only checked for being there, never looked up. With none of the
    // three the place stays unknown.
    const known = ['lat', 'zip', 'id'].some((name) => query.has(name));
    const { lat: latitude, lon: longitude } = Object.fromEntries(query);
    // The first town within about half a degree: 50.0 and 8.5 are 0.21 away from Frankfurt. If a
    // coordinate is missing, the distance is NaN, which is never below 0.5, so no town fits.
    const place = PLACES.find(
      ({ lat, lng }) => Math.hypot(Number(lat) - Number(latitude), Number(lng) - Number(longitude)) < 0.5,
    );
    const at = latitude && longitude ? { lat: latitude, lng: longitude } : {};
    // Where no town fits, the answer is still a place: it has the country of HOME, and its
    // coordinates unless others were asked for.
    return known ? (place ?? { ...HOME!, name: 'Neustadt', ...at }) : undefined;
  }
  // "Neustadt, DE" is a name and a country; further parts are ignored.
  const [name = '', country = ''] = asked.split(',').map((part) => part.trim());
  return PLACES.find((town) => sameText(town.name, name) && (!country || sameText(town.countryCode, country)));
}

export function addWeather(home: Home): void {
  const unknown = () => json({ cod: '404', message: 'city not found' }, 404);
  home.addHost(
    'weather.sim',
    routes({
      'GET /data/2.5/weather': (request) => {
        const place = placeOf(request);
        if (!place) return unknown();
        const now = new Date();
        const { sunrise, sunset } = sunAt(now, Number(place.lat), Number(place.lng));
        const sys = { country: place.countryCode, sunrise: seconds(sunrise), sunset: seconds(sunset) };
        return json({ ...weatherAt(now, request.query.get('lang'), place), name: place.name, sys, cod: 200 });
      },
      'GET /data/2.5/forecast': (request) => {
        const place = placeOf(request);
        if (!place) return unknown();
        // The next full three hours in UTC: at 10:20 the list starts with 12:00. A time right on
        // such an hour stays.
        const start = Math.ceil(Date.now() / (3 * HOUR)) * 3 * HOUR;
        // Forty steps of three hours make five days.
        const list = Array.from({ length: 40 }, (_, step) => {
          const time = new Date(start + step * 3 * HOUR);
          return {
            ...weatherAt(time, request.query.get('lang'), place),
            dt_txt: time.toISOString().slice(0, 19).replace('T', ' '),
          };
        });
        return json({ cod: '200', cnt: list.length, list, city: { name: place.name, country: place.countryCode } });
      },
    }),
  );
}
