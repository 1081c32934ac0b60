/** Alpha 2: heating zones behind a hub on the LAN, which other makers sell under their own names. */
import { views } from '../../core/registry';
import { offerHub } from '../gateways/hub';
import './driver';
import * as rows from './rows';

const hub = () => import('./hub');

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAlphaThermoDetailView MAlphaSettingsView');
views.registerLazy(hub, 'MAlphaGatewayDetailView MAlphaKxAddDeviceView');
offerHub('alpha', async () => (await hub()).MAlphaAddGatewayView);
