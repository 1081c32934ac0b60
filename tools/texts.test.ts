/** The language tables as a whole: what the code asks for is there, and no language loses a place to fill. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { LANGUAGES } from '../www/script/texts/languages';
import { type Rows, readTables, tableOf } from './texts';

const TABLES = fileURLToPath(new URL('../www/script/texts/tables/', import.meta.url));
const rows = readTables();

const PLACES = /\{\w+\}|%(?:service%|setting%|sunrise%|sunset%|type|reaction|fw|[dsp]\d?)|%|@/g;

test('each key stands in one table', () => {
  const seen = new Map<string, string>();
  const twice: string[] = [];
  for (const file of readdirSync(TABLES)) {
    for (const [, key] of readFileSync(join(TABLES, file), 'utf8').matchAll(/^"((?:[^"\\]|\\.)+)": \[/gm)) {
      if (key && seen.has(key)) twice.push(`${key}: ${seen.get(key)} and ${file}`);
      seen.set(key ?? '', file);
    }
  }
  expect(twice).toEqual([]);
});

/** That a key stands in a table at all is checked by the compiler: see `TextKey`. */
test('every key has an English and a German text', () => {
  /** Versions of a model that the German catalogs don't tell apart, and a caption broken for the tiles of phones. */
  const free = ['eltako_futh65_from', 'eltako_futh65_till', 'factory-reset-phone'];
  const missing = Object.keys(rows).filter(
    (key) => typeof rows[key]![0] !== 'string' || typeof rows[key]![1] !== 'string',
  );
  expect(missing.sort()).toEqual(free);
});

test('every place to fill stands in all languages', () => {
  /** Its German text names no device. */
  const free = ['error_device_not_reachable'];
  const places = (text: string): string => [...new Set(text.match(PLACES) ?? [])].sort().join(' ');
  const differing = Object.entries(rows as Rows).flatMap(([key, [english, ...others]]) =>
    others.flatMap((text, index) =>
      text && english && !free.includes(key) && places(text) !== places(english)
        ? [`${key} ${LANGUAGES[index + 1]}: ${places(english)} / ${places(text)}`]
        : [],
    ),
  );
  expect(differing).toEqual([]);
});

test('a language lies over the English texts', () => {
  const table = tableOf({ a: ['A', 'Ä'], b: ['B', null], c: ['C', ''], d: [null, 'D'] }, 'de');
  expect(table).toEqual({ a: 'Ä', b: 'B', c: '', d: 'D' });
  expect(tableOf(rows, 'ro').lang).toBe('Ro');
});
