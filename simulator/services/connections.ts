/** The maker's cloud on the way to outside clouds: connections of accounts, their devices and cameras. */
import type { HttpReply } from '../../shell/network';
import { accessHash } from '../../www/modules/gateway/hash';
import type { Home } from '../home';
import { escaped, html, json, refusal, routes, success, type WebHandler, type WebRequest } from '../web';
import { cameraAnswer } from './cameras';
import { type CloudDeviceRow, react, understands, WINDS } from './cloud-devices';
import type { Account, Services } from './state';

const API = '/eapi/v1/';
/** Modules that have a host of their own; the main cloud serves the others. */
const OWN_HOSTS = ['gardena', 'doorbird', 'homematic', 'novoferm', 'tedee'];
const hostOf = (module: string): string => `${module}.cloud.sim`;

/**
 * Thrown by an answer that can't be given; `answer` turns its message into a refusal and lets
 * other errors through.
 */
class Refused extends Error {}

/**
 * What `answer` has worked out before it calls one of the `ANSWERS`: the login is checked, and
 * `devices` holds the rows this account may see in the module, none if it isn't connected.
 */
interface Call {
  account: Account;
  module: string;
  devices: CloudDeviceRow[];
  request: WebRequest;
}

/** Each answers about the account's one connection of a kind, which has the number 1. */
const ANSWERS: Record<string, (call: Call) => unknown> = {
  info: ({ account, module }) => ({ connections: account.connections.has(module) ? [1] : [] }),
  'info/1': ({ account, module }) => ({ state: account.connections.has(module) ? 'connected' : 'disconnected' }),
  // `isOffline` is left out, and `words` moves into the description of the states. `commands`
  // stands before the spread so that a device's own commands replace the empty ones; `sys`,
  // `module` and `connection` stand after it and win over fields of the row.
  devices: ({ devices, module }) => ({
    1: devices.map(({ isOffline: _hidden, words, ...device }) => ({
      commands: {},
      ...device,
      states: described({ ...device, words }),
      sys: 'cloudservice',
      module,
      connection: '1',
    })),
  }),
  /** Buttons and scenes tell nothing. */
  states: ({ devices }) => ({
    1: Object.fromEntries(
      devices
        .filter(({ type }) => type !== 'button' && type !== 'scene')
        .map(({ id, states, isOffline }) => [id, { online: !isOffline, states }]),
    ),
  }),
  command: ({ account, module, devices, request }) => {
    const { device, command, value } = JSON.parse(request.body);
    // The bridge in the home lets the cloud in.
    if (module === 'hue' && command === 'authorize') return account.connections.has(module);
    // A device that is offline is refused with the same words as an unknown one. `react` gets the
    // row found here, not a copy, and is called only once the device is known, reachable and
    // understands the command.
    const target = devices.find(({ id }) => id === device);
    if (!target || target.isOffline) throw new Refused('device not reachable');
    if (!understands(target, command)) throw new Refused(`the device knows no “${command}”`);
    react(target, command, value);
    return true;
  },
  disconnect: ({ account, module }) => {
    // The weather devices are made from the places, not from the connection, so they would still
    // be listed if only the connection went. The result tells whether there was a connection to
    // end.
    if (module === 'openweathermap') account.places.clear();
    return account.connections.delete(module);
  },
};

/** By state, what it may come to. */
const MEASURES: Record<string, { min: number; max: number; unit: string }> = {
  temperature: { min: -40, max: 65, unit: '°C' },
  humidity: { min: 0, max: 100, unit: '%' },
  co2: { min: 0, max: 5000, unit: 'ppm' },
  noise: { min: 35, max: 120, unit: 'dB' },
  pressure: { min: 260, max: 1160, unit: 'mbar' },
  battery: { min: 0, max: 100, unit: '%' },
  wind_speed: { min: 0, max: 200, unit: 'kph' },
  gust_speed: { min: 0, max: 200, unit: 'kph' },
};
/**
 * Keyed by what `typeof` gives. A temperature of 14.2 is described as FLOAT from -40 to 65 °C, a
 * `wind_direction` as STRING with its words as `values`.
 */
const TYPES: Record<string, string> = { boolean: 'BOOL', number: 'FLOAT', string: 'STRING' };
/** A list of devices tells which states each has, not how they are. */
export const described = ({ states, words = {} }: CloudDeviceRow): Record<string, object> =>
  Object.fromEntries(
    Object.entries(states).map(([name, value]) => [
      name,
      { type: TYPES[typeof value], ...MEASURES[name], ...(words[name] && { values: words[name] }) },
    ]),
  );

