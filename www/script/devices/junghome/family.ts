/** JUNG HOME: switches, dimmers, blinds and heaters behind a hub. */
import { views } from '../../core/registry';
import { offerHub } from '../gateways/hub';
import * as rows from './rows';

const hub = () => import('./hub');

views.register(rows);
views.registerLazy(() => import('./screens'), 'MJungHomeBlindDetailView MJungHomeHeaterDetailView');
views.registerLazy(hub, 'MJungHomeGatewayDetailView MJungHomeAddDeviceView');
offerHub(
  'junghome',
  async () => (await hub()).MJungHomeAddGatewayView,
  () => 'JUNG HOME',
);
