/** Towns as the place search finds them: those of the same name are told apart by their states. */
import { own } from '../../core/own';
import type { Places } from '../../services/weather';
import { el } from '../../ui/dom';
import { outsideLink } from '../links';

export type Town = Places['geonames'][number];

/** German states as the place search names them. */
const STATES: Record<string, string> = {
  bremen: 'HB',
  hamburg: 'HH',
  berlin: 'BE',
  saarland: 'SL',
  'schleswig holstein': 'SH',
  thuringa: 'TH',
  saxony: 'SN',
  'rhineland palatine': 'RP',
  'saxony-anhalt': 'ST',
  hesse: 'HE',
  'mecklenburg western pomerania': 'MV',
  brandenburg: 'BB',
  'north rhine-westphalia': 'NW',
  'baden-württemberg': 'BW',
  'lower saxony': 'NI',
  bavaria: 'BY',
};

export function describeTown({ name, countryCode, adminName1, lat, lng }: Town): string {
  const state = String(adminName1).toLowerCase();
  return `${name}, ${countryCode}, ${own(STATES, state) || 'DE'} (${lat}, ${lng})`;
}

/** The search wants to be named where it is used. */
export const sourceOfTowns = (): HTMLElement =>
  el('small', { class: 'hint' }, 'powered by ', outsideLink('GeoNames', 'https://www.geonames.org/'));
