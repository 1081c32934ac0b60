/** The language tables as a whole: what the code asks for is there, and no language loses a place to fill. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LANGUAGES, type Rows, readTables, tableOf } from './texts';

const TABLES = new URL('../www/script/texts/tables/', import.meta.url).pathname;
const rows = readTables();

/** Looked up by purpose without a text: the code compares the key itself. */
const WITHOUT_TEXT = ['mixed'];
/** A key that is written out where a text is asked for: text('…'), MUI.text("…"). */
const ASKED = /\b(?:text|MUI\.text)\(\s*'([^'\n]+)'/g;
const PLACES = /\{\d+\}|%(?:service%|setting%|type|reaction|[dsp]\d?)/g;

function sources(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !/\.test\.ts$|^gallery/.test(file))
    .map((file) => join(folder, file));
}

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

test('every key that the code names has an English and a German text', () => {
  const script = new URL('../www/script', import.meta.url).pathname;
  const missing = new Set<string>();
  for (const file of sources(script)) {
    for (const [, key = ''] of readFileSync(file, 'utf8').matchAll(ASKED)) {
      const row = rows[key];
      if (!WITHOUT_TEXT.includes(key) && (!row || typeof row[0] !== 'string' || typeof row[1] !== 'string')) {
        missing.add(`${key} (${file.slice(script.length + 1)})`);
      }
    }
  }
  expect([...missing]).toEqual([]);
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
