/*
 * Checks which help page a vendor and model lead to: "FKC" finds "fkc", "temp" its alias, French
 * falls back to English, and an inherited name such as "constructor" finds nothing.
 */
import { expect, it } from 'vitest';
import { MHelpKeyHandler } from './help';

it.each([
  ['eltako', 'FKC', 'fr', 'devices/eltako/en/fkc'],
  ['homematic', 'temp', 'de', 'devices/homematic/de/temperature'],
  ['homematic', 'button', 'de', undefined],
  ['constructor', 'name', 'de', undefined],
  ['eltako', '', 'de', undefined],
])('%s %s in %s: %s', (vendor, model, language, key) => {
  localStorage.setItem('language', language);
  expect(MHelpKeyHandler.resolveDeviceKey(vendor, model)).toBe(key);
});
