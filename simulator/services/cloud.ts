/** The maker's cloud, as far as it relays requests to the home's gateways. */
import type { Home } from '../home';
import { loginOf, refusal, routes, success, type WebRequest } from '../web';
import { cloudTasks } from './cloud-tasks';
import type { Services } from './state';

const RELAY = '/rapi/live/';

export function addCloud(home: Home, services: Services): void {
  /** The gateway itself checks the access hash, which comes as the password of the login. */
  const relay = (request: WebRequest) => {
    // "/rapi/live/AB12/devices/get" gives the sid "AB12" and the path "/devices/get". Without a
    // slash after the sid nothing matches, and the search below finds no gateway because it asks
    // for a sid that isn't empty.
    const [, sid = '', path = '/'] = /^([^/]+)(\/.*)$/.exec(request.path.slice(RELAY.length)) ?? [];
    const gateway = home.others().find((one) => one.sid && one.sid === sid && one.isAtCloud && !one.isAccessPoint);
    if (!gateway) return refusal('gateway not connected');
    const login = loginOf(request);
    const query = new URLSearchParams(request.query);
    // Cuts at the first colon only, so "user:a:b" gives "a:b". An `at` that the request brought
    // along is replaced.
    query.set('at', login.slice(login.indexOf(':') + 1));
    return gateway.answer({ ...request, path, query });
  };

  home.addHost(
    'remote.cloud.sim',
    routes({
      ...cloudTasks(home, services),
      [`GET ${RELAY}`]: relay,
      [`POST ${RELAY}`]: relay,
      'GET /service/accessToken': (request) => {
        const { query } = request;
        const gateway = home.others().find(({ sid }) => sid && sid === query.get('sid'));
        if (!gateway || loginOf(request) !== `user:${gateway.password ?? ''}`) return refusal('access denied');
        // A token is made once and then kept, since the actions of cloud tasks carry it and are
        // compared with it. Without `create` the answer may hold no token.
        if (query.has('create')) gateway.token ??= crypto.randomUUID();
        return success(gateway.token);
      },
      'POST /service/registerGateway': ({ body }) => {
        const gateway = home.others().find(({ about }) => about.mac === JSON.parse(body).key);
        if (!gateway) return refusal('unknown gateway');
        // A gateway that has a sid gets the same one again; otherwise it is a UUID without its
        // dashes, 32 digits in capitals. It is only handed out here, not stored at the gateway.
        const sid = gateway.sid || crypto.randomUUID().replaceAll('-', '').toUpperCase();
        return success({ sid, pk: crypto.randomUUID() });
      },
    }),
  );
}
