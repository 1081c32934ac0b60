/** What every layer may ask of the running app. The start-up script fills in how it starts anew. */

import { CFG } from './config';

/** What could begin a program. A word alone doesn't: a room may be called "Manuscript". */
const PROGRAM = /<\?|\?>|<\/?script>?|javascript:/gi;

/** The filter of typed names. */
export function sanitize<T>(value: T): T {
  if (typeof value !== 'string') return value;
  const kept = value.replace(PROGRAM, '');
  // What stood around a part that was cut may make a new one.
  return kept === value ? value : (sanitize(kept) as T);
}

export const APP = {
  /** "development" tells more in error notices; "dev" registers push devices at the sandbox. */
  mode: 'production' as 'production' | 'development' | 'dev',
  version: CFG.version,
  sanitize,
  /** Chooses and opens the first screen; true asks for the login again. */
  startUI: (_force?: boolean): void => {},
  /** Begins anew with what is stored: nothing of the run so far is left. */
  restart: (): void => window.location.reload(),
};
