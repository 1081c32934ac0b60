/** The maker's account service, in both its forms at one address. */
import type { HttpReply } from '../../shell/network';
import { randomHex } from '../gateway/random';
import type { Home } from '../home';
import { json, reply, routes, type WebHandler, type WebRequest } from '../web';
import { messages } from './messages';
import type { Account, PushEndpoint, Services } from './state';

/**
 * Gets an account that withLogin has already found, and returns the bare result; the wrapping
 * belongs to the form of the service.
 */
type Answer = (account: Account, request: WebRequest) => unknown;
type Table = Record<string, Answer>;

/**
 * A field that is sent twice keeps its last value, and one that isn't sent is undefined, whatever
 * the type says.
 */
const formOf = ({ body }: WebRequest): Record<string, string> => Object.fromEntries(new URLSearchParams(body));
const refusal = (error: string, error_code: number) => json({ error, error_code }, 400);

/** Configurations are stored as the form in which the app sends them. */
const configOf = (account: Account, name: string | null) => new URLSearchParams(account.files.get(`config/${name}`));
/**
 * The slash is part of the comparison, so the folder "config" doesn't catch "configs/x". From
 * "config/home" the name "home" is left.
 */
const namesIn = ({ files }: Account, folder: string): string[] =>
  [...files.keys()].filter((path) => path.startsWith(`${folder}/`)).map((path) => path.slice(folder.length + 1));

/**
 * Both forms work on the same services, so a file or push endpoint that is changed through one is
 * seen through the other.
 */
export function addAccountService(home: Home, services: Services): void {
  // In this form a result lies under XC_SUC, and one that is null or undefined is told as true. A
  // refusal has its code in the body.
  const files = withLogin(newer(services), services, {
    wrap: (result) => json({ XC_SUC: result ?? true }),
    refuse: () => json({ XC_ERR: { code: 401, msg: 'access denied' } }),
  });
  // Texts go out as they are, because JSON would put quotes around a stored field such as the
  // devices of a configuration. Here a refusal also has the HTTP status 401.
  const account = withLogin(older(services), services, {
    wrap: (result) => (typeof result === 'string' ? reply(result, 'text/plain') : json(result)),
    refuse: () => json({ error: 'Bad credentials', error_code: 401 }, 401),
  });
  home.addHost('account.sim', routes({ ...account, ...files, ...messages(home, services), ...open(services) }));
  // This handler isn't passed through withLogin, so it answers without an account.
  const whereabouts: WebHandler = () => json({ XC_SUC: { ccs: 'remote.cloud.sim' } });
  home.addHost('ccs.cloud.sim', routes({ ...files, 'GET /service/getCCS': whereabouts }));
}

/** Answers only with a login that is known. */
function withLogin(
  table: Table,
  services: Services,
  { wrap, refuse }: { wrap(result: unknown): HttpReply; refuse(): HttpReply },
): Record<string, WebHandler> {
  // Looks the account up anew for each request and calls the answer only when there is one, so the
  // functions in both tables needn't check for it.
  const handlers = Object.entries(table).map(([route, answer]): [string, WebHandler] => [
    route,
    (request) => {
      const account = services.accountOf(request);
      return account ? wrap(answer(account, request)) : refuse();
    },
  ]);
  return Object.fromEntries(handlers);
}

