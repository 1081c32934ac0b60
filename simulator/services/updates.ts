/** The firmware update check, which has something newer for one of the gateways. */
import { isOlder } from '../../www/modules/gateway/versions';
import type { SimulatedGateway } from '../gateway/gateway';
import type { Home } from '../home';
import { json, reply, routes } from '../web';

/** The newest firmware by hardware. */
const NEWEST: Record<string, string> = { C1: '1.21.3', C3: '1.21.3', CA: '3.2.14', E1: '1.0.90', EA: '1.1.2' };
/** The K2+ is asked for by a name of its own. */
const K2_PLUS = 'k2pfw_ea';

export const newestFirmware = ({ about }: SimulatedGateway): string => NEWEST[about.hwv] ?? about.firmware;
/** The one before it. */
export const olderFirmware = (gateway: SimulatedGateway): string =>
  newestFirmware(gateway).replace(/\d+$/, (last) => String(Number(last) - 1));
export const isNewest = (gateway: SimulatedGateway): boolean => !isOlder(gateway.firmware, newestFirmware(gateway));

export function addUpdates(home: Home): void {
  home.addHost(
    'update.sim',
    routes({
      'GET /download/fw/k2/checkforupdate.php': ({ query }) => {
        const hardware = query.get('hwv') ?? '';
        const version = NEWEST[hardware === K2_PLUS ? 'EA' : hardware];
        if (!version || !isOlder(query.get('swv') ?? '', version)) return json({ update: false });
        return json({ update: true, version, link: `https://update.sim/firmware/${hardware}-${version}.hex` });
      },
      'GET /firmware/': ({ path }) => reply(`firmware ${path}\n`.repeat(512), 'application/octet-stream'),
    }),
  );
}
