/** The place search, with a few towns. */
import type { Home } from '../home';
import { json, routes } from '../web';

export interface Place {
  name: string;
  countryCode: string;
  adminName1: string;
  lat: string;
  lng: string;
}

const town = (name: string, countryCode: string, adminName1: string, lat: string, lng: string): Place => ({
  name,
  countryCode,
  adminName1,
  lat,
  lng,
});

export const PLACES: Place[] = [
  town('Frankfurt am Main', 'DE', 'Hesse', '50.11', '8.68'),
  town('Neustadt', 'DE', 'Hesse', '50.85', '9.11'),
  town('Neustadt', 'DE', 'Bavaria', '49.58', '10.61'),
  town('München', 'DE', 'Bavaria', '48.14', '11.58'),
  town('Berlin', 'DE', 'Berlin', '52.52', '13.41'),
  town('Vienna', 'AT', 'Vienna', '48.21', '16.37'),
  town('Paris', 'FR', 'Île-de-France', '48.85', '2.35'),
  town('Rome', 'IT', 'Latium', '41.89', '12.51'),
  town('Madrid', 'ES', 'Madrid', '40.42', '-3.70'),
];

const UMLAUTS: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' };
const spelledOut = (text: string): string => text.toLowerCase().replace(/[äöüß]/g, (letter) => UMLAUTS[letter]!);

/** "München" is also found as "Muenchen" and "munchen". */
export const sameText = (one: string, other: string): boolean =>
  one.localeCompare(other, undefined, { sensitivity: 'base' }) === 0 || spelledOut(one) === spelledOut(other);

export function addPlaces(home: Home): void {
  home.addHost(
    'places.sim',
    routes({
      'GET /search': ({ query }) => {
        const geonames = PLACES.filter(
          ({ name, countryCode }) =>
            sameText(name, query.get('name_equals') ?? '') &&
            sameText(countryCode, query.get('country') ?? countryCode),
        );
        return json({ totalResultsCount: geonames.length, geonames });
      },
    }),
  );
}
