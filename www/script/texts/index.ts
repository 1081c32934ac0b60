/** The language tables: the chosen language over English, read by key. */
import { CFG } from '../core/config';
import { XC } from '../core/host';
import { own } from '../core/own';
import { storage } from '../core/storage';
import type { Language } from './languages';

type TextTable = Record<string, string>;

/** Each language is a script of its own, already laid over the English texts. */
export const XC_lang: Record<string, () => Promise<{ default: TextTable }>> = {
  de: () => import('virtual:texts/de'),
  en: () => import('virtual:texts/en'),
  fr: () => import('virtual:texts/fr'),
  it: () => import('virtual:texts/it'),
  es: () => import('virtual:texts/es'),
  ro: () => import('virtual:texts/ro'),
} satisfies Record<Language, unknown>;

export let XC_Text: TextTable = {};

export const hostLanguage = (): string | null => XC.getURLParam('lang') ?? XC.host?.getLanguage?.() ?? null;

/** The address or the host proposes a language; the user's own choice beats both, unless it is to follow the system. */
export function chosenLanguage(): string {
  const stored = storage.getItem('language');
  const candidate = hostLanguage();
  const choice = candidate === null || (stored && stored !== 'os') ? stored : candidate;
  return choice && Object.hasOwn(XC_lang, choice) ? choice : CFG.defaults.lang;
}

/** How dates are written: as the system does where its language is the chosen one, such as "en-GB". */
export function dateLanguage(): string {
  const [language, system] = [chosenLanguage(), navigator.language];
  return system.startsWith(language) ? system : language;
}

export async function loadTexts(language = chosenLanguage()): Promise<void> {
  const load = XC_lang[language] ?? XC_lang.en;
  if (load) XC_Text = (await load()).default;
}

export function lookup(key: string, fallback?: string): string {
  const found = own(XC_Text, key) ?? '';
  return found || fallback || key;
}
