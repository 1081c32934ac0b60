/** Winkhaus doorControl: door locks on the LAN, which the home gateway opens. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddWinkhausIpDeviceView');
views.registerLazy(() => import('./settings'), 'MWinkhausSettingsView');
