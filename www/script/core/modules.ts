/** Device, protocol and vendor modules, asked for by name and made on first use. */
import { XC_async } from './async';
import { XC_dgram, XC_fs, XC_http, XC_https, XC_tcpsocket, XC_websocket } from './shim';
import { XC_url } from './url';

const SYSTEM: Record<string, unknown> = {
  dgram: XC_dgram,
  http: XC_http,
  https: XC_https,
  fs: XC_fs,
  url: XC_url,
  websocket: XC_websocket,
  net: XC_tcpsocket,
  async: XC_async,
};

/** The makers of modules, by name; each is asked once. */
const makers = new Map<string, () => unknown>();
const loadedModules = new Map<string, unknown>();

const keyOf = (name: string): string => name.replace(/^.*\//, '').replace(/\.js$/, '');

export function provide(name: string, make: () => unknown): void {
  makers.set(keyOf(name), make);
}

/** The same object for every call; nothing for a name that no module has. */
export function require<T = unknown>(name: string): T | undefined {
  const key = keyOf(name);
  if (Object.hasOwn(SYSTEM, key)) return SYSTEM[key] as T;
  if (!loadedModules.has(key) && makers.has(key)) loadedModules.set(key, makers.get(key)?.());
  return loadedModules.get(key) as T | undefined;
}

/** What a module may offer to be told of the app's pauses. */
interface Pausable {
  pause?(): void;
  resume?(): void;
  finalize?(): void;
}
type Phase = keyof Pausable;

/** Tells every module that was made; a module that fails holds back nobody. */
const tellModules = (phase: Phase) => (done: () => void) => {
  for (const module of loadedModules.values()) {
    try {
      (module as Pausable | undefined)?.[phase]?.();
    } catch (error) {
      console.error(error);
    }
  }
  done();
};

export const moduleManager = {
  pause: tellModules('pause'),
  resume: tellModules('resume'),
  finalize: tellModules('finalize'),
};
