/** The language tables as the build serves them: one script per language, laid over the English texts. */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { LANGUAGES, type Language } from '../www/script/texts/languages.ts';

/**
 * One text per language under each key, in the order of `LANGUAGES` with English first; null
 * stands where a language has no text.
 */
export type Rows = Record<string, (string | null)[]>;

const FOLDER = join(dirname(fileURLToPath(import.meta.url)), '../www/script/texts/tables');

export function readTables(folder = FOLDER): Rows {
  const rows: Rows = {};
  for (const file of readdirSync(folder).filter((name) => name.endsWith('.json'))) {
    for (const [key, texts] of Object.entries(JSON.parse(readFileSync(join(folder, file), 'utf8')) as Rows)) {
      // Without this, the table read later would silently replace the other one's text.
      if (Object.hasOwn(rows, key)) throw new Error(`${file}: "${key}" stands in another table too`);
      rows[key] = texts;
    }
  }
  return rows;
}

/**
 * Null or a missing place falls back to English, but an empty text stays: `['C', '']` gives an
 * empty text in German. An unknown language has column -1 and so gets English throughout.
 */
export function tableOf(rows: Rows, language: string): Record<string, string> {
  const column = LANGUAGES.indexOf(language as Language);
  const entries = Object.entries(rows).map(([key, texts]) => [key, texts[column] ?? texts[0]]);
  return Object.fromEntries(entries.filter(([, text]) => text !== null && text !== undefined));
}

export function textsPlugin(): Plugin {
  const prefix = 'virtual:texts/';
  return {
    name: 'texts',
    // The leading null character is Rollup's convention for ids that aren't files; `load` cuts it
    // off together with the prefix.
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return undefined;
      const table = JSON.stringify(tableOf(readTables(), id.slice(prefix.length + 1)));
      // Engines read a long JSON text faster than the same object as script.
      return `export default JSON.parse(${JSON.stringify(table)});`;
    },
  };
}
