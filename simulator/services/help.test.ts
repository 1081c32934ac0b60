/*
 * Holds the help pages against the app's own index: each device there that has entries, and the
 * task manager in each language, must lead `helpPage` to a text.
 */
import { expect, it } from 'vitest';
import { helptexts } from '../../www/script/texts/helptexts';
import { LANGUAGES } from '../../www/script/texts/languages';
import { helpPage } from './help';

it('has a page for every help button that the app shows', () => {
  // Builds keys such as "devices/somfy/de/blind"; a device with an empty list is left out and
  // needs no page.
  const keys = Object.entries(helptexts.devices).flatMap(([vendor, languages]) =>
    Object.entries(languages).flatMap(([language, devices]) =>
      Object.keys(devices).flatMap((device) =>
        devices[device]!.length ? `devices/${vendor}/${language}/${device}` : [],
      ),
    ),
  );
  const missing = [...keys, ...LANGUAGES.map((language) => `taskmanager/${language}`)].filter((key) => !helpPage(key));
  // With an empty index nothing could be missing, and the next check would pass without having
  // tested a page.
  expect(keys.length).toBeGreaterThan(80);
  expect(missing).toEqual([]);
  // There is no page for "somfy blind", so this also tests the way back to the vendor's page.
  // Index 1 is the first paragraph after the title, and the word looked for is in the German text
  // only.
  expect(helpPage('devices/somfy/de/blind')![1]).toContain('Fernbedienung');
});
