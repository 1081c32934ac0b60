/*
 * Sets up the places a language can come from, then checks which one wins, how dates follow it and
 * what a missing text falls back to. These places are real browser state, so they are cleared
 * after each test. Lookups need loadTexts to have finished first. The last cases take their keys
 * from the app's own lists, so a new entry there without an English text fails here.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CFG } from '../core/config';
import { XC } from '../core/host';
import { gatewayDevices } from '../devices/catalogs';
import { RESTORE_STEPS } from '../services/backup/steps';
import { MUI } from '../ui/mui';
import { chosenLanguage, dateLanguage, loadTexts, lookup } from '.';

afterEach(() => {
  localStorage.clear();
  window.XCHost = undefined;
  history.replaceState(null, '', '/');
});

// With "it" stored, "fr" in the address and "de" from the host, "it" wins. "os" is none of the
// app's languages, so there the address decides, or the host if the address names none.
test.each([
  { stored: 'it', address: 'fr', host: 'de', language: 'it' },
  { stored: 'os', address: 'fr', host: 'de', language: 'fr' },
  { address: 'fr', host: 'de', language: 'fr' },
  { stored: 'os', host: 'de', language: 'de' },
  { host: 'pl', language: 'en' },
  { stored: 'toString', host: 'de', language: 'en' },
  { stored: 'ro', language: 'ro' },
  { language: 'en' },
])(
  '$language with $stored chosen, $address in the address and a host in $host',
  ({ stored, address, host, language }) => {
    if (stored) localStorage.setItem('language', stored);
    if (address) history.replaceState(null, '', `/?lang=${address}`);
    if (host) window.XCHost = { getType: () => 'QT', getLanguage: () => host };
    expect(XC.host?.getLanguage?.()).toBe(host);
    expect(chosenLanguage()).toBe(language);
  },
);

// English dates differ by region, so the system decides whether day or month comes first; German
// keeps its own form on an English system.
test.each([
  ['en', 'en-GB', '31/12/2026'],
  ['en', 'en-US', '12/31/2026'],
  ['de', 'en-GB', '31.12.2026'],
])('a date in %s on a system in %s reads %s', (chosen, system, expected) => {
  localStorage.setItem('language', chosen);
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(system);
  expect(new Date(2026, 11, 31).toLocaleDateString(dateLanguage())).toBe(expected);
});

test('a text of the chosen language, else the English one, else what the caller has, else the key', async () => {
  await loadTexts('de');
  expect(lookup('save')).toBe('Speichern');
  expect(lookup('eltako_futh65_from')).toBe('FUTH65D from 10/19');
  expect(lookup('t_search_hmip_actuator', 'Searching')).toBe('Searching');
  expect(lookup('t_search_hmip_actuator')).toBe('t_search_hmip_actuator');
  // The name of a property that plain objects inherit must not pass for a text.
  expect(lookup('toString')).toBe('toString');
  expect(MUI.text('save', 'Keep')).toBe('Speichern');
});

/** These keys are put together while the app runs, where no compiler sees them. */
test.each([
  ['restore_', RESTORE_STEPS.map(({ name }) => name)],
  [
    '',
    [...new Set([...CFG.deviceTypeOrder, ...Object.values(gatewayDevices).flatMap(({ types }) => Object.keys(types))])],
  ],
])('every key that begins with "%s" has a text', async (prefix, names) => {
  await loadTexts('en');
  // An empty list would pass the check below without testing a thing.
  expect(names.length).toBeGreaterThan(10);
  // The blank fallback trims to nothing, so a key whose text is missing or blank shows up by name
  // in the failure.
  expect(names.filter((name) => !lookup(prefix + name, ' ').trim())).toEqual([]);
});
