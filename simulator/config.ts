/** The configuration that an app in the simulated home would have stored, so that it can start at a furnished dashboard. */
import type { Configuration } from '../www/modules/systemdata';
import type { GatewayInfo } from '../www/script/core/records';
import { DEVICES } from './families';
import { GATEWAYS, type GatewayKey, ROOMS, type RoomKey } from './household';

const indexIn = (table: object, key: string): number => Object.keys(table).indexOf(key) + 1;

export const gatewayIndex = (key: GatewayKey): number => indexIn(GATEWAYS, key);

function gatewayInfo(key: GatewayKey): GatewayInfo {
  const { name, hwv, mac, ip, firmware, sid, role } = GATEWAYS[key];
  return {
    sys: 'uxa',
    name,
    ip,
    mac,
    hwv,
    version: hwv,
    firmware,
    sid,
    server: 'remote.cloud.sim:80',
    ...(role === 'primary' && { _primary: true }),
    ...(role === 'secondary' && { _secondary: true }),
  };
}

/** With the gateways named, in this order, and their devices; by default all that are in the home's network. */
export function homeConfig(keys: GatewayKey[] = ['home', 'upstairs', 'workshop', 'cellar']): Partial<Configuration> {
  return {
    gateways: keys.map((key) => ({ index: gatewayIndex(key), name: GATEWAYS[key].name, info: gatewayInfo(key) })),
    rooms: (Object.keys(ROOMS) as RoomKey[]).map((key, order) => ({ index: order + 1, order, ...ROOMS[key] })),
    devices: DEVICES.flatMap(({ name, room, gateway, info }, order) =>
      keys.includes(gateway)
        ? [
            {
              index: order + 1,
              name,
              room: indexIn(ROOMS, room),
              order,
              info: { ...info, gateway: gatewayIndex(gateway) },
            },
          ]
        : [],
    ),
  };
}