/** What needs no login. */
function open(services: Services): Record<string, WebHandler> {
  const isKnown = (mail: string | null): boolean => services.accounts.some((account) => account.mail === mail);
  // No mail is sent; the answer just tells whether the address has an account.
  const mailSent: WebHandler = ({ query }) =>
    isKnown(query.get('username')) ? json({}) : refusal('user not found', 0);
  return {
    'POST /account/regist2': (request) => {
      const { username = '', password = '', name = '', surname = '' } = formOf(request);
      // A falsy result of register means that the name is taken. The app can tell the refusals
      // apart by error_code, here 1 and above 0.
      return services.register(username, password, name, surname) ? json({}) : refusal('username exists', 1);
    },
    'GET /account/reqreset': mailSent,
    'GET /account/resendActivation': mailSent,
    'GET /service/registerUser': ({ query }) => {
      // After the map, the compiler no longer knows how many texts there are; the cast says three
      // again. Missing fields become empty texts.
      const [mail, password, name] = ['user', 'pwd', 'name'].map((field) => query.get(field) ?? '') as [
        string,
        string,
        string,
      ];
      const isNew = services.register(mail, password, name);
      // This belongs to the newer form, so the failure is told as XC_ERR in the body and not
      // through refusal with its status 400.
      return json(isNew ? { XC_SUC: true } : { XC_ERR: { msg: 'username exists' } });
    },
    'GET /service/resetPassword': ({ query }) =>
      json(isKnown(query.get('user')) ? { XC_SUC: true } : { XC_ERR: { msg: 'user not found' } }),
    /** Identities for the Elero radio of a gateway. */
    'GET /config': ({ query }) => {
      // A missing count is null, which Number turns into 0, and the list is empty. A count of 3
      // gives three identities.
      const adr = Array.from({ length: Number(query.get('count')) }, () => randomHex(6));
      // The marker {XC_SUC} stands directly before the JSON, so the whole isn't valid JSON and is
      // sent as plain text.
      return reply(`{XC_SUC}${JSON.stringify({ adr })}`, 'text/plain');
    },
    'GET /files/': ({ path }) => {
      // The mail ends at the first slash, and all after it is the file, further slashes included.
      // Without a match both are empty texts.
      const [, mail = '', file = ''] = /^\/files\/([^/]+)\/(.+)$/.exec(path) ?? [];
      const text = services.accounts.find((account) => account.mail === mail)?.files.get(file);
      // Compared with undefined because a stored file may be empty, and that is not the same as a
      // missing one.
      return text === undefined ? reply('', 'text/plain', 404) : reply(text, 'text/plain');
    },
  };
}

function older(services: Services): Table {
  // Makes the answer for one field of the configuration that the query names. A missing
  // configuration parses as an empty form, so it gives an empty text just like a missing field.
  const field =
    (name: string): Answer =>
    (account, { query }) =>
      configOf(account, query.get('name')).get(name) ?? '';
  return {
    'GET /account/login': (account) => account.about(),
    'GET /account/setprivacy': (account, { query }) => {
      // Only the text "true" switches it on; any other value, or none, switches it off.
      account.privacy = query.get('privacy') === 'true';
      // Clients of both forms ask here.
      return { XC_SUC: true };
    },
    'GET /account/delete': (account) => services.remove(account),

    'GET /tqconfig/getconfigs': (account) => namesIn(account, 'config'),
    'GET /tqconfig/getdevices': field('devices'),
    'GET /tqconfig/getmacros': field('macros'),
    'GET /tqconfig/getcodes': field('ircodes'),
    'POST /tqconfig/savedata': (account, request) => {
      // Keeps the body as it came, because configOf parses it again on each reading. The form
      // brings its own name, and saving under the same name replaces the earlier configuration.
      account.files.set(`config/${formOf(request).name}`, request.body);
    },
    'GET /tqconfig/deleteconfig': (account, { query }) => account.files.delete(`config/${query.get('name')}`),

    'GET /sns/getEndpoints': ({ endpoints }) => endpoints.map((one) => ({ ...one, endpoint: one.uuid })),
    'POST /sns/setEndpoint': (account, { body }) => {
      const { id, name, token, type } = JSON.parse(body);
      const known = account.endpoints.find((endpoint) => endpoint.id === id);
      // For a known id only the name changes, and token and type are ignored. Otherwise a new
      // endpoint is made, which keeps the token as its pushid.
      return known ? Object.assign(known, { name }) : addEndpoint(account, services, { name, pushid: token, type });
    },
    'GET /sns/deleteEndpoint': (account, { query }) => removeEndpoint(account, 'id', query.get('id')),
    'GET /sns/updateSNSPushId': updateEndpoint,

    'GET /uxagatewaybackup/getbackups': ({ backups }) =>
      backups.map(({ id, name, backupDate }) => ({ id, name, backupDate })),
    'POST /uxagatewaybackup/savebackup': ({ backups }, request) => {
      // The form's names differ from those of a backup: gatewayinfo is kept as info, and
      // gatewaytype as hwv.
      const { name = '', gatewayinfo: info = '', gatewaytype: hwv = '', data = '' } = formOf(request);
      backups.push({ id: services.nextId(), name, info, hwv, data, backupDate: new Date().toISOString() });
    },
    'GET /uxagatewaybackup/getbackupdata': ({ backups }, { query }) =>
      backups.find(({ id }) => String(id) === query.get('id'))?.data ?? '',
    'GET /uxagatewaybackup/deletebackup': ({ backups }, { query }) => {
      const place = backups.findIndex(({ id }) => String(id) === query.get('id'));
      // For an unknown id the place is -1, and splice would then take away the last backup.
      if (place >= 0) backups.splice(place, 1);
    },
  };
}