export function addConnections(home: Home, services: Services): void {
  const devices = services.cloud;
  // The weather has one device for each place of the account, made anew at each request. Other
  // modules give the shared rows of `services.cloud`, or nothing without a connection.
  const devicesOf = (account: Account, module: string): CloudDeviceRow[] => {
    if (module === 'openweathermap') return [...account.places].map(weatherIn);
    return account.connections.has(module) ? (devices[module] ?? []) : [];
  };

  const answer: WebHandler = (request) => {
    // "/eapi/v1/netatmo/info/1" gives the module "netatmo" and the route "info/1";
    // "/eapi/v1/modules" gives "modules" and an empty route.
    const [, module = '', route = ''] = /^([^/]+)(?:\/(.*))?$/.exec(request.path.slice(API.length)) ?? [];
    // Has to come before the check of the account: the page in the browser brings its login in the
    // query, and `connect` checks it by itself.
    if (route === 'connect') return connect(services, module, request);
    const account = services.accountOf(request);
    if (!account) return refusal('access denied');
    if (module === 'modules') {
      return success(Object.fromEntries(Object.keys(devices).map((name) => [name, domainOf(name)])));
    }
    // Only paths below a device come here, such as "devices/7/image"; plain "devices" goes on to
    // `ANSWERS`.
    if (/^devices\/./.test(route))
      return account.connections.has(module) ? success(cameraAnswer(request)) : refusal('not connected');
    const find = ANSWERS[route];
    if (!find) return refusal('unknown');
    try {
      return success(find({ account, module, devices: devicesOf(account, module), request }));
    } catch (error) {
      if (error instanceof Refused) return refusal(error.message);
      throw error;
    }
  };

  const api = { [`GET ${API}`]: answer, [`POST ${API}`]: answer };
  home.addHost(
    'cloud.sim',
    routes({
      ...api,
      'GET /service/connectSID': (request) => {
        const account = services.accountOf(request);
        if (!account) return refusal('access denied');
        // Remembers whose gateway this is; the export for voice below refuses other accounts on
        // that ground.
        services.sids.set(request.query.get('sid') ?? '', account);
        return success(true);
      },
      'POST /service/voice/': (request) => {
        const account = services.accountOf(request);
        if (!account) return refusal('access denied');
        const { gateway, ...content } = JSON.parse(request.body);
        // A gateway that no account has claimed through `connectSID` counts as the caller's own.
        // The hash of its password is still compared before anything is stored.
        const owner = services.sids.get(gateway.sid) ?? account;
        if (owner !== account) return refusal('gateway belongs to another account');
        const reached = home.others().find(({ sid, isAtCloud }) => isAtCloud && sid === gateway.sid);
        if (!reached || accessHash(reached.password ?? '') !== gateway.at)
          return json({ XC_ERR: { msg: 'no access to the gateway' } }, 401);
        // Kept under the last part of the path, so "/service/voice/abc" fills "abc" and a later
        // export there replaces it. The gateway's sid and hash are not kept with the content.
        account.exports.set(request.path.split('/').at(-1) ?? '', content);
        return success(true);
      },
    }),
  );
  // These hosts answer the same API for any module in the path, but not the `/service/` routes,
  // which stay with the main cloud.
  for (const module of OWN_HOSTS) home.addHost(hostOf(module), routes(api));
}

/**
 * For "gardena" this is `{ domain: 'gardena.cloud.sim:443' }`; an empty object means that the main
 * cloud serves the module.
 */
const domainOf = (module: string): { domain?: string } =>
  OWN_HOSTS.includes(module) ? { domain: `${hostOf(module)}:443` } : {};

/** A page in the system's browser, where the user allows the connection; the weather needs a key and a place only. */
function connect(services: Services, module: string, request: WebRequest): HttpReply {
  const { query } = request;
  if (module === 'openweathermap') {
    const account = services.accountOf(request);
    if (!account) return refusal('access denied');
    account.connections.add(module);
    account.places.add(query.get('name') ?? '');
    return success(true);
  }
  const account = services.find(`${query.get('user')}:${query.get('pwd')}`);
  if (!account) return html('<h1>The login to the cloud has failed</h1>', 401);
  // The first visit has no `allow` and gets the form at the end; sending that form comes back here
  // with it, and only then is the connection made.
  if (query.has('allow')) {
    account.connections.add(module);
    return html('<h1>Connected</h1><p>Go back to the app.</p>');
  }
  // A form without a method sends GET and replaces the query of its address. Whatever the query
  // held, the login included, therefore has to travel along as hidden fields, or the second visit
  // would fail at the login.
  const fields = [...query, ['allow', '1']].map(
    ([name, value]) => `<input type="hidden" name="${escaped(name)}" value="${escaped(value)}">`,
  );
  return html(`<!doctype html><meta charset="utf-8"><title>${escaped(module)}</title>
<h1>${escaped(module)}</h1><p>Allow the app to reach your devices?</p><form>${fields.join('')}<button>Allow</button></form>`);
}

/**
 * The place serves as the id too, so commands and triggers address the device by the name that was
 * given when connecting.
 */
const weatherIn = (place: string): CloudDeviceRow => ({
  id: place,
  name: place,
  type: 'weather',
  states: { temperature: 14.2, humidity: 62, wind_speed: 3.4, wind_direction: 'SW' },
  words: { wind_direction: WINDS },
});
