/** Hubs and devices of other vendors on the home's network, as phones and home gateways find them there. */
import { PORTS } from '../www/modules/gateway/wire';
import type { Home } from './home';
import { html, json, loginOf, type WebRequest } from './web';

export interface LanDevice {
  /** Families have addresses from 10.23.42.40 on. */
  ip: string;
  /** What it tells when its vendor's devices are searched; without it, it doesn't answer a search. */
  about?: Record<string, unknown>;
  /** As "user:password". */
  login?: string;
  /** By the operations of the vendor's module in `www/modules/lan`. An exception is a refusal. */
  // biome-ignore lint/suspicious/noExplicitAny: the vendor's module on the other side checks what it passes.
  operations?: Record<string, (...values: any[]) => unknown>;
}

export function addToLan(home: Home, vendor: string, device: LanDevice): void {
  const { ip, about } = device;
  home.addHost(ip, (request) => answer(vendor, device, request));
  if (!about) return;
  home.addListener(PORTS.lan, (text, reply) => {
    const question = JSON.parse(text) as { kind?: string; vendor?: string };
    if (question.kind !== 'LAN_SEARCH' || question.vendor !== vendor) return;
    reply(JSON.stringify({ kind: 'LAN_FOUND', vendor, found: { ip, ...about } }), ip);
  });
}

async function answer(vendor: string, { login, operations = {} }: LanDevice, request: WebRequest) {
  if (request.method === 'GET') return html(`<h1>${vendor}</h1>`);
  if (login && loginOf(request) !== login) return json({ message: 'login refused' }, 401);
  const name = request.path.slice(1);
  if (!Object.hasOwn(operations, name)) return json({ message: 'unknown operation' }, 404);
  try {
    return json(await operations[name]!(...JSON.parse(request.body || '[]')));
  } catch (error) {
    return json({ message: (error as Error).message }, 400);
  }
}