function newer(services: Services): Table {
  return {
    'GET /service/getUserData': (account) => account.about(),
    'GET /service/deleteUser': (account) => services.remove(account),
    'GET /service/connectSID': (account, { query }) => services.sids.set(query.get('sid') ?? '', account).size,

    'GET /service/getSNSEndpoints': (account) => account.endpoints,
    'GET /service/setSNSEndpoint': (account, { query }) => {
      const { name = '', pushid = '', type = '' } = Object.fromEntries(query);
      return addEndpoint(account, services, { name, pushid, type });
    },
    'GET /service/renameSNSEndpoint': ({ endpoints }, { query }) => {
      const known = endpoints.find(({ name }) => name === query.get('name'));
      // Changes the entry in the account's own list, so there is nothing to put back.
      return known && Object.assign(known, { name: query.get('newname') });
    },
    'GET /service/deleteSNSEndpoint': (account, { query }) => removeEndpoint(account, 'name', query.get('name')),
    'GET /service/updateSNSPushId': updateEndpoint,

    'GET /service/listData': (account, { query }) => namesIn(account, query.get('path') ?? ''),
    'GET /service/getFileURL': ({ mail, files }, { query }) => {
      const path = query.get('path') ?? '';
      // Leads to the route "GET /files/". Mail and path are encoded one by one, so that only the
      // slash between them stays: "config/home" becomes "config%2Fhome". An unknown path gives an
      // empty object.
      return files.has(path)
        ? { url: `https://account.sim/files/${[mail, path].map(encodeURIComponent).join('/')}` }
        : {};
    },
    'POST /service/setData': ({ files }, { query, body }) => {
      const path = query.get('path') ?? '';
      // An empty body is the way to delete a file in this form, which has no route of its own for
      // it.
      if (body) files.set(path, body);
      else files.delete(path);
    },
  };
}

function addEndpoint(
  { endpoints }: Account,
  services: Services,
  about: Pick<PushEndpoint, 'name' | 'pushid' | 'type'>,
): PushEndpoint {
  // The id is made a text because ids from a query are texts and removeEndpoint compares strictly;
  // a number would never match.
  const endpoint = { ...about, id: String(services.nextId()), uuid: crypto.randomUUID() };
  endpoints.push(endpoint);
  return endpoint;
}

/**
 * The older form removes by id, the newer by name. Where several have the same name, only the
 * first goes.
 */
function removeEndpoint({ endpoints }: Account, key: 'id' | 'name', value: string | null): void {
  const place = endpoints.findIndex((endpoint) => endpoint[key] === value);
  if (place >= 0) endpoints.splice(place, 1);
}

function updateEndpoint({ endpoints }: Account, { query }: WebRequest): unknown {
  // Both forms use this function. If a request has both keys, the uuid decides.
  const key = query.has('uuid') ? 'uuid' : 'name';
  const known = endpoints.find((endpoint) => endpoint[key] === query.get(key));
  return known && Object.assign(known, { pushid: query.get('pushid') });
}
