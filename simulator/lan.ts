/** Hubs and devices of other vendors on the home's network, as phones and home gateways find them there. */
import type { HttpReply } from '../shell/network';
import { PORTS } from '../www/modules/gateway/wire';
import type { DeviceInfo, StateMap } from '../www/script/core/records';
import type { DeviceData } from './gateway/device';
import { mapOfDevice } from './gateway/family';
import { type Command, following, type Reaction } from './gateway/reactions';
import type { Home } from './home';
import { HOME_WIFI } from './household';
import { html, json, loginOf, type WebHandler, type WebRequest } from './web';

interface LanDevice {
  /** As its owner calls it. */
  name: string;
  /** Families have addresses from 10.23.42.40 on. */
  ip: string;
  /** It is in no network, or in one of its own. */
  isAway?: () => boolean;
  /** What is set with its vendor's app, as on the control page. */
  ownApp?: { info: Partial<DeviceInfo>; states: StateMap; status: string };
  /** What it tells when its vendor's devices are searched; without it, it doesn't answer a search. */
  about?: Record<string, unknown>;
  /** It answers here alone: on 443 over HTTPS, elsewhere over HTTP. */
  port?: number;
  /** As "user:password". */
  login?: string;
  /** By the operations of the vendor's module in `www/modules/lan`. An exception is a refusal. */
  // biome-ignore lint/suspicious/noExplicitAny: the vendor's module on the other side checks what it passes.
  operations?: Record<string, (...values: any[]) => unknown>;
  /** For devices with an interface of their own; nothing for what they don't have. */
  web?: (request: WebRequest) => HttpReply | undefined;
}

type Known = Pick<LanDevice, 'name' | 'ip' | 'login' | 'ownApp'> & { vendor: string };
const devices = new WeakMap<Home, readonly Known[]>();
/** For whoever has to type an address and a login. */
export const devicesOnLan = (home: Home): readonly Known[] => devices.get(home) ?? [];

export function addToLan(home: Home, vendor: string, device: LanDevice): void {
  const { name, ip, about, login, isAway, ownApp } = device;
  const isInReach = (wifi?: string): boolean => wifi === HOME_WIFI.ssid && !isAway?.();
  const answer = lanHost(vendor, device);
  devices.set(home, [...devicesOnLan(home), { vendor, name, ip, login, ownApp }]);
  home.addHost(ip, async (request) => {
    if (!isInReach(request.wifi)) throw new Error(`nobody is at ${ip}`);
    return answer(request);
  });
  if (!about) return;
  home.addListener(PORTS.lan, (text, reply, wifi) => {
    if (!isInReach(wifi)) return;
    const question = JSON.parse(text) as { kind?: string; vendor?: string };
    if (question.kind !== 'LAN_SEARCH' || question.vendor !== vendor) return;
    reply(JSON.stringify({ kind: 'LAN_FOUND', vendor, found: { ip, ...about } }), ip);
  });
}

type Answering = Pick<LanDevice, 'port' | 'login' | 'operations' | 'web'>;
export const lanHost =
  (vendor: string, device: Answering): WebHandler =>
  (request) =>
    answer(vendor, device, request);

const SECURE = 443;
/** The address of its own page, by which it is known whether a request reaches it. */
const originOf = (host: string, port = 80): string =>
  new URL(`${port === SECURE ? 'https' : 'http'}://${host}:${port}`).origin;

async function answer(vendor: string, device: Answering, request: WebRequest): Promise<HttpReply> {
  const { port, login, operations = {}, web } = device;
  const { origin, hostname } = request.url;
  if (origin !== originOf(hostname, port)) throw new Error(`nobody listens at ${origin}`);
  const own = web?.(request);
  if (own) return own;
  if (request.method === 'GET') return html(`<h1>${vendor}</h1><p>This is where the device itself is set up.</p>`);
  if (login && loginOf(request) !== login) return json({ message: 'login refused' }, 401);
  const name = request.path.slice(1);
  if (!Object.hasOwn(operations, name)) return json({ message: 'unknown operation' }, 404);
  try {
    // Commands have nothing to tell but that they were carried out.
    return json((await operations[name]!(...JSON.parse(request.body || '[]'))) ?? true);
  } catch (error) {
    return json({ message: (error as Error).message }, 400);
  }
}

/** Milliseconds that a drive needs, or a bolt, or a room that gets warm. */
const WAY = 5000;

/** What is told at once, and what comes of it after a while. */
type Course = (next: StateMap, command: Command) => { now: StateMap; later?: StateMap };

/** For devices that the gateway has to ask: they do what their table of kinds says, but take their time. */
export function inTheirTime(device: DeviceData, course: Course): Reaction {
  const react = following(mapOfDevice(device));
  let coming: ReturnType<typeof setTimeout> | undefined;
  return (command, states) => {
    clearTimeout(coming);
    const { now, later } = course(react(command, states), command);
    if (later) coming = setTimeout(() => Object.assign(states, later), WAY);
    coming?.unref?.();
    return now;
  };
}

/** Window drives are partly open on their way. */
export const driving: Course = (next) =>
  next.state === undefined
    ? { now: next }
    : { now: { ...next, state: 'partly_open' }, later: { ...next, state: next.state } };

/** The room follows the thermostat. */
export const warming: Course = (next, { value }) =>
  value === 'temperature' ? { now: next, later: { temperature: next.state! } } : { now: next };
