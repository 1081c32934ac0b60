/** What is left of a page that the shell no longer works for: a sentence, and nothing that could be changed in vain. */
import { LANGUAGES, type Language } from '../../www/script/texts/languages';
import { app_ended, opened_elsewhere, program_ended } from '../../www/script/texts/tables/general-extra.json';
import type { Ending } from '../protocol';
import { forget } from './storage';

/** Each with the text in the order of the tables' languages. */
const SENTENCES: Record<Ending, string[]> = { program: program_ended, app: app_ended, window: opened_elsewhere };

/**
 * A window closes with its program; a browser allows that for windows of its own only. Another tab is emptied, with all
 * that listens and waits in it, and so is a window whose program has gone without a word.
 */
export function leave(said?: Ending): void {
  const { lang } = document.documentElement;
  const { backgroundColor, color } = getComputedStyle(document.body);
  forget();
  if (said) window.close();
  for (let timer = Number(setTimeout(() => {})); timer > 0; timer--) clearTimeout(timer);
  document.open();
  document.close();
  const sentence = document.createElement('p');
  const texts = SENTENCES[said ?? 'program'];
  sentence.textContent = texts[LANGUAGES.indexOf(lang as Language)] ?? texts[0]!;
  sentence.style.cssText = 'max-width: 24em; margin: 0; padding: 1.5em; text-align: center; text-wrap: balance';
  sentence.setAttribute('role', 'alert');
  document.documentElement.lang = lang;
  document.body.style.cssText =
    'display: grid; place-items: center; min-height: 100dvh; margin: 0; font: 1.1rem/1.5 sans-serif';
  Object.assign(document.body.style, { backgroundColor, color });
  document.body.append(sentence);
}
