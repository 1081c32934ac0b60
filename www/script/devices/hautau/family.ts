/** HAUTAU: window and door drives, fans and sensors behind a hub. */
import { views } from '../../core/registry';
import { text } from '../../ui/markup';
import { offerHub } from '../gateways/hub';
import * as rows from './rows';

const hub = () => import('./hub');

views.register(rows);
views.registerLazy(() => import('./screens'), 'MHautauDriveDetailView MHautauFanDetailView MHautauSettingsView');
views.registerLazy(hub, 'MHautauGatewayDetailView MHautauAddDeviceView');
offerHub(
  'hautau',
  async () => (await hub()).MHautauAddGatewayView,
  () => text('hautau_gw'),
);
