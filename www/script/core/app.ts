/** What every layer may ask of the running app. The start-up script fills in how it starts anew. */

import { CFG } from './config';

/** Taken out of every typed name, in this order. */
const FILTERED = [/<\?/g, /\?>/g, /<script>/g, /javascript/g, /.ajax/gs, /echo /g, /XMLHttpRequest/g, /script/g];

export function sanitize<T>(value: T): T {
  if (typeof value !== 'string') return value;
  return FILTERED.reduce<string>((text, pattern) => text.replace(pattern, ''), value) as T;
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
