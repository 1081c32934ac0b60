/** The weather service: mild weather that changes with the hour. */
import type { Home } from '../home';
import { json, routes, type WebRequest } from '../web';
import { PLACES, sameText } from './places';

const HOUR = 3_600_000;
const LANGUAGES = ['en', 'de', 'fr', 'it', 'es', 'ro'];
const SKIES: [icon: string, ...names: string[]][] = [
  ['01', 'clear sky', 'klarer Himmel', 'ciel dégagé', 'cielo sereno', 'cielo claro', 'cer senin'],
  ['02', 'few clouds', 'ein paar Wolken', 'peu nuageux', 'poche nuvole', 'algo de nubes', 'câțiva nori'],
  ['04', 'broken clouds', 'überwiegend bewölkt', 'nuageux', 'nubi sparse', 'nubes', 'cer fragmentat'],
  ['10', 'light rain', 'leichter Regen', 'légère pluie', 'pioggia leggera', 'lluvia ligera', 'ploaie ușoară'],
];

function weatherAt(time: Date, language: string | null): Record<string, unknown> {
  const hour = time.getUTCHours();
  const temp = 14 + 6 * Math.sin(((hour - 9) / 24) * 2 * Math.PI);
  const [icon, ...names] = SKIES[(time.getUTCDate() + Math.floor(hour / 6)) % SKIES.length]!;
  const description = names[LANGUAGES.indexOf(language ?? '')] ?? names[0]!;
  const isDay = hour >= 5 && hour < 19;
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

/** The place that is asked for by name, coordinates, postal code or number. */
function placeOf({ query }: WebRequest): { name: string; country: string } | null {
  const asked = query.get('q');
  if (asked === null) {
    const known = ['lat', 'zip', 'id'].some((name) => query.has(name));
    const place = PLACES.find(
      ({ lat, lng }) =>
        Math.hypot(Number(lat) - Number(query.get('lat')), Number(lng) - Number(query.get('lon'))) < 0.5,
    );
    return known ? { name: place?.name ?? 'Neustadt', country: place?.countryCode ?? 'DE' } : null;
  }
  const [name = '', country = ''] = asked.split(',').map((part) => part.trim());
  const place = PLACES.find((town) => sameText(town.name, name) && (!country || sameText(town.countryCode, country)));
  return place ? { name: place.name, country: place.countryCode } : null;
}

export function addWeather(home: Home): void {
  const unknown = () => json({ cod: '404', message: 'city not found' }, 404);
  home.addHost(
    'weather.sim',
    routes({
      'GET /data/2.5/weather': (request) => {
        const place = placeOf(request);
        if (!place) return unknown();
        const midnight = Math.floor(Date.now() / (24 * HOUR)) * 24 * 3600;
        const sun = { country: place.country, sunrise: midnight + 5 * 3600, sunset: midnight + 19 * 3600 };
        return json({ ...weatherAt(new Date(), request.query.get('lang')), name: place.name, sys: sun, cod: 200 });
      },
      'GET /data/2.5/forecast': (request) => {
        const place = placeOf(request);
        if (!place) return unknown();
        const start = Math.ceil(Date.now() / (3 * HOUR)) * 3 * HOUR;
        const list = Array.from({ length: 40 }, (_, step) => {
          const time = new Date(start + step * 3 * HOUR);
          return {
            ...weatherAt(time, request.query.get('lang')),
            dt_txt: time.toISOString().slice(0, 19).replace('T', ' '),
          };
        });
        return json({ cod: '200', cnt: list.length, list, city: place });
      },
    }),
  );
}
