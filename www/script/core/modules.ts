/**
 * A phone's shell may add scripts to the page that were written for a desktop runtime. What they expect of one as global
 * names is here: its system modules by `require`, and `Buffer`.
 */
import { XC_async } from './async';
import { Buffer } from './buffer';
import { XC } from './host';
import { own } from './own';
import { XC_dgram, XC_fs, XC_http, XC_https, XC_tcpsocket, XC_websocket } from './shim';
import { XC_url } from './url';

const SYSTEM = {
  dgram: XC_dgram,
  http: XC_http,
  https: XC_https,
  fs: XC_fs,
  url: XC_url,
  websocket: XC_websocket,
  net: XC_tcpsocket,
  async: XC_async,
};

const loadedModules = new Map<string, object>();

/** Nothing for a name that no module has. Folders before it and the ending of its file don't count. */
export function require(name: string): object | null {
  const key = name.replace(/^.*\//, '').replace(/\.js$/, '');
  return own(SYSTEM, key) ?? loadedModules.get(key) ?? load(key);
}

/** Such a script keeps its class `Handler` under the global name of its module, as in `x.logger.Handler`. */
function load(key: string): object | null {
  if (!/^(x|m|dov)\./.test(key)) return null;
  const place = key.split('.').reduce<unknown>((part, name) => own(Object(part), name), window);
  const { Handler } = Object(place) as { Handler?: new () => object };
  if (!Handler) return null;
  const module = new Handler();
  loadedModules.set(key, module);
  return module;
}

export function offerModules(): void {
  if (XC.type === 'node-webkit') return;
  Object.assign(window, {
    require,
    Buffer,
    XC_async,
    XC_url,
    XC_dgram,
    XC_tcpsocket,
    XC_websocket,
    XC_http,
    XC_https,
    XC_fs,
  });
}
