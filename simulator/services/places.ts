/** The place search, with some towns. */
import type { Home } from '../home';
import { json, routes } from '../web';

/**
 * The coordinates are text, as the search sends them; the weather service turns them into numbers
 * before it reckons with them.
 */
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

/**
 * The order counts for the weather service: its home is the first row, and of several towns that
 * fit it takes the first, so "Neustadt" is the one in Hesse there. The search below gives both.
 * Coordinates are in degrees, with south and west negative.
 */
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
  town('Hamburg', 'DE', 'Hamburg', '53.55', '9.99'),
  town('Köln', 'DE', 'North Rhine-Westphalia', '50.93', '6.95'),
  town('Stuttgart', 'DE', 'Baden-Württemberg', '48.78', '9.18'),
  town('Leipzig', 'DE', 'Saxony', '51.34', '12.37'),
  town('Zürich', 'CH', 'Zurich', '47.37', '8.55'),
  town('London', 'GB', 'England', '51.51', '-0.13'),
  town('Manchester', 'GB', 'England', '53.48', '-2.24'),
  town('Edinburgh', 'GB', 'Scotland', '55.95', '-3.20'),
  town('Dublin', 'IE', 'Leinster', '53.33', '-6.25'),
  town('Amsterdam', 'NL', 'North Holland', '52.37', '4.89'),
  town('Brussels', 'BE', 'Brussels Capital', '50.85', '4.35'),
  town('Lyon', 'FR', 'Auvergne-Rhône-Alpes', '45.75', '4.85'),
  town('Marseille', 'FR', "Provence-Alpes-Côte d'Azur", '43.30', '5.38'),
  town('Milan', 'IT', 'Lombardy', '45.46', '9.19'),
  town('Barcelona', 'ES', 'Catalonia', '41.39', '2.16'),
  town('Lisbon', 'PT', 'Lisbon', '38.72', '-9.13'),
  town('Copenhagen', 'DK', 'Capital Region', '55.68', '12.57'),
  town('Stockholm', 'SE', 'Stockholm', '59.33', '18.07'),
  town('Warsaw', 'PL', 'Mazovia', '52.23', '21.01'),
  town('Prague', 'CZ', 'Prague', '50.09', '14.42'),
  town('Bucharest', 'RO', 'Bucharest', '44.43', '26.11'),
  town('New York', 'US', 'New York', '40.71', '-74.01'),
  town('Sydney', 'AU', 'New South Wales', '-33.87', '151.21'),
];

const UMLAUTS: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' };
/**
 * Small letters come first, as the table has no capitals: "Österreich" becomes "oesterreich". The
 * pattern must list just the keys of UMLAUTS, since a letter without an entry would be replaced by
 * "undefined".
 */
const spelledOut = (text: string): string => text.toLowerCase().replace(/[äöüß]/g, (letter) => UMLAUTS[letter]!);

/** "München" is also found as "Muenchen" and "munchen". */
export const sameText = (one: string, other: string): boolean =>
  one.localeCompare(other, undefined, { sensitivity: 'base' }) === 0 || spelledOut(one) === spelledOut(other);

export function addPlaces(home: Home): void {
  home.addHost(
    'places.sim',
    routes({
      'GET /search': ({ query }) => {
        // Without a name nothing is found, as no town has an empty one. Without a country each
        // town is compared with its own, so all countries pass; a country that is given but empty
        // fits none. "neustadt" finds two towns, with or without "DE".
        const geonames = PLACES.filter(
          ({ name, countryCode }) =>
            sameText(name, query.get('name_equals') ?? '') &&
            sameText(countryCode, query.get('country') ?? countryCode),
        );
        // A search without a hit is a normal answer too, with the count 0 and an empty list.
        return json({ totalResultsCount: geonames.length, geonames });
      },
    }),
  );
}
