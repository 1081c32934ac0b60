/** The system modules of a desktop runtime by their names, for scripts that are written for one. */
import { XC_async } from './async';
import { own } from './own';
import { XC_dgram, XC_fs, XC_http, XC_https, XC_tcpsocket, XC_websocket } from './shim';
import { XC_url } from './url';

const MODULES: Record<string, unknown> = {
  dgram: XC_dgram,
  http: XC_http,
  https: XC_https,
  fs: XC_fs,
  url: XC_url,
  websocket: XC_websocket,
  net: XC_tcpsocket,
  async: XC_async,
};

/** Nothing for a name that no module has. Folders before it don't count. */
export const require = <T = unknown>(name: string): T | undefined =>
  own(MODULES, name.replace(/^.*\//, '').replace(/\.js$/, '')) as T | undefined;
