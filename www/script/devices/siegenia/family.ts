/** Siegenia: window drives, fans and door locks on the Wi-Fi, which the home gateway drives. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAxxentDetailView MAeroDetailView MGeniusDetailView');
views.registerLazy(() => import('./settings'), 'MGeniusSettingView');
views.registerLazy(() => import('./teachin'), 'MSiegeniaAddDeviceView');
