/** The firmware update check, which has something newer for one of the gateways. */
import { isOlder } from '../../www/modules/gateway/versions';
import type { Home } from '../home';
import { json, reply, routes } from '../web';

/** The newest firmware by hardware. */
const NEWEST: Record<string, string> = { C1: '1.21.3', C3: '1.21.3', CA: '3.2.14', E1: '1.0.90', k2pfw_ea: '1.1.2' };

export function addUpdates(home: Home): void {
  home.addHost(
    'update.sim',
    routes({
      'GET /download/fw/k2/checkforupdate.php': ({ query }) => {
        const hardware = query.get('hwv') ?? '';
        const version = NEWEST[hardware];
        if (!version || !isOlder(query.get('swv') ?? '', version)) return json({ update: false });
        return json({ update: true, version, link: `https://update.sim/firmware/${hardware}-${version}.hex` });
      },
      'GET /firmware/': ({ path }) => reply(`firmware ${path}\n`.repeat(512), 'application/octet-stream'),
    }),
  );
}
