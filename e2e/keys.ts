/** Finds keys of the language tables that stand where their text should, seen or read out. */
import type { Page } from 'playwright-core';
import { readTables, tableOf } from '../tools/texts';

/** The themes go by their names. */
const NAMES = ['dark', 'light', 'ovu'];

/** Runs in the page. */
function readableTexts(): string[] {
  const texts: (string | null)[] = [];
  for (const element of document.body.querySelectorAll('*')) {
    texts.push(...['alt', 'aria-label', 'placeholder', 'title'].map((name) => element.getAttribute(name)));
    // A text with emphasis in it is one text.
    const isWhole = [...element.children].every((child) => !child.textContent);
    if (isWhole && element.checkVisibility()) texts.push(element.textContent);
  }
  return texts.map((text) => text?.trim() ?? '').filter(Boolean);
}

/** Words in snake case, and keys of any form that are no words of the language. */
export function keyFinder(language: string): (page: Page) => Promise<string[]> {
  const table = tableOf(readTables(), language);
  const worded = new Set([...NAMES, ...Object.values(table).map((text) => text.trim())]);
  const isKey = (text: string): boolean =>
    /(^|\s)[a-z][a-z\d]*(_[a-zA-Z\d]+)+($|[\s:.,])/.test(text) || (Object.hasOwn(table, text) && !worded.has(text));
  return async (page) => (await page.evaluate(readableTexts)).filter(isKey);
}
