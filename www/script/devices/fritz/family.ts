/** FRITZ!Box: switches, thermostats, shutters and colour lights behind the router. */
import { views } from '../../core/registry';
import { offerHub } from '../gateways/hub';
import * as rows from './rows';

const hub = () => import('./hub');

views.register(rows);
views.registerLazy(() => import('./screens'), 'MFritzShutterDetailView MFritzColorlightDetailView');
views.registerLazy(hub, 'MFritzGatewayDetailView MFritzAddDeviceView');
offerHub(
  'fritz',
  async () => (await hub()).MFritzAddGatewayView,
  () => 'FRITZ!Box',
);
