/** The simulated FRITZ!Box with one device of each kind. The login is "home", the password "fritz-pass". */
import type { Family } from '../gateway/family';
import { addToLan, inTheirTime, warming } from '../lan';

export default {
  type: 'fritz',
  // Heaters alone get a reaction from this family; every other type yields undefined, so the
  // shutter and the lamp get none here.
  reaction: (device) => (device.type === 'heater' ? inTheirTime(device, warming) : undefined),
  furnish: (home) =>
    addToLan(home, 'fritz', {
      name: 'FRITZ!Box',
      ip: '10.23.42.41',
      port: 443,
      login: 'home:fritz-pass',
      operations: {
        state: () => ({ isLoggedIn: true }),
        // Addresses contain a space ("08761 0000434"), so a lookup has to compare them whole. The
        // list is built anew on each call.
        devices: () => [
          { name: 'Fan heater', address: '08761 0000434', data: 'switch' },
          { name: 'Hall radiator', address: '09995 0000517', data: 'thermo' },
          { name: 'Attic shutter', address: '14276 0000620', data: 'shutter' },
          { name: 'Mood lamp', address: '13077 0000744', data: 'colorlight' },
        ],
      },
    }),
} satisfies Family;
