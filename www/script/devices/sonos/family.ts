/** Sonos and its kin: speakers on the LAN, driven by the home gateway or by the phone itself. */
import { views } from '../../core/registry';
import './driver';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddSonosIpDeviceView MAddSonosDeviceView');
