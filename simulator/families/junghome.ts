/** The simulated JUNG HOME hub, whose button somebody presses after a while, with a device of each kind. */
import type { Family } from '../gateway/family';
import { pause } from '../gateway/refusal';
import { addToLan } from '../lan';
import { json } from '../web';

const TOKEN = 'jung-token';

const device = (address: string, name: string, type: string, datapoints: string[]) => ({
  address,
  name,
  type,
  jungInfo: { datapoints: datapoints.map((point, index) => ({ type: point, id: `${address}${index}` })) },
});

export default {
  type: 'junghome',
  furnish: (home) =>
    addToLan(home, 'junghome', {
      name: 'JUNG HOME Gateway',
      ip: '10.23.42.43',
      port: 443,
      about: { name: 'JUNG HOME Gateway' },
      /** Its devices are for those who were let in by the button. */
      web: ({ path, headers }) =>
        path === '/getDevices' && headers.authorization !== `Bearer ${TOKEN}`
          ? json({ message: 'access refused' }, 401)
          : undefined,
      operations: {
        isJungGateway: () => true,
        getToken: () => pause(home.patience).then(() => TOKEN),
        getDevices: () => [
          device('21', 'Hall socket', 'socket', ['switch']),
          device('22', 'Hall light', 'dimmer', ['switch', 'brightness']),
          device('23', 'Hall blind', 'blind', ['level', 'angle']),
          device('24', 'Hall heating', 'heater', ['switch', 'temperature_ctrl']),
        ],
      },
    }),
} satisfies Family;
