/** Simulated Winkhaus door locks with the login "admin" and "winkhaus". One of them lets nobody in yet. */
import type { Family } from '../gateway/family';
import type { Home } from '../home';
import { addToLan, inTheirTime } from '../lan';
import { json, loginOf, type WebRequest } from '../web';

/**
 * Puts two locks on the LAN that answer requests below /api/v1/ themselves, and adds a front door
 * that is a device of the gateway. Whether a lock answers depends on its kept state externalApi,
 * which its own app shows as well.
 */
const LOGIN = 'admin:winkhaus';

/**
 * The refusal stands in the body; no status is given to json, so a caller has to look for XC_ERR.
 */
const refusal = (text: string) => json({ XC_ERR: { code: '000001', text } });

/** What the lock itself answers to phones that know its password. */
function answer({ path }: WebRequest, login: string, isOpen: boolean) {
  if (!path.startsWith('/api/v1/')) return undefined;
  // This comes before the login, so a lock that is closed to others says so even to the right
  // password.
  if (!isOpen) return refusal('api unavailable');
  if (login !== LOGIN) return refusal('login refused');
  return json({ XC_SUC: path.endsWith('getConfiguration') ? { system: { name: 'Back door' } } : { user: 'admin' } });
}

function place(home: Home, name: string, ip: string, id: string, isOpen: boolean): void {
  const states = home.keep(`lock ${id}`, { externalApi: isOpen });
  addToLan(home, 'winkhaus', {
    name,
    ip,
    port: 443,
    about: { id },
    login: LOGIN,
    // The state is read anew at each request, so a change to externalApi counts from the next one
    // on.
    web: (request) => answer(request, loginOf(request), states.externalApi),
    ownApp: { info: { type: 'doorlock' }, states, status: 'externalApi=true|false' },
  });
}

export default {
  type: 'winkhaus',
  devices: [
    {
      name: 'Front door',
      room: 'living',
      info: {
        ...{ mod: 'winkhaus', type: 'doorlock', subtype: 'bm', id: '502', common_type: 'dev' },
        ...{ address: '10.23.42.52', uuid: 'WH_02_00E7F8A9', user: 'admin' },
      },
    },
  ],
  functions: { setpassword: () => ({}) },
  /** The bolt goes back by itself. */
  reaction: (device) =>
    inTheirTime(device, (now) => (now.locked === false ? { now, later: { locked: true } } : { now })),
  furnish(home) {
    place(home, 'Back door lock', '10.23.42.46', 'WH_02_00A1B2C3', true);
    place(home, 'Garage door lock', '10.23.42.49', 'WH_01_00D4E5F6', false);
  },
} satisfies Family;
